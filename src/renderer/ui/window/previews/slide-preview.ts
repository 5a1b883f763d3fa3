import { createStore, type StoreApi } from 'zustand/vanilla';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { type Log, reasonOf } from '../../../../shared/log';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { LegacyCells } from '../../../../shared/slides/legacy/columns';
import { type PreviewGate, previewGate } from './preview-gate';
import { heldToLimits, mergePreviewLevels, movedLevels, type PreviewLevels, previewLevelsOf } from './preview-levels';
import { createPrivateStage, type OpenPreviewStage } from './private-stage';

/** Plays one slide in its panel, apart from the service, at levels that can be moved meanwhile. */
export interface SlidePreview {
  readonly state: StoreApi<{ readonly isPlaying: boolean; readonly levels: PreviewLevels }>;
  /** The slide as it is stored now. Another one ends the preview of the one before. */
  show(slide: PreparedSlide | null): void;
  /** Draws into the container. */
  play(container: HTMLElement): Promise<void>;
  stop(): void;
  move(levels: Partial<PreviewLevels>): void;
  /** Stops with all others of the window, until what it answers is called: then it has ended, too. */
  follow(): Unsubscribe;
}

export interface SlidePreviewPorts {
  readonly open: OpenPreviewStage;
  /** What was moved of a slide is to be stored: another one may be selected by then. */
  readonly onMoved: (slideId: string, columns: Partial<LegacyCells>) => void;
  readonly log: Pick<Log, 'warn'>;
  readonly gate?: PreviewGate;
}

export function createSlidePreview({ open, onMoved, log, gate = previewGate }: SlidePreviewPorts): SlidePreview {
  const stage = createPrivateStage({ open, gate });
  let slide: PreparedSlide | null = null;
  let opened = previewLevelsOf(null);
  const state = createStore(() => ({ isPlaying: false, levels: opened }));
  const levels = () => state.getState().levels;

  function end(): void {
    if (!state.getState().isPlaying) return;
    state.setState({ isPlaying: false });
    const moved = slide && movedLevels(slide, opened, levels());
    opened = levels();
    if (slide && moved) onMoved(slide.id, moved);
  }

  function stop(): void {
    stage.end();
    end();
  }

  function fail(reason: string, how: 'failed' | 'unavailable' = 'failed'): void {
    log.warn(`playback.preview.${how}`, { reason });
    stop();
  }

  return {
    state,
    show(next) {
      const stored = previewLevelsOf(next);
      const isSame = next?.id === slide?.id;
      if (!isSame) stop();
      state.setState({ levels: isSame ? mergePreviewLevels(opened, levels(), stored) : stored });
      slide = next;
      opened = stored;
    },
    async play(container) {
      const playing = slide;
      const run = playing && (await stage.begin());
      if (!run) return;
      state.setState({ isPlaying: true });
      try {
        const engine = await run.open(container).catch((failure) => fail(reasonOf(failure), 'unavailable'));
        if (!engine) return;
        engine.on('media-ended', stop);
        engine.on('media-error', ({ message }) => fail(message));
        engine.setVolume(levels().volume);
        await engine.load(atLevels(playing, levels()), `preview-${playing.id}`);
        if (run.isOpen()) await engine.play();
      } catch (failure) {
        if (run.isOpen()) fail(reasonOf(failure));
      }
    },
    stop,
    move(change) {
      const moved = heldToLimits({ ...levels(), ...change });
      state.setState({ levels: moved });
      stage.engine?.setVolume(moved.volume);
      stage.engine?.setSplitTrackVolumes(1, moved.vocalLevel);
      stage.engine?.applyKeyTempo(moved.keyOffset, moved.playbackRate);
    },
    follow() {
      const unfollow = stage.follow(end);
      return () => {
        unfollow();
        stop();
      };
    },
  };
}

/** It opens where its levels were left, stored or not. */
const atLevels = (slide: PreparedSlide, { volume, vocalLevel, keyOffset, playbackRate }: PreviewLevels) => ({
  ...slide,
  volume,
  keyOffset,
  playbackRate,
  rightVolume: vocalLevel,
});
