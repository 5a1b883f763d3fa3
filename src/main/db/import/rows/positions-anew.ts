import type { Database } from 'better-sqlite3';
import { num, textOrNull } from '../../../../shared/values/json';
import { blockOf, type PlacedSlide } from '../../slides/order/running-order';
import { PREVIOUS } from './previous-tables';
import { columnsOf, readTable } from './read-table';
import { asText } from './table-writer';

/**
 * New positions, by slide, for the playlists of the previous release in which two slides share one. They stay in order,
 * and those of a slideshow follow it.
 */
export function positionsAnew(source: Database): ReadonlyMap<string, number> {
  const anew = new Map<string, number>();
  const { from } = PREVIOUS.slides;
  if (!columnsOf(source, from).includes('position')) return anew;
  const sharing = source
    .prepare<[], unknown>(
      `SELECT DISTINCT playlist_id FROM ${from} NOT INDEXED
        GROUP BY playlist_id, CAST(position AS integer) HAVING count(*) > 1 OR position IS NULL`,
    )
    .pluck()
    .all();
  if (sharing.length === 0) return anew;

  const orders = new Map(sharing.map((playlist): [unknown, PlacedSlide[]] => [playlist, []]));
  const columns = ['id', 'playlist_id', 'position', 'group_id'];
  for (const [id, playlist, place, group] of readTable(source, from, columns)) {
    const [position, groupId] = [num(place) ?? Number.MAX_VALUE, textOrNull(asText(group))];
    orders.get(playlist)?.push({ id: String(id), position, groupId, serviceRole: null });
  }
  for (const slides of orders.values()) {
    const order = slides.sort((a, b) => a.position - b.position);
    const ids = new Set(order.map(({ id }) => id));
    const heads = order.filter(({ groupId }) => groupId === null || !ids.has(groupId));
    // Whatever belongs to no such slide comes last.
    const placed = new Set([...heads.flatMap(({ id }) => blockOf(order, id)), ...order]);
    for (const [position, { id }] of [...placed].entries()) anew.set(id, position);
  }
  return anew;
}
