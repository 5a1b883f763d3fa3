import type { Log } from '../../shared/log';
import { type CrossfadeLevels, crossfadeLevelsAt } from '../../shared/timing/crossfade-timing';
import type { EachFrame } from '../media/each-frame';
import { SOFT_EDGE_SEC } from '../media/fade-to';
import type { LevelFader } from '../media/level-fader';
import type { CrossfadeLevel } from './crossfade-level';
import type { CrossfadeShape } from './crossfade-shape';
import { createStageElement, ensureStageStyles } from './stage-styles';

/**
 * The stage in its window, with two slots: one holds the slide on screen, the other is where the next one is built. A
 * cut or a crossfade swaps them. One crossfade runs at a time, and while it runs no one else writes a slide's level.
 */
export interface CrossfadeStack {
  readonly windowElement: HTMLElement;
  /** The largest 16:9 box that the window holds. */
  readonly stageElement: HTMLElement;
  /** Holds the slide on screen. */
  readonly outgoingSlot: HTMLElement;
  readonly isTransitioning: boolean;
  /** The other slot, emptied, and unseen until the cut or the crossfade to what is built into it. */
  prepareIncoming(): HTMLElement;
  /**
   * Lays an element out off screen, so that its media is decoded before it shows. It stays there until the caller
   * moves it into a slot or removes it.
   */
  preload(element: HTMLElement): void;
  /**
   * Shows what was built into the incoming slot, at once; a slide without sound has no fader. Settles when the old slide
   * may be taken apart: until then it must lie beneath.
   */
  cutTo(fader: LevelFader | null): Promise<void>;
  /** Fades to what was built into the incoming slot. Settles once it has landed or was cancelled. */
  crossfadeTo(request: CrossfadeRequest): Promise<void>;
  /** The level slider's move; answers whether a crossfade took it, both slides sounding at their new level. */
  setLiveLevel(level: number): boolean;
  /** Lands the crossfade now. */
  finishCrossfade(): void;
  /** Empties the incoming slot; a slide that was fading away is back in full. */
  cancelCrossfade(): void;
  dispose(): void;
}

export interface CrossfadeRequest {
  readonly slideId: string;
  readonly fadeInSec: number;
  readonly fadeOutSec: number;
  readonly fadeOutDelaySec: number;
  readonly shape: CrossfadeShape;
  readonly level: CrossfadeLevel;
  /** The arriving slide's own level. */
  readonly ownLevel: number;
  readonly fader: LevelFader | null;
}

export interface CrossfadeStackOptions {
  readonly host: HTMLElement;
  readonly eachFrame: EachFrame;
  readonly log: Log;
  /** The arriving slide is the one on screen now. */
  onCrossfadeComplete(): void;
}

/** Under load, a video that has just been moved to the stage misses its first frame, and black would show. */
const OLD_SLIDE_STAYS_MS = 50;

interface Ramp {
  readonly request: CrossfadeRequest;
  stopFrames(): void;
  settle(): void;
}

export function createCrossfadeStack(options: CrossfadeStackOptions): CrossfadeStack {
  const { host, eachFrame, log } = options;
  const page = host.ownerDocument;
  ensureStageStyles(page);
  if (getComputedStyle(host).position === 'static') host.style.position = 'relative';
  const windowElement = createStageElement(page, 'qx-stage-window');
  windowElement.dataset.qxEngineStage = '';
  const stageElement = createStageElement(page, 'qx-stage');
  let outgoingSlot = createStageElement(page, 'qx-slot');
  let incomingSlot = createStageElement(page, 'qx-slot');
  stageElement.append(outgoingSlot, incomingSlot);
  windowElement.append(stageElement);
  host.append(windowElement);

  let preloadBox: HTMLElement | null = null;
  let fader: LevelFader | null = null;
  let ramp: Ramp | null = null;
  let endCut: (() => void) | null = null;
  clearIncoming();

  /** Leaves the slide on screen in full, and nothing beside it. */
  function clearIncoming() {
    incomingSlot.replaceChildren();
    laySlot(outgoingSlot, { opacity: 1, order: 1, grounded: false });
    laySlot(incomingSlot, { opacity: 0, order: 2, grounded: false });
    endCut?.();
  }

  function swapSlots(arrived: LevelFader | null) {
    [outgoingSlot, incomingSlot] = [incomingSlot, outgoingSlot];
    fader = arrived;
  }

  function show({ request: { shape } }: Ramp, { outgoing, incoming }: CrossfadeLevels) {
    if (shape.animateOutgoing) outgoingSlot.style.opacity = String(outgoing);
    if (shape.animateIncoming) incomingSlot.style.opacity = String(incoming);
  }

  function setLevels({ level, ownLevel, fader: arriving }: CrossfadeRequest) {
    fader?.setLevel(level.leaving() ?? 0);
    arriving?.setLevel(level.arriving(ownLevel));
  }

  function land(running: Ramp) {
    ramp = null;
    running.stopFrames();
    swapSlots(running.request.fader);
    clearIncoming();
    running.settle();
    options.onCrossfadeComplete();
  }

  function cancelCrossfade() {
    clearIncoming();
    if (!ramp) return;
    const { request, stopFrames, settle } = ramp;
    ramp = null;
    stopFrames();
    fader?.setLevel(request.level.leaving() ?? 0);
    fader?.fadeTo(1, SOFT_EDGE_SEC);
    settle();
    log.event('engine.crossfade.cancelled', { abandoned: request.slideId });
  }

  return {
    windowElement,
    stageElement,
    get outgoingSlot() {
      return outgoingSlot;
    },
    get isTransitioning() {
      return ramp !== null;
    },
    prepareIncoming() {
      clearIncoming();
      return incomingSlot;
    },
    cutTo(arrived) {
      swapSlots(arrived);
      laySlot(outgoingSlot, { opacity: 1, order: 2, grounded: false });
      // Beneath the background that may come with the new one.
      laySlot(incomingSlot, { opacity: 1, order: 0, grounded: false });
      return new Promise((settle) => {
        const stopFrames = eachFrame((elapsedMs) => {
          if (elapsedMs < OLD_SLIDE_STAYS_MS) return true;
          clearIncoming();
          return false;
        });
        endCut = () => {
          endCut = null;
          stopFrames();
          settle();
        };
      });
    },
    preload(element) {
      if (!preloadBox?.isConnected) {
        preloadBox = createStageElement(page, 'qx-preload');
        preloadBox.dataset.qxEngineStage = '';
        preloadBox.ariaHidden = 'true';
        page.body.append(preloadBox);
      }
      preloadBox.append(element);
    },
    crossfadeTo(request) {
      const { shape, fadeOutDelaySec, fadeOutSec, fadeInSec } = request;
      const [outgoingOrder, incomingOrder] = shape.outgoingOnTop ? [2, 1] : [1, 2];
      laySlot(outgoingSlot, { opacity: 1, order: outgoingOrder, grounded: shape.groundOutgoing });
      laySlot(incomingSlot, {
        opacity: shape.animateIncoming ? 0 : 1,
        order: incomingOrder,
        grounded: shape.groundIncoming,
      });
      request.level.rampStarts(fader?.level() ?? 0);
      const totalSec = Math.max(fadeInSec, fadeOutDelaySec + fadeOutSec);
      return new Promise((settle) => {
        const running: Ramp = {
          request,
          settle,
          stopFrames: eachFrame((elapsedMs) => {
            show(running, crossfadeLevelsAt(request, elapsedMs / 1000));
            if (elapsedMs / 1000 < totalSec) return true;
            land(running);
            return false;
          }),
        };
        ramp = running;
        setLevels(request);
        request.fader?.fadeTo(0, 0);
        request.fader?.fadeTo(1, fadeInSec);
        fader?.fadeTo(0, fadeOutSec, fadeOutDelaySec);
      });
    },
    setLiveLevel(level) {
      if (!ramp) return false;
      ramp.request.level.move(level);
      setLevels(ramp.request);
      return true;
    },
    finishCrossfade() {
      if (!ramp) return;
      log.event('engine.crossfade.finished-early', { target: ramp.request.slideId });
      show(ramp, { outgoing: 0, incoming: 1 });
      fader?.fadeTo(0, SOFT_EDGE_SEC);
      ramp.request.fader?.fadeTo(1, SOFT_EDGE_SEC);
      land(ramp);
    },
    cancelCrossfade,
    dispose() {
      cancelCrossfade();
      windowElement.remove();
      preloadBox?.remove();
    },
  };
}

function laySlot(
  slot: HTMLElement,
  { opacity, order, grounded }: { opacity: number; order: number; grounded: boolean },
) {
  slot.style.opacity = String(opacity);
  slot.style.zIndex = String(order);
  slot.classList.toggle('qx-slot--grounded', grounded);
}
