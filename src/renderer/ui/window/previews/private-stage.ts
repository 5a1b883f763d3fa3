import type { SlideEngine } from '../../../../engine/slide-engine/slide-engine';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { latest } from '../tools/latest';
import type { PreviewGate } from './preview-gate';

/** An engine of a preview's own: nothing that it does reaches the service. */
export interface PreviewStage {
  readonly engine: Pick<
    SlideEngine,
    'load' | 'play' | 'seek' | 'time' | 'on' | 'setVolume' | 'setSplitTrackVolumes' | 'applyKeyTempo'
  >;
  close(): void;
}

export type OpenPreviewStage = (container: HTMLElement) => Promise<PreviewStage>;

/** The stage of one preview, which plays at most once at a time. Whatever ends a run closes its engine. */
export interface PrivateStage {
  /** Asks the window's gate; null when the preview may not play, or not any more. */
  begin(): Promise<PreviewRun | null>;
  /** While it plays. */
  readonly engine: PreviewStage['engine'] | null;
  end(): void;
  /** Every preview of the window stops at once; until what it answers is called. */
  follow(onStopped: () => void): Unsubscribe;
}

/** It finds out by itself that it has been ended. */
export interface PreviewRun {
  /** Null when the run has ended meanwhile. */
  open(container: HTMLElement): Promise<PreviewStage['engine'] | null>;
  isOpen(): boolean;
}

export function createPrivateStage(ports: {
  readonly open: OpenPreviewStage;
  readonly gate: PreviewGate;
}): PrivateStage {
  const { gate } = ports;
  const press = latest();
  const run = latest();
  let stage: PreviewStage | null = null;

  function silence(): void {
    run.close();
    stage?.close();
    stage = null;
  }

  return {
    async begin() {
      const isPressed = press();
      // The gate silences this preview too, before it answers.
      if (!(await gate.request()) || !isPressed()) return null;
      silence();
      const isOpen = run();
      return {
        isOpen,
        async open(container) {
          const opened = await ports.open(container).catch((failure) => {
            if (isOpen()) throw failure;
            return null;
          });
          if (isOpen()) stage = opened;
          else opened?.close();
          return isOpen() && opened ? opened.engine : null;
        },
      };
    },
    get engine() {
      return stage?.engine ?? null;
    },
    end() {
      press.close();
      silence();
    },
    follow: (onStopped) =>
      gate.onStopAll(() => {
        silence();
        onStopped();
      }),
  };
}
