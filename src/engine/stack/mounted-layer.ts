import type { Log } from '../../shared/log';
import { fadeShareAt } from '../../shared/timing/crossfade-timing';
import type { EachFrame } from '../media/each-frame';
import { SOFT_EDGE_SEC } from '../media/fade-to';
import { createStageElement } from './stage-styles';

/** What a group's layer needs of the player it hosts. Its fades move the sound alone, on the audio clock. */
export interface LayerPlayer {
  fadeIn(seconds: number): void;
  fadeOut(seconds: number, delaySec: number): void;
  stop(): void;
  teardown(): void;
}

/** Builds a group's background into the layer's element; null for a group with neither a picture nor a bed. */
export type LayerFactory<Player> = (element: HTMLElement) => Player | null;

export interface LayerFade {
  readonly seconds: number;
  /** How long the layer stays as it is first. */
  readonly delaySeconds: number;
  /** Only the sound fades: the arriving slide covers the picture. */
  readonly holdPicture: boolean;
}

/** One group's background on the stage, from its mounting, unseen and unheard, to its end. */
export interface MountedLayer<Player> {
  readonly groupId: string;
  readonly element: HTMLElement;
  readonly player: Player | null;
  /** Fully there, with no fade running. */
  readonly atRest: boolean;
  readonly silent: boolean;
  readonly leaving: boolean;
  /** Fades from where the layer stands to full or to nothing; without a length, at once. */
  fade(to: 0 | 1, how?: Partial<LayerFade>): void;
  /** Shows or hides the picture at once, also in the middle of a fade; the sound goes its way. */
  setPicture(to: 0 | 1): void;
  /** Marks the layer as leaving; settles once it is destroyed or its exit is called back. */
  leave(): Promise<void>;
  callBackExit(): void;
  destroy(reason: string): void;
}

export interface MountOptions<Player> {
  readonly mount: HTMLElement;
  readonly groupId: string;
  readonly factory: LayerFactory<Player>;
  readonly eachFrame: EachFrame;
  readonly log: Log;
  onFaded(): void;
}

/** Too little to be seen, but drawn all the same: a video that isn't shows its first frame too late for a cut. */
const UNSEEN = 0.001;

export function mountLayer<Player extends LayerPlayer>(options: MountOptions<Player>): MountedLayer<Player> {
  const { mount, groupId, eachFrame, log } = options;
  const element = createStageElement(mount.ownerDocument, 'qx-layer');
  // First in the stage: at equal stacking order it lies beneath the slots and any layer mounted before it.
  mount.prepend(element);
  const player = options.factory(element);
  if (player) log.event('engine.layer.mounted', { groupId });
  else log.warn('engine.layer.background-unavailable', { groupId });

  // Its slide may still prepare, and the one on screen leave parts of the stage free.
  element.style.opacity = String(UNSEEN);
  player?.fadeOut(0, 0);

  let level = 0;
  let picture = 0;
  let pictureWay = { from: 0, to: 0 };
  let stopFrames: (() => void) | null = null;
  let leaving = false;
  const exitWaiters: (() => void)[] = [];

  function drawPicture(opacity: number) {
    picture = opacity;
    element.style.opacity = String(opacity);
  }

  function endExit() {
    leaving = false;
    for (const settle of exitWaiters.splice(0)) settle();
  }

  function endFade() {
    stopFrames?.();
    stopFrames = null;
  }

  return {
    groupId,
    element,
    player,
    get atRest() {
      return !stopFrames && level === 1 && picture === 1;
    },
    get silent() {
      return level === 0;
    },
    get leaving() {
      return leaving;
    },
    fade(to, { seconds = 0, delaySeconds = 0, holdPicture = false } = {}) {
      // A fade that still waits out its delay has moved nothing yet, but its sound is scheduled.
      if (stopFrames || level !== to) {
        const soundSec = Math.max(seconds, SOFT_EDGE_SEC);
        if (to === 1) player?.fadeIn(soundSec);
        else player?.fadeOut(soundSec, delaySeconds);
      }
      endFade();
      const from = level;
      pictureWay = { from: picture, to: holdPicture ? picture : to };

      function moveTo(share: number) {
        level = between(from, to, share);
        drawPicture(between(pictureWay.from, pictureWay.to, share));
        if (share < 1) return true;
        endFade();
        options.onFaded();
        return false;
      }

      if (seconds + delaySeconds > 0) {
        stopFrames = eachFrame((elapsedMs) => moveTo(fadeShareAt(elapsedMs / 1000, seconds, delaySeconds)));
      } else {
        moveTo(1);
      }
    },
    setPicture(to) {
      pictureWay = { from: to, to };
      drawPicture(to);
    },
    leave() {
      leaving = true;
      return new Promise((settle) => exitWaiters.push(settle));
    },
    callBackExit() {
      if (!leaving) return;
      endExit();
      log.event('engine.layer.exit-called-back', { groupId });
    },
    destroy(reason) {
      endFade();
      player?.stop();
      player?.teardown();
      element.remove();
      endExit();
      log.event('engine.layer.torn-down', { groupId, reason });
    },
  };
}

function between(from: number, to: number, share: number): number {
  return to + (from - to) * (1 - share);
}
