import type { Db } from '../../db';
import type { PlacedSlide, RunningOrder } from './running-order';

/** Reads and writes where a playlist's slides stand. Called inside a transaction of the writer's. */
export interface Positions {
  orderOf(playlistId: string): RunningOrder;
  /** Makes room for a slide: those from `position` on move up by one. */
  open(playlistId: string, position: number): void;
  /** Gives every slide its index in the whole order, which closes gaps; answers how many changed their position. */
  write(playlistId: string, order: readonly string[]): number;
}

export function createPositions(db: Db): Positions {
  // Positions are unique after every single row that an UPDATE writes. So the slides that move are first parked below
  // all others, and from there each takes its place.
  const parkingBelow = (playlistId: string) =>
    db
      .statement<[string], { floor: number }>(
        'SELECT min(0, ifnull(min(position), 0)) - 1 AS floor FROM playlist_slides WHERE playlist_id = ?',
      )
      .get(playlistId)?.floor ?? -1;

  return {
    orderOf: (playlistId) =>
      db
        .statement<[string], PlacedSlide>(
          `SELECT id, position, nullif(group_id, '') AS groupId, service_role AS serviceRole
            FROM playlist_slides WHERE playlist_id = ? ORDER BY position`,
        )
        .all(playlistId),

    open(playlistId, position) {
      const facts = { playlistId, position, floor: parkingBelow(playlistId) };
      const parked = db
        .statement<[object]>(
          `UPDATE playlist_slides SET position = @floor - (position - @position)
            WHERE playlist_id = @playlistId AND position >= @position`,
        )
        .run(facts);
      if (parked === 0) return;
      db.statement<[object]>(
        `UPDATE playlist_slides SET position = @position + (@floor - position) + 1
          WHERE playlist_id = @playlistId AND position <= @floor`,
      ).run(facts);
    },

    write(playlistId, order) {
      const facts = { playlistId, order: JSON.stringify(order), floor: parkingBelow(playlistId) };
      // A condition on the playlist as well would have SQLite go through the whole order for each of its slides.
      const parked = db
        .statement<[object]>(
          `UPDATE playlist_slides SET position = @floor - place.key FROM json_each(@order) AS place
            WHERE playlist_slides.id = place.value AND position <> place.key`,
        )
        .run(facts);
      if (parked === 0) return 0;
      return db
        .statement<[object]>(
          'UPDATE playlist_slides SET position = @floor - position WHERE playlist_id = @playlistId AND position <= @floor',
        )
        .run(facts);
    },
  };
}
