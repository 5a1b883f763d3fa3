/*
 * Keeps the state of the preview in one store, next to the one engine that the seat holds. Each
 * change made here goes through `set`, which works out the shown page anew; `turn` adds the clock
 * that runs while the song plays, and `readClock` copies the engine's time into the store. `slide`
 * is a plain field: after assigning it, call `set` or `turn`, or the shown page stays that of the
 * slide before.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import type { SongOrder, SongPadState } from '../../../../../../shared/playback/song-on-air';
import { type Latest, latest } from '../../../../window/tools/latest';
import { type PadFacts, pagedSong } from '../../facts/preview/prepared-song';
import {
  type PickedPage,
  type PickedRow,
  pageToRestOn,
  type ShownPage,
  shownPage,
} from '../../facts/preview/shown-page';
import { createEngineSeat, type OpenEngine, type PreviewEngine } from './engine-seat';

export interface PreviewState extends PadFacts {
  readonly status: 'off' | 'starting' | 'paused' | 'playing';
  readonly pad: SongPadState | null;
  /** What plays after taps; null is the edit's own order. */
  readonly order: SongOrder | null;
  readonly planSec: number;
  /** 0 while it isn't known. */
  readonly durationSec: number;
  readonly pick: PickedPage | null;
  /**
   * Worked out by `set` from the slide, order, time, pad and pick; a value handed in with a change
   * is overwritten. Null while the song is starting.
   */
  readonly shown: ShownPage | null;
}

/** The song on the editor's stage: its engine, the edit that it has taken, and where it is. */
export interface SongOnStage {
  readonly state: StoreApi<PreviewState>;
  /** Null until it is open. */
  readonly engine: PreviewEngine | null;
  /** As the edit was prepared last. */
  slide: PreparedSlide | null;
  /** Each opening and each edit taken asks anew: an answer for an earlier one comes too late. */
  readonly ask: Latest;
  open(stage: HTMLElement, isStill: () => boolean, isWanted: () => boolean): Promise<void>;
  close(): void;
  set(change: Partial<PreviewState>): void;
  turn(status: PreviewState['status'], change?: Partial<PreviewState>): void;
  readClock(): void;
  seek(planSec: number): void;
  /** Rests the song on a page; false where it plays, or has no such page. */
  showPage(row: PickedRow, index: number): boolean;
}

/**
 * Four reads a second, so `planSec` can trail the engine by about a quarter of one.
 */
const CLOCK_READ_MS = 250;

/**
 * Names each field, since `close` lays it over the last state: a field left out would keep the
 * value of the song before.
 */
const OFF: PreviewState = {
  status: 'off',
  pad: null,
  order: null,
  padAvailable: false,
  missingPadKey: null,
  planSec: 0,
  durationSec: 0,
  pick: null,
  shown: null,
};

export function createSongOnStage(openEngine: OpenEngine): SongOnStage {
  const state = createStore<PreviewState>(() => OFF);
  const { getState } = state;
  const seat = createEngineSeat(openEngine);
  let clock: ReturnType<typeof setInterval> | undefined;

  const song: SongOnStage = {
    state,
    get engine() {
      return seat.opened?.engine ?? null;
    },
    slide: null,
    ask: latest(),
    open: seat.open,
    // The ticket goes first: an engine that is still being opened then finds itself unwanted and
    // is closed by the seat on arrival. The slide goes before the turn to 'off', so that no page
    // is worked out from it.
    close() {
      song.ask.close();
      seat.close();
      song.slide = null;
      if (getState().status !== 'off') song.turn('off', OFF);
    },
    set(change) {
      const next = { ...getState(), ...change };
      const { status, planSec, pad, pick, order } = next;
      const paged = status === 'starting' ? null : pagedSong(song.slide, order);
      const shown = paged && shownPage(paged, { planSec, pad, pick, isPlaying: status === 'playing' });
      state.setState({ ...next, shown }, true);
    },
    // The old interval is cleared on each turn, so two never run at once. `status` is spread last
    // and wins over one in `change`.
    turn(status, change = {}) {
      clearInterval(clock);
      if (status === 'playing') clock = setInterval(song.readClock, CLOCK_READ_MS);
      song.set({ ...change, status });
    },
    readClock() {
      if (!song.engine || getState().status === 'starting') return;
      const { currentSec: planSec, durationSec: told } = song.engine.time();
      // A length that is NaN or infinite becomes 0, which stands for unknown.
      const durationSec = Number.isFinite(told) ? told : 0;
      if (planSec !== getState().planSec || durationSec !== getState().durationSec) song.set({ planSec, durationSec });
    },
    seek(planSec) {
      // At rest no interval runs, so the clock is read once the seek is through. A failed seek is
      // swallowed and leaves the state as it is.
      song.engine?.seek(planSec).then(song.readClock, () => undefined);
    },
    showPage({ from, sectionId, itemId }, index) {
      const { engine } = song;
      const paged = getState().status === 'paused' && pagedSong(song.slide, getState().order);
      const rest = paged && pageToRestOn(paged, { sectionId, itemId, index }, getState().planSec);
      if (!engine || !rest) return false;
      engine.song.restOnPage(rest.planSec, rest.page);
      // Read back from the engine instead of taken from `rest`, so that the pick and the clock
      // hold the same number.
      const planSec = engine.time().currentSec;
      song.set({ planSec, pick: { from, sectionId, itemId, index, restingPlanSec: planSec } });
      return true;
    },
  };
  return song;
}
