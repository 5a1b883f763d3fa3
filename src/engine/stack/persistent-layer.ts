import type { Log } from '../../shared/log';
import type { EachFrame } from '../media/each-frame';
import { type LayerFactory, type LayerFade, type LayerPlayer, type MountedLayer, mountLayer } from './mounted-layer';

/**
 * The picture and the bed that a group's slides share, beneath the slots for as long as the group is on air: seams
 * between its slides never rebuild or restart them. One group is up, on screen or about to arrive; the one that it
 * replaces plays on, parked, until the crossfade lands.
 */
export interface PersistentLayer<Player> {
  /** Of the group that is up; null without one. */
  readonly player: Player | null;
  /** Of the parked group too. */
  readonly players: readonly Player[];
  /** Of this group, whether it is up or parked. */
  playerOf(groupId: string): Player | null;
  readonly isLeaving: boolean;
  /** Whether the group is the one that is up. */
  isMounted(groupId: string): boolean;
  /** The factory builds the group's background, unless the group is up already; `arrive` or `cutTo` shows it. */
  enterGroup(groupId: string, factory: LayerFactory<Player>): void;
  /**
   * A cut shows the group that was entered for it, or none, in place of the one on screen, whose picture stays beneath
   * for as long as its slide does.
   */
  cutTo(groupId: string | null): void;
  /**
   * Lets the group go with a crossfade that lasts `landsInSec`, whose start is `leave`; at once for 0. Settles when the
   * group is gone or stays after all.
   */
  exitGroup(landsInSec: number): Promise<void>;
  leave(how: LayerFade): void;
  arrive(seconds: number): void;
  /** The group belongs on screen: whatever an abandoned fade took away comes back. */
  settle(): void;
  /** A slide outside the group prepares: a bed just called back from a fade isn't heard in full for so long. */
  awaitCut(): void;
  setFade(to: 0 | 1): void;
  hidePicture(): void;
  setZIndex(order: number): void;
  teardown(reason: string): void;
  fadeParked(how: LayerFade): void;
  setParkedZIndex(order: number): void;
  dropParked(reason: string): void;
  /** The crossfade into the other group was cancelled: the parked one is on screen again. */
  restoreParked(): void;
  dispose(): void;
}

/** A jump to full level would be heard as a click. */
const SETTLE_SEC = 0.05;
/** About as long as a slide prepares. */
const AWAIT_CUT_SEC = 0.5;

export function createPersistentLayer<Player extends LayerPlayer>({
  mount,
  eachFrame,
  log,
}: {
  mount: HTMLElement;
  eachFrame: EachFrame;
  log: Log;
}): PersistentLayer<Player> {
  let live: MountedLayer<Player> | null = null;
  let parked: MountedLayer<Player> | null = null;
  /** Cut away: its sound still needs a moment to end. */
  let fading: MountedLayer<Player> | null = null;

  function teardown(reason: string) {
    const layer = live;
    live = null;
    layer?.destroy(reason);
  }

  function dropParked(reason: string) {
    const layer = parked;
    parked = null;
    layer?.destroy(reason);
  }

  function dropFading() {
    const layer = fading;
    fading = null;
    layer?.destroy('cut');
  }

  function dropFaded() {
    if (live?.leaving && live.silent) teardown('group exit fade complete');
    if (fading?.silent) dropFading();
  }

  function settle() {
    live?.callBackExit();
    if (!live || live.atRest) return;
    // A cut to the group's first slide shows both at once.
    if (live.silent) live.setPicture(1);
    live.fade(1, { seconds: SETTLE_SEC });
  }

  return {
    get player() {
      return live?.player ?? null;
    },
    get players() {
      return [live, parked].flatMap((layer) => layer?.player ?? []);
    },
    playerOf: (groupId) => [live, parked].find((layer) => layer?.groupId === groupId)?.player ?? null,
    get isLeaving() {
      return live?.leaving ?? false;
    },
    isMounted: (groupId) => live?.groupId === groupId,
    enterGroup(groupId, factory) {
      if (live?.groupId !== groupId) {
        // The parked one is still that of the slide on screen.
        if (parked && live?.silent) teardown('never shown');
        const returning = parked?.groupId === groupId ? parked : null;
        if (returning) parked = null;
        else if (live) dropParked('second group swap');
        const next = returning ?? mountLayer({ mount, groupId, factory, eachFrame, log, onFaded: dropFaded });
        if (live) {
          parked = live;
          log.event('engine.layer.parked', { groupId: live.groupId });
        }
        live = next;
      }
      live.callBackExit();
    },
    cutTo(groupId) {
      if (live?.groupId !== groupId) {
        // With another one parked, this one came for a slide that was never shown.
        if (parked) teardown('never shown');
        else parked = live;
        live = null;
      }
      // A new group covers the old slide; its own slides stay above it.
      stackAt(live, live?.silent ? 1 : 0);
      settle();
      dropFading();
      fading = parked;
      parked = null;
      stackAt(fading, 0);
      fading?.fade(0, { seconds: SETTLE_SEC, holdPicture: true });
    },
    async exitGroup(landsInSec) {
      if (landsInSec > 0) {
        await live?.leave();
      } else {
        dropParked('group exit');
        teardown('group exit');
      }
    },
    leave(how) {
      void live?.leave();
      live?.fade(0, how);
    },
    arrive(seconds) {
      live?.callBackExit();
      live?.fade(1, { seconds });
    },
    settle,
    awaitCut() {
      if (!live || live.atRest || live.silent) return;
      live.fade(0, { seconds: AWAIT_CUT_SEC, holdPicture: true });
      live.setPicture(1);
    },
    setFade: (to) => live?.fade(to),
    hidePicture: () => live?.setPicture(0),
    setZIndex: (order) => stackAt(live, order),
    teardown,
    fadeParked: (how) => parked?.fade(0, how),
    setParkedZIndex: (order) => stackAt(parked, order),
    dropParked,
    restoreParked() {
      if (!parked) return;
      teardown('group swap cancelled');
      live = parked;
      parked = null;
      stackAt(live, 0);
      live.fade(1, { seconds: SETTLE_SEC });
      log.event('engine.layer.swap-cancelled', { groupId: live.groupId });
    },
    dispose() {
      dropFading();
      dropParked('dispose');
      teardown('dispose');
    },
  };
}

function stackAt(layer: MountedLayer<unknown> | null, order: number) {
  if (layer) layer.element.style.zIndex = String(order);
}
