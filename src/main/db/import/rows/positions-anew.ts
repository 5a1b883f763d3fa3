import type { Database } from 'better-sqlite3';
import { textOrNull } from '../../../../shared/values/json';
import { blockOf, type PlacedSlide } from '../../slides/order/running-order';
import { PREVIOUS } from './previous-tables';
import { columnsOf, readTable } from './read-table';

/**
 * New positions, by slide, for the playlists of the previous release in which two slides share one. They stay in order,
 * and those of a slideshow follow it.
 */
export function positionsAnew(source: Database): ReadonlyMap<unknown, number> {
  const anew = new Map<unknown, number>();
  const { from } = PREVIOUS.slides;
  if (!columnsOf(source, from).includes('position')) return anew;
  const sharing = source.prepare<[], unknown>(
    `SELECT DISTINCT playlist_id FROM ${from} NOT INDEXED
      GROUP BY playlist_id, CAST(position AS integer) HAVING count(*) > 1 OR position IS NULL`,
  );
  const orders = new Map(
    sharing
      .pluck()
      .all()
      .map((playlist): [unknown, PlacedSlide[]] => [playlist, []]),
  );
  if (orders.size === 0) return anew;

  for (const [id, playlist, position, groupId] of readTable(source, from, [
    'id',
    'playlist_id',
    'position',
    'group_id',
  ])) {
    const place = position === null ? Number.POSITIVE_INFINITY : Number(position);
    orders.get(playlist)?.push({ id: String(id), position: place, groupId: textOrNull(groupId), serviceRole: null });
  }
  for (const slides of orders.values()) {
    const order = slides.sort((a, b) => (a.position === b.position ? 0 : a.position - b.position));
    const ids = new Set(order.map(({ id }) => id));
    const heads = order.filter(({ groupId }) => groupId === null || !ids.has(groupId));
    // Whatever belongs to no such slide comes last.
    const placed = new Set([...heads.flatMap(({ id }) => blockOf(order, id)), ...order]);
    for (const [position, { id }] of [...placed].entries()) anew.set(id, position);
  }
  return anew;
}
