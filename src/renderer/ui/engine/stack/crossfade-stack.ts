import { clampLevel } from '../../../../shared/clamp-level';
import type { Log } from '../../../../shared/log';
import { type CrossfadeLevels, crossfadeLevelsAt } from '../../../../shared/timing/crossfade-timing';
import type { LevelFader } from '../players/protocol';
import type { CrossfadeLevel } from './crossfade-level';
import type { CrossfadeShape } from './crossfade-shape';
import type { EachFrame } from './each-frame';
import { createStageElement, ensureStageStyles } from './stage-styles';

/**
 * The stage in its window, with two slots that the slides are built into: one on screen, one for the slide arriving.
 * It runs one crossfade at a time, and while it runs no one else writes either slide's level.
 */
export interface CrossfadeStack {
  readonly windowElement: HTMLElement;
  /** The largest 16:9 box that the window holds. */
  readonly stageElement: HTMLElement;
  /** Holds the slide on screen; a landing swaps both slots' roles. */
  readonly outgoingSlot: HTMLElement;
  readonly incomingSlot: HTMLElement;
  readonly isTransitioning: boolean;
  /** Shows what was built into the outgoing slot, at once. Without sound the fader is null. */
  adoptOutgoing(fader: LevelFader | null): void;
  /** The incoming slot, emptied and unseen until its crossfade begins. */
  prepareIncoming(): HTMLElement;
  /**
   * Lays an element out off screen, so that its media is decoded before it shows. It stays there until the caller
   * moves it into a slot or removes it.
   */
  preload(element: HTMLElement): void;
  /** Brings in what was built into the incoming slot. Settles once it has landed or was cancelled. */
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
  onCrossfadeStart(): void;
  /** The arriving slide is the one on screen now. */
  onCrossfadeComplete(): void;
  onCrossfadeCancel(): void;
}

interface Ramp {
  readonly request: CrossfadeRequest;
  progress: CrossfadeLevels;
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
  restSlots();

  /** The slide on screen in full, and nothing beside it. */
  function restSlots() {
    laySlot(outgoingSlot, { opacity: 1, order: 1, grounded: false });
    laySlot(incomingSlot, { opacity: 0, order: 2, grounded: false });
  }

  function show({ request: { shape } }: Ramp, { outgoing, incoming }: CrossfadeLevels) {
    if (shape.animateOutgoing) outgoingSlot.style.opacity = String(outgoing);
    if (shape.animateIncoming) incomingSlot.style.opacity = String(incoming);
  }

  function sound({ request: { level, ownLevel, fader: arriving } }: Ramp, { outgoing, incoming }: CrossfadeLevels) {
    fader?.setLevel(outgoing * (level.leaving() ?? 0));
    arriving?.setLevel(incoming * level.arriving(ownLevel));
  }

  function advance(running: Ramp, progress: CrossfadeLevels) {
    running.progress = progress;
    show(running, progress);
    sound(running, progress);
  }

  function land(running: Ramp) {
    ramp = null;
    running.stopFrames();
    outgoingSlot.replaceChildren();
    [outgoingSlot, incomingSlot] = [incomingSlot, outgoingSlot];
    restSlots();
    fader = running.request.fader;
    running.settle();
    options.onCrossfadeComplete();
  }

  function cancelCrossfade() {
    incomingSlot.replaceChildren();
    if (!ramp) return;
    const { request, stopFrames, settle } = ramp;
    ramp = null;
    stopFrames();
    restSlots();
    fader?.setLevel(clampLevel(request.level.leaving() ?? 0));
    settle();
    log.event('engine.crossfade.cancelled', { abandoned: request.slideId });
    options.onCrossfadeCancel();
  }

  return {
    windowElement,
    stageElement,
    get outgoingSlot() {
      return outgoingSlot;
    },
    get incomingSlot() {
      return incomingSlot;
    },
    get isTransitioning() {
      return ramp !== null;
    },
    adoptOutgoing(adopted) {
      fader = adopted;
    },
    prepareIncoming() {
      incomingSlot.replaceChildren();
      return incomingSlot;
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
      options.onCrossfadeStart();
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
          progress: { outgoing: 1, incoming: 0 },
          settle,
          stopFrames: eachFrame((elapsedMs) => {
            advance(running, crossfadeLevelsAt(request, elapsedMs / 1000));
            if (elapsedMs / 1000 < totalSec) return true;
            land(running);
            return false;
          }),
        };
        ramp = running;
        sound(running, running.progress);
      });
    },
    setLiveLevel(level) {
      if (!ramp) return false;
      ramp.request.level.move(level);
      sound(ramp, ramp.progress);
      return true;
    },
    finishCrossfade() {
      if (!ramp) return;
      log.event('engine.crossfade.finished-early', { target: ramp.request.slideId });
      advance(ramp, { outgoing: 0, incoming: 1 });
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
