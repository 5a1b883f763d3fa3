/*
 * Plays a faded excerpt of a song on an engine of its own and tells its phase through a store.
 * `play` gets a run from the private stage, prepares the slide while the engine opens, and hands
 * both to the excerpt. A stop, a newer play or the window's gate can end the run during any wait,
 * so the code asks `isOpen` again before it touches the engine or the phase.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { type Log, reasonOf } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { type PreviewGate, previewGate } from './preview-gate';
import { createPrivateStage, type OpenPreviewStage, type PreviewStage } from './private-stage';

/** Plays half a minute from the middle of a song, in the place of its poster. */
export interface SongPreview {
  readonly state: StoreApi<SongPreviewPhase>;
  /** `prepare` answers the song's slide; null when it can't be played. */
  play(container: HTMLElement, prepare: () => Promise<PreparedSlide | null>): Promise<void>;
  stop(): void;
  /** Stops with all others of the window, until what it answers is called: then it has ended, too. */
  follow(): Unsubscribe;
}

/**
 * "loading" lasts until the engine has been told to play, seeking included; "failed" stays until a
 * stop or the next play that is let through.
 */
export type SongPreviewPhase = 'idle' | 'loading' | 'playing' | 'failed';

export interface SongPreviewPorts {
  readonly open: OpenPreviewStage;
  readonly log: Pick<Log, 'warn'>;
  readonly gate?: PreviewGate;
}

const START_SEC = 45;
const LENGTH_SEC = 30;
const FADE_SEC = 1.2;
const FADE_STEP_MS = 40;

export function createSongPreview({ open, log, gate = previewGate }: SongPreviewPorts): SongPreview {
  const stage = createPrivateStage({ open, gate });
  const state = createStore<SongPreviewPhase>(() => 'idle');
  // `true` replaces the state: the phase is a bare string, with no fields to merge.
  const turn = (phase: SongPreviewPhase) => state.setState(phase, true);

  function stop(): void {
    stage.end();
    turn('idle');
  }

  // Ends the run before the phase turns, so that steps still waiting find it closed and can't
  // overwrite "failed".
  function fail(reason: string): void {
    log.warn('playback.preview.failed', { reason });
    stage.end();
    turn('failed');
  }

  async function playExcerpt(engine: PreviewStage['engine'], isOpen: () => boolean, slide: PreparedSlide) {
    engine.on('media-error', ({ message }) => fail(message));
    // Before loading, so that nothing sounds ahead of the fade.
    engine.setVolume(0);
    await engine.load(straightThrough(slide), `song-inline-preview-${slide.id}`);
    if (!isOpen()) return;
    const { durationSec } = engine.time();
    // Without a usable length from the engine, the song's own counts, or else 0.
    const isMeasured = Number.isFinite(durationSec) && durationSec > 0;
    const { fromSec, lengthSec, fadeSec } = inlinePreviewWindow(
      isMeasured ? durationSec : (slide.song?.durationSec ?? 0),
    );
    await engine.seek(fromSec);
    if (!isOpen()) return;
    await engine.play();
    if (!isOpen()) return;
    turn('playing');

    // 1.2 seconds make 30 steps. At least one is kept, so that a fade of no length still reaches
    // its end level.
    const steps = Math.max(1, Math.floor((fadeSec * 1000) / FADE_STEP_MS));
    /** Soft at both ends, so that nothing clicks. */
    async function fade(levelAt: (share: number) => number) {
      for (let step = 1; step <= steps && isOpen(); step += 1) {
        await wait(FADE_STEP_MS);
        // Step 15 of 30 gives a share of 0.5: a slide at volume 0.8 then sounds at 0.4 on the way
        // in.
        if (isOpen()) engine.setVolume(slide.volume * levelAt(0.5 - 0.5 * Math.cos((Math.PI * step) / steps)));
      }
    }
    await fade((share) => share);
    // 30 seconds less two fades leave 27.6. The wait runs out even when the run has ended; the
    // fade after it then does nothing.
    await wait((lengthSec - 2 * fadeSec) * 1000);
    await fade((share) => 1 - share);
    // `stop` ends whichever run the stage holds, so a run that is over must not call it: it could
    // silence a newer one.
    if (isOpen()) stop();
  }

  return {
    state,
    async play(container, prepare) {
      const run = await stage.begin();
      if (!run) return;
      turn('loading');
      try {
        // A failing `prepare` counts as null and is told as "not prepared"; a failing `open` goes
        // to the catch below.
        const [slide, engine] = await Promise.all([prepare().catch(() => null), run.open(container)]);
        if (!engine || !run.isOpen()) return;
        if (slide) await playExcerpt(engine, run.isOpen, slide);
        else fail('not prepared');
      } catch (failure) {
        if (run.isOpen()) fail(reasonOf(failure));
      }
    },
    stop,
    follow() {
      // The stage has closed the engine by then, and only the phase is left to turn.
      const unfollow = stage.follow(() => turn('idle'));
      return () => {
        unfollow();
        stop();
      };
    },
  };
}

/** What is played of a song that long, in seconds. */
export function inlinePreviewWindow(durationSec: number) {
  const fromSec = durationSec > START_SEC ? START_SEC : 0;
  const lengthSec = Math.max(0, Math.min(LENGTH_SEC, durationSec - fromSec));
  // A third at most, so both fades fit: 3 seconds give fades of 1 with 1 between them.
  return { fromSec, lengthSec, fadeSec: Math.min(FADE_SEC, lengthSec / 3) };
}

/** The song without its pads: nobody would let it go on. */
function straightThrough(slide: PreparedSlide): PreparedSlide {
  // Builds copies along the way to the items; the slide that was handed in keeps its pads.
  const { song } = slide;
  if (!song) return slide;
  const { content } = song;
  const items = content?.arrangement.items.map((item) => ({ ...item, padAfter: false })) ?? [];
  return {
    ...slide,
    song: {
      ...song,
      content: content && { ...content, arrangement: { ...content.arrangement, items } },
      padUrl: null,
      padKey: null,
    },
  };
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
