import type { PreparedSongDownload } from '../../../shared/playback/prepared-slide';
import type { SongPadState, StripItem } from '../../../shared/playback/song-on-air';
import { seekPlanSec } from '../../../shared/songs/plan/pickups';
import { plan, position } from '../../../shared/songs/plan/song-plan';
import { type CountIn, countInBeat, countInPlay, restingPoint } from '../../song/cues/count-in';
import { HOLD_INSIDE_SEC } from '../../song/pads/pad-hold';
import { leadBack } from '../../song/pads/talk-pad-fades';
import type { SongSource } from './song-music';

/**
 * Tells where a song is that another window sounds: told the same as its engine, it is at the same place. Only the pads are
 * that engine's to decide, so the clock rests and goes on with those that the session tells of.
 */
export interface SongPlanClock extends SongSource {
  play(countInBars?: number): void;
  pause(): void;
  /** Leaves the pad that the song holds on. */
  seek(planSec: number): void;
  setArrangement(items: readonly StripItem[]): void;
  setPad(pad: SongPadState | null): void;
  /** Multiples of the recorded speed, which go together. */
  setRate(rate: number): void;
  setTrim(factor: number): void;
}

interface Hold {
  readonly afterItemId: string | null;
  /** Null once the song has rested on the pad. */
  sinceMs: number | null;
}

export function createSongPlanClock(
  { song, recordingEndSec }: Pick<PreparedSongDownload, 'song' | 'recordingEndSec'>,
  items: readonly StripItem[],
  now: () => number = () => performance.now(),
): SongPlanClock {
  const planOf = (order: readonly StripItem[]) => plan(song, order, recordingEndSec);
  let arrangement = items;
  let current = planOf(items);
  let isPlaying = false;
  /** Where the clock was put last, and since when it runs from there; null while it stands. */
  let fromSec = 0;
  let sinceMs: number | null = null;
  let count: CountIn | null = null;
  let rate = 1;
  let trim = 1;
  let hold: Hold | null = null;
  let told: SongPadState | null = null;

  const songSecSince = (ms: number | null) => (ms === null ? 0 : ((now() - ms) / 1000) * rate * trim);
  const planSec = () => Math.min(current.durationSec, fromSec + songSecSince(sinceMs));

  function putAt(sec: number) {
    fromSec = sec;
    sinceMs = isPlaying && !hold ? now() : null;
  }

  function indexOf(itemId: string | null): number {
    return current.entries.findIndex((entry) => entry.itemId === itemId);
  }

  /** The engine is at its pad already: the clock comes there from wherever it is. */
  function holdAfter(afterItemId: string | null) {
    const held = current.entries[indexOf(afterItemId)];
    const at = held ? held.planStartSec + Math.max(0, held.durationSec - HOLD_INSIDE_SEC) : planSec();
    hold = { afterItemId, sinceMs: isPlaying ? now() : null };
    putAt(at);
  }

  function letGo({ afterItemId }: Hold) {
    hold = null;
    const index = indexOf(afterItemId);
    if (index === -1) {
      putAt(planSec());
      return;
    }
    const back = leadBack(song, current, index);
    putAt(back ? (isPlaying ? back.fromSec : back.sectionSec) : current.durationSec);
  }

  return {
    get arrangement() {
      return arrangement;
    },
    recordingEndSec,
    get position() {
      return position(current, planSec());
    },
    get heardPlanSec() {
      return planSec();
    },
    get isPlaying() {
      return isPlaying;
    },
    get countInBeat() {
      return isPlaying ? countInBeat(count, song, planSec()) : null;
    },
    get isHoldingPad() {
      return hold !== null;
    },
    get padHeldSec() {
      return isPlaying && hold && hold.sinceMs !== null ? songSecSince(hold.sinceMs) : null;
    },
    get padAfterItemId() {
      return told?.afterItemId ?? null;
    },
    get padReturn() {
      return told?.returning ?? null;
    },

    play(countInBars = 0) {
      const hasPlayedOut = !hold && planSec() >= current.durationSec;
      if (isPlaying && !hasPlayedOut) return;
      isPlaying = true;
      if (hold) return;
      const begun = countInPlay(planSec(), song, current, countInBars, count);
      count = begun.count;
      putAt(begun.anchorPlanSec);
    },
    pause() {
      const at = planSec();
      isPlaying = false;
      if (hold) hold.sinceMs = null;
      putAt(at);
    },
    seek(sec) {
      hold = null;
      count = null;
      putAt(seekPlanSec(song, current, sec));
    },
    setArrangement(order) {
      const next = planOf(order);
      const at = restingPoint(planSec(), current, next);
      arrangement = order;
      current = next;
      putAt(at);
    },
    setPad(pad) {
      const wasHolding = told?.holding ?? false;
      told = pad;
      // After a seek, the session still tells for a moment of the pad that was left.
      if (wasHolding === (pad?.holding ?? false)) return;
      if (pad?.holding) holdAfter(pad.afterItemId);
      else if (hold) letGo(hold);
    },
    setRate(next) {
      putAt(planSec());
      rate = next;
    },
    setTrim(factor) {
      putAt(planSec());
      trim = factor;
    },
  };
}
