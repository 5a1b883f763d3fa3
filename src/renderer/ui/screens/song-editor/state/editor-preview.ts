import { createStore, type StoreApi } from 'zustand/vanilla';
import type { DecidedOrder } from '../../../../../engine/slide-engine/operator/song-up-now';
import type { SlideEngine } from '../../../../../engine/slide-engine/slide-engine';
import type { CueAudition } from '../../../../../engine/song/song-controls';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { type Log, reasonOf } from '../../../../../shared/log';
import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import type { SongOrder, SongPadState } from '../../../../../shared/playback/song-on-air';
import type { ArrangementContent } from '../../../../../shared/songs/slide/song-slot';
import { sameList } from '../../../../../shared/values/lists/same-list';
import { type PreviewGate, previewGate } from '../../../window/previews/preview-gate';
import { latest } from '../../../window/tools/latest';
import { itemIdsOf, type PadFacts, padOf, pagedSong } from '../facts/preview/prepared-song';
import {
  type PickedPage,
  type PickedRow,
  pageToRestOn,
  rowStartSec,
  type ShownPage,
  shownPage,
} from '../facts/preview/shown-page';
import { createEngineSeat, type EditorPreviewEngine, type OpenEngine } from './engine-seat';

/**
 * The song as it is being edited, drawn on a stage of the editor's own and heard on this computer's speakers. Nothing of it
 * reaches a service: while one plays, the song is only looked at.
 */
export interface EditorPreview {
  readonly state: StoreApi<PreviewState>;
  /** The stage is there; null when it has gone. */
  attach(stage: HTMLElement | null): void;
  /** The edit as it stands. An open song takes it as soon as the hand rests. */
  edit(content: ArrangementContent): void;
  /** A file has landed that the edit may have waited for. */
  prepareAgain(): void;
  setStill(isStill: boolean): void;
  playPause(): Promise<void>;
  /** Lets a pad that holds go into the song. */
  continueSong(): void;
  tapItem(itemId: string): void;
  tapPad(): void;
  /** To a second of the edit's own order. */
  seekTo(planSec: number): void;
  /** At rest a row shows its first page; while the song plays, a row of the order is played from. */
  pickRow(row: PickedRow): void;
  showPage(row: PickedRow, index: number): boolean;
  setCueAudition(audition: CueAudition): void;
  /** Stops with all others of the window, until what it answers is called: then it has ended, too. */
  follow(): Unsubscribe;
}

export interface PreviewState extends PadFacts {
  readonly status: 'off' | 'starting' | 'paused' | 'playing';
  readonly pad: SongPadState | null;
  /** What plays after taps; null is the edit's own order. */
  readonly order: SongOrder | null;
  readonly planSec: number;
  /** 0 while it isn't known. */
  readonly durationSec: number;
  readonly pick: PickedPage | null;
  readonly shown: ShownPage | null;
}

export interface EditorPreviewPorts {
  readonly open: OpenEngine;
  /** Null when the edit can't be had as a slide. */
  readonly prepare: (edit: ArrangementContent) => Promise<PreparedSlide | null>;
  readonly log: Pick<Log, 'warn'>;
  readonly gate?: PreviewGate;
}

/** A fader under the hand is heard once it rests, and not at each step. */
const EDIT_RESTS_MS = 150;
const CLOCK_READ_MS = 250;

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

export function createEditorPreview({ open, prepare, log, gate = previewGate }: EditorPreviewPorts): EditorPreview {
  const state = createStore<PreviewState>(() => OFF);
  const { getState } = state;
  /** Each opening and each edit taken asks anew: an answer for an earlier one comes too late. */
  const ask = latest();
  /** A press that has to open the song first: whatever pauses meanwhile takes it back. */
  const press = latest();
  const seat = createEngineSeat(open);
  let stage: HTMLElement | null = null;
  let edit: ArrangementContent | null = null;
  /** Counts all that the open song has yet to take. */
  let news = 0;
  let slide: PreparedSlide | null = null;
  let isStill = false;
  let audition: CueAudition = { click: false, calls: false };
  /** Where the song rested before it was opened in the other way. */
  let restAt: Pick<PreviewState, 'pick' | 'planSec'> | null = null;
  let resting: ReturnType<typeof setTimeout> | undefined;
  let clock: ReturnType<typeof setInterval> | undefined;

  function set(change: Partial<PreviewState>): void {
    const next = { ...getState(), ...change };
    const { status, planSec, pad, pick, order } = next;
    const paged = status === 'starting' ? null : pagedSong(slide, order);
    const shown = paged && shownPage(paged, { planSec, pad, pick, isPlaying: status === 'playing' });
    state.setState({ ...next, shown }, true);
  }

  function turn(status: PreviewState['status'], change: Partial<PreviewState> = {}): void {
    clearInterval(clock);
    if (status === 'playing') clock = setInterval(readClock, CLOCK_READ_MS);
    set({ ...change, status });
  }

  function readClock(): void {
    if (!seat.opened || getState().status === 'starting') return;
    const { currentSec: planSec, durationSec: told } = seat.opened.engine.time();
    const durationSec = Number.isFinite(told) ? told : 0;
    if (planSec !== getState().planSec || durationSec !== getState().durationSec) set({ planSec, durationSec });
  }

  function stop(): void {
    ask.close();
    clearTimeout(resting);
    seat.close();
    slide = null;
    if (getState().status !== 'off') turn('off', OFF);
  }

  function fail(reason: string): void {
    log.warn('playback.preview.failed', { reason });
    stop();
  }

  /** Rests on the song's first frame. */
  async function show(): Promise<void> {
    if (!stage || !edit || getState().status !== 'off') return;
    const isWanted = ask();
    const known = news;
    turn('starting');
    const preparing = prepare(edit).catch(() => null);
    await openEngine(stage, isWanted);
    const prepared = await preparing;
    if (!seat.opened || !isWanted()) return;
    if (!prepared) {
      stop();
      return;
    }
    slide = prepared;
    const { engine } = seat.opened;
    listen(engine);
    try {
      await engine.load(prepared, `song-editor-${prepared.id}`);
    } catch (failure) {
      if (isWanted()) fail(reasonOf(failure));
    }
    if (!isWanted()) return;
    engine.song.setCueAudition(audition);
    turn('paused', padOf(prepared));
    readClock();
    comeBackToRest();
    if (news !== known) await takeEdit();
  }

  async function openEngine(on: HTMLElement, isWanted: () => boolean): Promise<void> {
    try {
      await seat.open(on, () => isStill, isWanted);
    } catch (failure) {
      if (!isWanted()) return;
      log.warn('playback.preview.unavailable', { reason: reasonOf(failure) });
      stop();
    }
  }

  function listen(engine: EditorPreviewEngine['engine']): void {
    engine.on('song-pad', (pad) => set({ pad }));
    engine.on('media-ended', () => {
      stop();
      void show();
    });
    engine.on('media-error', ({ message }) => fail(message));
  }

  function comeBackToRest(): void {
    const rest = restAt;
    restAt = null;
    if (!rest || (rest.pick && showPage(rest.pick, rest.pick.index))) return;
    if (rest.planSec > 0) seek(rest.planSec);
  }

  function seek(planSec: number): void {
    seat.opened?.engine.seek(planSec).then(readClock, () => undefined);
  }

  /** The open song plays on with what has been edited meanwhile. */
  async function takeEdit(): Promise<void> {
    const { status } = getState();
    if (!seat.opened || !edit || status === 'off' || status === 'starting') return;
    const { engine } = seat.opened;
    const isWanted = ask();
    const next = await prepare(edit).catch(() => null);
    if (!next || !isWanted()) return;
    const before = slide;
    slide = next;
    const playing = engine.song.applyContent(next);
    const { download, display } = next.song ?? {};
    // The next play opens a mix that has landed meanwhile.
    if (download && download.mixes.hasFull !== before?.song?.download?.mixes.hasFull) {
      engine.song.takeMixes(download.fileId, download.mixes);
    }
    const isReordered = !sameList(itemIdsOf(before), itemIdsOf(next));
    set({ order: playing?.order ?? (isReordered ? null : getState().order), ...padOf(next) });
    readClock();
    keepPick(display?.linesPerPage === before?.song?.display.linesPerPage);
  }

  /** A picked page stays up through an edit, else its section's first one. */
  function keepPick(isPagedAlike: boolean): void {
    const { pick, planSec } = getState();
    if (!pick || (isPagedAlike && showPage(pick, pick.index)) || showPage(pick, 0)) return;
    seek(planSec);
    set({ pick: null });
  }

  function showPage({ from, sectionId, itemId }: PickedRow, index: number): boolean {
    const paged = getState().status === 'paused' && pagedSong(slide, getState().order);
    const rest = paged && pageToRestOn(paged, { sectionId, itemId, index }, getState().planSec);
    if (!seat.opened || !rest) return false;
    const { engine } = seat.opened;
    engine.song.restOnPage(rest.planSec, rest.page);
    const planSec = engine.time().currentSec;
    set({ planSec, pick: { from, sectionId, itemId, index, restingPlanSec: planSec } });
    return true;
  }

  /** In the edit's own order: what taps have made of it is forgotten. */
  function seekOwn(planSec: number | null): void {
    const items = slide?.song?.content?.arrangement.items;
    if (!seat.opened || !slide || !items || planSec === null || !Number.isFinite(planSec)) return;
    if (getState().order) seat.opened.engine.song.setOrder(slide.id, { items, origins: {} });
    seek(planSec);
    set({ order: null, pick: null });
    readClock();
  }

  async function play(): Promise<void> {
    const isPressed = press();
    await show();
    const playing = seat.opened;
    if (!playing || !isPressed() || getState().status !== 'paused') return;
    turn('playing', { pick: null });
    try {
      await playing.engine.play();
    } catch (failure) {
      if (seat.opened === playing) fail(reasonOf(failure));
    }
  }

  function pause(): void {
    press.close();
    if (getState().status !== 'playing') return;
    seat.opened?.engine.pause();
    turn('paused');
    readClock();
  }

  function tap(decide: (song: SlideEngine['song']) => DecidedOrder | null): void {
    const { status } = getState();
    if (!seat.opened || isStill || status === 'starting') return;
    const decided = decide(seat.opened.engine.song);
    if (decided) set({ order: decided.order });
  }

  function restThenTake(): void {
    news += 1;
    clearTimeout(resting);
    resting = setTimeout(() => void takeEdit(), EDIT_RESTS_MS);
  }

  return {
    state,
    attach(next) {
      stage = next;
      restAt = null;
      if (next) void show();
      else stop();
    },
    edit(content) {
      if (content === edit) return;
      const isFirst = edit === null;
      edit = content;
      if (isFirst) void show();
      else restThenTake();
    },
    prepareAgain: restThenTake,
    setStill(next) {
      if (next === isStill) return;
      isStill = next;
      const { status, pick, planSec } = getState();
      if (status === 'paused' || status === 'playing') restAt = { pick, planSec };
      stop();
      void show();
    },
    async playPause() {
      if (getState().status === 'playing') {
        pause();
        return;
      }
      if (stage && !isStill && (await gate.request()) && !isStill) await play();
    },
    continueSong() {
      if (!isStill) seat.opened?.engine.song.releasePad();
    },
    tapItem: (itemId) => tap((song) => song.tapStrip(itemId)),
    tapPad() {
      if (getState().padAvailable) tap((song) => song.tapPad());
    },
    seekTo(planSec) {
      const { status } = getState();
      if (!isStill && (status === 'playing' || status === 'paused')) seekOwn(planSec);
    },
    pickRow({ from, sectionId, itemId }) {
      const items = slide?.song?.content?.arrangement.items ?? [];
      if (getState().status !== 'playing') {
        const first = items.find((item) => item.sectionId === sectionId)?.id ?? null;
        showPage({ from, sectionId, itemId: itemId ?? first }, 0);
      } else if (from === 'arrangement' && itemId) {
        const own = pagedSong(slide, null);
        seekOwn(own && rowStartSec(own, itemId));
      }
    },
    showPage,
    setCueAudition(next) {
      audition = next;
      seat.opened?.engine.song.setCueAudition(next);
    },
    follow() {
      const unfollow = gate.onStopAll(pause);
      void show();
      return () => {
        unfollow();
        stop();
      };
    },
  };
}
