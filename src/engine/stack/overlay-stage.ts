import type { Log } from '../../shared/log';
import type { OutputBus } from '../bus/output-bus';
import { fadeTo, SOFT_EDGE_SEC } from '../media/fade-to';
import { createLicenceLabel } from './licence-label';
import type { Size } from './media-rect';
import { createStageElement } from './stage-styles';

/** What lies over the slides: the fade to black, which takes the sound along, and the licence number. */
export interface OverlayStage {
  pauseFade(seconds: number): void;
  /** The black is gone and the sound back at once. */
  cancelPauseFade(): void;
  /**
   * For a slide that is asked for now: answers what takes the black away as it comes. A fade that begins later is meant
   * for the slide too, and stays.
   */
  liftForSlide(): LiftBlack;
  /** The sound is back for the next session; a service that ended on black stays black. */
  endSession(): void;
  /** For the slide that has become current; null when it has no licence number. */
  showCcli(text: string | null): void;
  removeCcli(): void;
  dispose(): void;
}

/** Answers how much there was to be seen of the slide before, from 0 to 1: it isn't lit up again. */
export type LiftBlack = () => number;

export interface OverlayStageOptions {
  readonly windowElement: HTMLElement;
  readonly stageElement: HTMLElement;
  readonly bus: Pick<OutputBus, 'context' | 'pauseFadeGain'>;
  readonly host: { readonly ccli: boolean };
  readonly log: Log;
  /** Of the picture on screen, by which the licence number is placed. */
  naturalSize(): Size | null;
}

/** Players that are told to stop sound on for a moment: back at full, a service that faded out would end on a click. */
const PLAYERS_STOP_WITHIN_SEC = 0.1;

export function createOverlayStage(options: OverlayStageOptions): OverlayStage {
  const { windowElement, stageElement, host, log } = options;
  const { context, pauseFadeGain } = options.bus;
  const label = createLicenceLabel(stageElement, options.naturalSize);
  const black = createStageElement(windowElement.ownerDocument, 'qx-pause-fade');
  windowElement.append(black);
  let blackening: Animation | null = null;

  function cancelPauseFade() {
    blackening?.cancel();
    blackening = null;
    fadeTo(context, pauseFadeGain.gain, 1, SOFT_EDGE_SEC);
  }

  return {
    pauseFade(seconds) {
      const { opacity } = getComputedStyle(black);
      blackening?.cancel();
      blackening = black.animate({ opacity: [opacity, 1] }, { duration: seconds * 1000, fill: 'forwards' });
      fadeTo(context, pauseFadeGain.gain, 0, Math.max(seconds, SOFT_EDGE_SEC));
      const elements = stageElement.querySelectorAll('audio, video').length;
      log.event('engine.pause-fade.start', { seconds, elements });
    },
    cancelPauseFade,
    liftForSlide() {
      const before = blackening;
      return () => {
        if (blackening !== before) return 1;
        const light = 1 - Number(getComputedStyle(black).opacity);
        cancelPauseFade();
        return light;
      };
    },
    endSession() {
      fadeTo(context, pauseFadeGain.gain, 1, 0, PLAYERS_STOP_WITHIN_SEC);
    },
    showCcli(text) {
      label.show(host.ccli ? text : null);
    },
    removeCcli: label.remove,
    dispose() {
      cancelPauseFade();
      label.remove();
      black.remove();
    },
  };
}
