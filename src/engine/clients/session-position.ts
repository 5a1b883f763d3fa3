import type { PlaybackPublicState } from '../../shared/playback/session-records';
import { absoluteMediaTimeOf, POSITION_TOLERANCE_SEC } from '../../shared/timing/media-time';
import type { PlayerTime } from '../players/protocol';

/**
 * The media second that the room hears. Null where none is told: the session counts on before a player has reported, a
 * loop's laps are no position, and a still slide has none.
 */
export function heardSecOf({ currentSlide, currentTime, mediaCurrentTime }: PlaybackPublicState): number | null {
  if (!currentSlide || currentSlide.loop || mediaCurrentTime === null) return null;
  return absoluteMediaTimeOf(currentSlide, currentTime);
}

/** How far a player is behind what the room hears; null where the two can't be compared. */
export function lagSecOf(state: PlaybackPublicState, time: PlayerTime): number | null {
  const heardSec = heardSecOf(state);
  return heardSec === null || time.kind === 'elapsed' ? null : heardSec - time.currentSec;
}

/** Where a player belongs that has come away from what the room hears; null where it may stay. */
export function strayedFromSec(state: PlaybackPublicState, time: PlayerTime): number | null {
  return Math.abs(lagSecOf(state, time) ?? 0) > POSITION_TOLERANCE_SEC ? heardSecOf(state) : null;
}
