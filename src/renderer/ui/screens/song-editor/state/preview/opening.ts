/*
 * Brings the prepared edit onto the stage, leaves it paused there, and takes it off again. `show`
 * asks for the engine and the slide side by side, loads the one with the other and then turns
 * 'starting' into 'paused'. A ticket from `song.ask` is checked after the waits, as a later
 * opening or a close outdates it. Stage, stillness and cue audition are kept here, so they outlast
 * a single engine.
 */
import type { CueAudition } from '../../../../../../engine/song/song-controls';
import { type Log, reasonOf } from '../../../../../../shared/log';
import { padOf } from '../../facts/preview/prepared-song';
import type { Edits } from './edits';
import type { PreviewEngine } from './engine-seat';
import type { PreviewState, SongOnStage } from './song-on-stage';

/** Has the song on the stage, resting on its first frame, for as long as there is a stage and an edit. */
export interface Opening {
  /** Settles once the song can be played, or can't be had. */
  show(): Promise<void>;
  stop(): void;
  fail(reason: string): void;
  attach(stage: HTMLElement | null): void;
  /** While a service plays, the song is only looked at. */
  setStill(isStill: boolean): void;
  /** There is a stage, and the song may be heard. */
  readonly mayPlay: boolean;
  setCueAudition(audition: CueAudition): void;
}

export function createOpening(song: SongOnStage, edits: Edits, log: Pick<Log, 'warn'>): Opening {
  const { getState } = song.state;
  let stage: HTMLElement | null = null;
  let isStill = false;
  let audition: CueAudition = { click: false, calls: false };
  /** Where the song rested before it was opened in the other way. */
  let restAt: Pick<PreviewState, 'pick' | 'planSec'> | null = null;

  function stop(): void {
    edits.drop();
    song.close();
  }

  function fail(reason: string): void {
    log.warn('playback.preview.failed', { reason });
    stop();
  }

  async function show(): Promise<void> {
    if (!stage || !edits.latest || getState().status !== 'off') return;
    const isWanted = song.ask();
    song.turn('starting');
    // Preparing also marks the edit as taken, so whatever is edited from here on counts as new for
    // the `catchUp` at the end. A rejected preparation arrives as null.
    const preparing = edits.prepare();
    await openEngine(stage, isWanted);
    const slide = await preparing;
    const { engine } = song;
    if (!engine || !isWanted()) return;
    if (!slide) {
      stop();
      return;
    }
    song.slide = slide;
    listen(engine);
    try {
      await engine.load(slide, `song-editor-${slide.id}`);
    } catch (failure) {
      if (isWanted()) fail(reasonOf(failure));
    }
    // `fail` has outdated the ticket through `stop`, so a failed load ends here as well.
    if (!isWanted()) return;
    engine.song.setCueAudition(audition);
    // The order matters: `readClock` does nothing while 'starting', and `showPage` needs 'paused'.
    song.turn('paused', padOf(slide));
    song.readClock();
    comeBackToRest();
    // An edit that came to rest during 'starting' was left waiting by `take`; it is taken now.
    await edits.catchUp();
  }

  async function openEngine(on: HTMLElement, isWanted: () => boolean): Promise<void> {
    try {
      await song.open(on, () => isStill, isWanted);
    } catch (failure) {
      if (!isWanted()) return;
      log.warn('playback.preview.unavailable', { reason: reasonOf(failure) });
      stop();
    }
  }

  function listen(engine: PreviewEngine): void {
    engine.on('song-pad', (pad) => song.set({ pad }));
    engine.on('media-ended', () => {
      stop();
      void show();
    });
    engine.on('media-error', ({ message }) => fail(message));
  }

  // A page that can't be shown any more falls back to its second; at 0 the song rests there
  // already.
  function comeBackToRest(): void {
    const rest = restAt;
    restAt = null;
    if (!rest || (rest.pick && song.showPage(rest.pick, rest.pick.index))) return;
    if (rest.planSec > 0) song.seek(rest.planSec);
  }

  return {
    show,
    stop,
    fail,
    attach(next) {
      stage = next;
      restAt = null;
      if (next) void show();
      else stop();
    },
    setStill(next) {
      if (next === isStill) return;
      isStill = next;
      // Read before `stop` resets the state. If the song is still 'starting', the place noted
      // earlier stays: resting at 40 s and switching twice quickly still comes back to 40.
      const { status, pick, planSec } = getState();
      if (status === 'paused' || status === 'playing') restAt = { pick, planSec };
      stop();
      void show();
    },
    get mayPlay() {
      return stage !== null && !isStill;
    },
    setCueAudition(next) {
      audition = next;
      song.engine?.song.setCueAudition(next);
    },
  };
}
