import { reasonOf } from '../../../../shared/log';
import type { PreparedSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import { isKeylessInPlayback } from '../../../../shared/slides/pad-key/queued-slide-key';
import { bridgeEnd } from '../../drivers/presenter-folding';
import { connectorRequest } from '../../expansion/runtime-bridge';
import type { PadAtEnd, SessionForFeatures } from '../../session/ports/features';
import type { PadNews } from '../playback-features';
import {
  type BridgePorts,
  type BuiltBridge,
  buildBridge,
  renewedInPlace,
  runtimeBridgeOf,
  takesPlaceOf,
} from './build-bridge';

/** What an edit of the running queue must know of the pads in it, and tell them afterwards. */
export interface PadsInEdit {
  queuedPads(): QueuedPads | null;
  followApply(moved: MovedPads): void;
  /** Builds anew those that would be others now, but what sounds. `planned` is what would stand there without them. */
  renew(planned?: BuiltBridge): void;
}

export interface QueuedPads {
  readonly start: number;
  readonly count: number;
}

export interface MovedPads {
  /** Where the pads stand now; null when they are gone. */
  readonly start: number | null;
  /** The planned bridge that comes back with the pads' removal; null keeps the one before. */
  readonly restore: readonly PreparedSlide[] | null;
  /** Present when the slide's own connector was edited, which it takes once the pads leave. */
  readonly restoreTransition?: PreparedTransition | null;
}

export interface PadAtEndPorts extends BridgePorts {
  readonly session: SessionForFeatures;
}

/** The pads in the queue, and what stood there before. */
interface HeldPads extends QueuedPads {
  readonly savedTransition: PreparedTransition | null;
  readonly savedBridge: readonly PreparedSlide[];
}

/** The pads outlive the press that put them there: they stay while they sound, and leave with the next load elsewhere. */
export function createPadAtEnd({ session, ...ports }: PadAtEndPorts): PadAtEnd & PadNews & PadsInEdit {
  const { chain, log } = ports;
  let held: HeldPads | null = null;
  let readiness: { readonly of: string; readonly isReady: boolean } | null = null;

  /** Asked at every push, and answered from the disk only when the slide or its key is another. */
  function isReady(slide: PreparedSlide, occupancyId: number): boolean {
    const of = `${occupancyId}:${slide.id}:${slide.keyOffset ?? 0}`;
    if (readiness?.of !== of) readiness = { of, isReady: isOffered(slide) && isCovered(slide) };
    return readiness.isReady;
  }

  /** No control is disabled for want of an answer. */
  function isCovered(slide: PreparedSlide): boolean {
    const step = chain.find(({ padCoversSlide }) => padCoversSlide);
    try {
      return step?.padCoversSlide?.(slide) ?? true;
    } catch (failure) {
      log.warn('playback.expansion.plugin-failed', { plugin: step?.name, reason: reasonOf(failure) });
      return true;
    }
  }

  /** The editor's connector may end on a timer; a pad that the operator asks for holds. */
  function padRequest(existing: PreparedTransition | null): PreparedTransition {
    const bridge = runtimeBridgeOf(chain);
    return connectorRequest(bridge ? { ...NO_FADES, autoPadConfig: bridge.runtimeBridgeConfig() } : existing);
  }

  function takeOut({ start, count, savedTransition, savedBridge }: HeldPads, restores: boolean): void {
    const slides = session.live()?.slides ?? [];
    held = null;
    session.changeQueue([
      ...slides.slice(0, start - 1),
      ...slides.slice(start - 1, start).map((slide) => ({ ...slide, transition: savedTransition })),
      ...(restores ? savedBridge : []),
      ...slides.slice(start + count),
    ]);
    session.announceQueue();
  }

  return {
    isOffered,
    isReady,
    insert(index) {
      const live = session.live();
      if (!live || !takesPads(live.slides[index])) return null;
      if (held) takeOut(held, true);
      const { slides } = live;
      const slide = slides[index];
      if (!slide?.musicKey) {
        log.event('playback.pad-at-end.no-key', { slideId: slide?.id ?? null, index });
        return null;
      }
      const next = bridgeEnd(slides, index) + 1;
      const bridge = buildBridge({ ...slide, transition: padRequest(slide.transition) }, slides[next], ports);
      if (!bridge) {
        log.event('playback.pad-at-end.no-pad', { slideId: slide.id, key: slide.musicKey });
        return null;
      }
      const { transition, pads } = bridge;
      const savedBridge = slides.slice(index + 1, next);
      held = { start: index + 1, count: pads.length, savedTransition: slide.transition, savedBridge };
      session.changeQueue([...slides.slice(0, index), { ...slide, transition }, ...pads, ...slides.slice(next)]);
      session.announceQueue();
      return { pads, salvaged: savedBridge.length };
    },
    takeBack(index) {
      if (!held || index >= held.start) return null;
      const { count: removed, savedBridge } = held;
      takeOut(held, true);
      return { removed, restored: savedBridge.length };
    },
    land(targetIndex) {
      if (!held) return targetIndex;
      const { start, count } = held;
      if (targetIndex >= start && targetIndex < start + count) return targetIndex;
      const isBefore = targetIndex < start;
      takeOut(held, isBefore);
      return isBefore ? targetIndex : targetIndex - count;
    },
    isLastPad: (index) => held !== null && index === held.start + held.count - 1,
    setAsideVolume(purpose, volume) {
      if (!held) return;
      const savedBridge = held.savedBridge.map((pad) => (pad.padPurpose === purpose ? { ...pad, volume } : pad));
      held = { ...held, savedBridge };
    },
    reset() {
      held = null;
      readiness = null;
    },

    fileLanded() {
      const live = session.live();
      const slide = live?.slides[live.currentIndex];
      if (!live || !slide) return;
      const wasReady = isReady(slide, live.occupancyId);
      readiness = null;
      if (isReady(slide, live.occupancyId) !== wasReady) session.broadcast();
    },

    renew(planned?: BuiltBridge) {
      const live = session.live();
      if (!live || !held) return;
      const { start, count, savedTransition, savedBridge } = held;
      if (planned && takesPlaceOf(planned, { transition: savedTransition, pads: savedBridge })) {
        held = { ...held, savedTransition: planned.transition, savedBridge: planned.pads };
      }
      const { slides, currentIndex, crossfade } = live;
      const slide = slides[start - 1];
      if (!slide) return;
      const next = start + count;
      const built = buildBridge({ ...slide, transition: padRequest(savedTransition) }, slides[next], ports);
      const queued = { transition: slide.transition, pads: slides.slice(start, next) };
      if (!built || !takesPlaceOf(built, queued)) return;
      const onAir = crossfade?.targetIndex ?? currentIndex;
      const sounds = (place: number) => [currentIndex, onAir].includes(start + place);
      const { transition, pads } =
        onAir < start ? built : { ...queued, pads: renewedInPlace(queued.pads, built.pads, sounds) };
      if (pads.every((pad, place) => pad === queued.pads[place])) return;
      held = { ...held, count: pads.length };
      session.changeQueue([...slides.slice(0, start - 1), { ...slide, transition }, ...pads, ...slides.slice(next)]);
      session.replan();
      session.announceQueue();
    },

    queuedPads: () => held && { start: held.start, count: held.count },
    followApply({ start, restore, restoreTransition }) {
      if (!held) return;
      const { savedTransition, savedBridge } = held;
      held =
        start === null
          ? null
          : {
              ...held,
              start,
              savedBridge: restore ?? savedBridge,
              savedTransition: restoreTransition === undefined ? savedTransition : restoreTransition,
            };
    },
  };
}

const NO_FADES = {
  type: 'auto_pad',
  overlapDuration: null,
  fadeOutDuration: null,
  fadeInDuration: null,
} as const satisfies Partial<PreparedTransition>;

/** Pads between the slides of a slideshow would upset its time and its background, and a pad needs none after it. */
function takesPads(slide: PreparedSlide | undefined): boolean {
  return slide !== undefined && !slide.isPseudo && !slide.isGroupChild;
}

function isOffered(slide: PreparedSlide): boolean {
  return takesPads(slide) && Boolean(slide.musicKey) && !isKeylessInPlayback(slide);
}
