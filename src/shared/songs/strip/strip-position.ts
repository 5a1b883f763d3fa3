import type { SongPadState } from '../../playback/song-on-air';
import { type Plan, type Position, pointInItem } from '../plan/song-plan';
import { originalOf, type StripOrigins } from './strip-order';

/**
 * The item that the strip treats as sounding, in the order of the position's plan: the music that leads back from a
 * released pad belongs to the next item already.
 */
export function stripSoundingIndex(
  { itemIndex, planSec }: Pick<Position, 'itemIndex' | 'planSec'>,
  returning: Pick<NonNullable<SongPadState['returning']>, 'toSec'> | null,
): number {
  return returning && planSec < returning.toSec ? itemIndex + 1 : itemIndex;
}

/** A position in the playing plan, at the same point of the same block in the base's plan, where the strip draws it. */
export function drawnPosition(heard: Position, playing: Plan, base: Plan, origins: StripOrigins): Position {
  const entry = playing.entries[heard.itemIndex];
  const original = entry && originalOf(origins, entry.itemId);
  const itemIndex = base.entries.findIndex(({ itemId }) => itemId === original);
  if (!entry || itemIndex === -1) return heard;
  const planSec = pointInItem(base, itemIndex, heard.planSec - entry.planStartSec);
  return { ...heard, itemIndex, planSec, planDurationSec: base.durationSec };
}
