import type { PreparedSlide, PreparedTransition } from '../../../../shared/playback/prepared-slide';
import {
  bindsPadKeyAtRuntimeInPlayback,
  slideshowBedKeyInPlayback,
} from '../../../../shared/slides/pad-key/queued-slide-key';
import { groupSpanAt } from '../../drivers/presenter-folding';
import { connectorRequest } from '../../expansion/runtime-bridge';
import type { ExitBridge, SessionForFeatures } from '../../session/ports/features';
import { type BridgePorts, buildBridge, runtimeBridgeOf } from './build-bridge';

export interface ExitBridgePorts extends BridgePorts {
  readonly session: SessionForFeatures;
}

/**
 * The pads out of a slideshow whose connector waits for the step: its bed tells its key only as it plays, or its slides
 * loop and only the step leaves them. They stand in the queue, marked as the slideshow's, until the service is back in it.
 * Where none can be built the step cuts, so the next slide always comes.
 */
export function createExitBridge({ session, ...ports }: ExitBridgePorts): ExitBridge {
  const { chain, log } = ports;

  /** Answers how many there were. */
  function takeOut(groupId: string, start: number): number {
    const slides = session.live()?.slides ?? [];
    let end = start;
    while (slides[end]?.groupExitPadFor === groupId) end += 1;
    if (end > start) {
      session.changeQueue([...slides.slice(0, start), ...slides.slice(end)]);
      session.announceQueue();
    }
    return end - start;
  }

  return {
    entryFade(slide) {
      const live = session.live();
      if (!live || slide.groupLoop || slide.transition?.type !== 'auto_pad') return null;
      if (groupSpanAt(live.slides, live.currentIndex)?.last !== live.currentIndex) return null;
      return runtimeBridgeOf(chain)?.runtimeBridgeEntry(slide.transition.autoPadConfig) ?? null;
    },

    bind({ index, transition }) {
      const live = session.live();
      const span = live && groupSpanAt(live.slides, live.currentIndex);
      if (!span) return null;
      const { groupId } = span;
      // A second step out builds anew, on the track that plays now.
      takeOut(groupId, index);
      const { slides, bedTrack } = live;
      const last = slides[span.last];
      if (!last || transition?.type !== 'auto_pad') return null;
      if (!awaitsStep(last)) return last.transition;

      const reportedKey = bedTrack?.groupId === groupId ? bedTrack.key : null;
      const key = reportedKey || slideshowBedKeyInPlayback(last);
      // A slideshow without a key leaves it to the slide after; music whose first track hasn't told its key yet can't.
      if (!key && bindsPadKeyAtRuntimeInPlayback(last)) {
        log.event('playback.pad-at-end.exit-no-bed-key', { groupId });
        return null;
      }
      const bridge = buildBridge(keyCarrier(last, key, transition), slides[index], ports);
      if (!bridge) {
        log.event('playback.pad-at-end.no-pad', { groupId, key });
        return null;
      }
      const pads = bridge.pads.map((pad) => ({ ...pad, groupExitPadFor: groupId }));
      session.changeQueue([...slides.slice(0, index), ...pads, ...slides.slice(index)]);
      session.announceQueue();
      log.event('playback.pad-at-end.exit-bound', { groupId, key, pads: pads.length });
      return bridge.transition;
    },

    dropStaleBridge(targetIndex) {
      const span = groupSpanAt(session.live()?.slides ?? [], targetIndex);
      if (!span) return;
      const { groupId } = span;
      const removed = takeOut(groupId, span.last + 1);
      if (removed > 0) log.event('playback.pad-at-end.exit-pads-dropped', { groupId, removed });
    },
  };
}

/**
 * Whether an edit of the running queue keeps this run of pads: those built at a step depend on the key that sounded then,
 * which no stored playlist knows.
 */
export function keepRuntimeBridgeRun([first]: readonly PreparedSlide[]): boolean {
  return first?.groupExitPadFor !== undefined;
}

/** Whether the way out is still to be built; else the playlist was started with it. */
function awaitsStep({ groupLoop, groupIsEntry, transition }: PreparedSlide): boolean {
  return groupLoop || groupIsEntry || transition?.type === 'auto_pad';
}

/** Stands for the slideshow before the bridge: it has the bed's key and nothing else that an expansion step acts on. */
function keyCarrier(last: PreparedSlide, musicKey: string | null, exit: PreparedTransition): PreparedSlide {
  return {
    ...last,
    musicKey,
    keyOffset: null,
    accessType: null,
    slideType: 'media',
    mediaType: null,
    isGroupChild: false,
    groupId: null,
    groupIsEntry: false,
    groupBackground: null,
    groupTitle: null,
    groupLoop: false,
    groupEachSeconds: null,
    groupChildCount: null,
    groupChildNumber: null,
    groupExitTransition: null,
    groupKind: null,
    groupEndMode: null,
    groupTotalSeconds: null,
    transition: connectorRequest(exit),
  };
}
