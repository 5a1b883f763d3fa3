import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { StripItem } from '../../../../shared/playback/song-on-air';
import { songEndHoldAllowed } from '../../../../shared/songs/on-air/end-hold';
import { plan } from '../../../../shared/songs/plan/song-plan';
import type { SongOnAirRecord } from '../../session/state/live-session';
import { slideClockSeconds } from '../../timing/time-source';

/** A song lasts as long as the order that it plays, and has no end while a pad is coming or holding. */
export function slideLengthSec(
  slide: PreparedSlide,
  fileDurationSec: number | null,
  { order, pad }: Pick<SongOnAirRecord, 'order' | 'pad'>,
): number {
  const content = slide.song?.content;
  if (!content) return slideClockSeconds(slide, fileDurationSec);
  const items = order?.items ?? content.arrangement.items;
  // Until the engine tells of its pad, the arrangement's own decide.
  const padComes = pad ? pad.afterItemId !== null : slide.song.padUrl !== null && holdsOnPad(items, slide);
  if (padComes) return Number.POSITIVE_INFINITY;
  return slideClockSeconds(order ? playingOrder(slide, items) : slide, fileDurationSec);
}

function holdsOnPad(items: readonly StripItem[], { transition }: PreparedSlide): boolean {
  const mayHoldAfter = songEndHoldAllowed(transition) ? items : items.slice(0, -1);
  return mayHoldAfter.some(({ padAfter }) => padAfter);
}

/** For its time alone. */
function playingOrder(slide: PreparedSlide, items: readonly StripItem[]): PreparedSlide {
  const { song } = slide;
  if (!song?.download) return slide;
  const { durationSec } = plan(song.download.song, items, song.download.recordingEndSec);
  return { ...slide, song: { ...song, durationSec } };
}
