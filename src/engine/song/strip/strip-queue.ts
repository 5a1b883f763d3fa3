import type { SongLiveLock, SongOrder, StripItem } from '../../../shared/playback/song-on-air';
import { liveLockOf } from '../../../shared/songs/on-air/live-lock';
import { ownOrderPlaying } from '../../../shared/songs/strip/own-order';
import { isChanged, type StripPlaying, soundingIndex } from '../../../shared/songs/strip/strip-order';
import { stripSoundingIndex } from '../../../shared/songs/strip/strip-position';
import { type MintId, padIsNext, replannedOrder, tappedOrder } from '../../../shared/songs/strip/strip-taps';
import type { SongEngine } from '../transport/song-engine';

/**
 * What taps on a song's strip do to the engine that sounds it. The base is the slide's own order, which the strip draws;
 * what taps have added to the playing order lasts for one play.
 */
export interface StripQueue {
  /** Has a block play next, or takes that back. Answers the order that plays now; null when it hasn't changed. */
  tap(itemId: string, base: readonly StripItem[]): SongOrder | null;
  /** Lets the song go on from its pad; else asks for one, or takes it back. `file` holds a pad in the song's key. */
  tapPad(base: readonly StripItem[], file: string | null): SongOrder | null;
  /** The pad chip stands for the engine's pad. */
  readonly padIsNext: boolean;
  /** Goes back to the slide's own order, as it was saved; what the deck already holds plays first. */
  takeOwnOrder(saved: readonly StripItem[]): SongOrder;
  /** What a Save can no longer change. */
  liveLock(base: readonly StripItem[]): SongLiveLock;
  /** Takes an order that somebody else has decided. */
  take(order: SongOrder): void;
}

export type StripEngine = Pick<
  SongEngine,
  | 'arrangement'
  | 'position'
  | 'padReturn'
  | 'isHoldingPad'
  | 'padAfterItemId'
  | 'padTarget'
  | 'setPad'
  | 'releasePad'
  | 'joinsOn'
  | 'setArrangement'
  | 'fixedItemCount'
>;

export function createStripQueue(engine: StripEngine, mintId: MintId = () => crypto.randomUUID()): StripQueue {
  let origins: SongOrder['origins'] = {};

  function playing(): StripPlaying {
    return {
      items: engine.arrangement,
      origins,
      sounding: stripSoundingIndex(engine.position, engine.padReturn),
      holdingPad: engine.isHoldingPad,
    };
  }

  function isPadNext(): boolean {
    const pad = { afterItemId: engine.padAfterItemId, holding: engine.isHoldingPad };
    return padIsNext(engine.arrangement, pad, engine.padTarget());
  }

  function take(order: SongOrder) {
    origins = order.origins;
    engine.setArrangement(order.items);
  }

  /** The base's own block follows the sounding one again. */
  function takeChoiceBack(base: readonly StripItem[], before: StripPlaying): SongOrder | null {
    const sounding = soundingIndex(base, before);
    if (sounding === null || !isChanged(base, before)) return null;
    const own = replannedOrder(before.items, before.sounding, sounding + 1, base, mintId);
    const order = { items: own.items, origins: { ...origins, ...own.origins } };
    take(order);
    return order;
  }

  return {
    tap(itemId, base) {
      if (!base.some(({ id }) => id === itemId)) return null;
      const before = playing();
      const order = tappedOrder(itemId, base, before, mintId);
      // A tap never stops the music.
      if (order && !engine.joinsOn(order.items)) return null;
      if (!before.holdingPad && isPadNext()) engine.setPad(null, null);
      if (order) take(order);
      if (before.holdingPad) engine.releasePad();
      return order;
    },
    tapPad(base, file) {
      if (engine.isHoldingPad) {
        engine.releasePad();
        return null;
      }
      if (isPadNext()) {
        engine.setPad(null, null);
        return null;
      }
      const before = playing();
      const soundingId = before.items[before.sounding]?.id;
      const targetId = engine.padTarget();
      if (file === null || targetId === null || soundingId === undefined) return null;
      const order = targetId === soundingId ? takeChoiceBack(base, before) : null;
      const afterId = engine.padTarget();
      if (afterId !== null) engine.setPad(afterId, file);
      return order;
    },
    get padIsNext() {
      return isPadNext();
    },
    takeOwnOrder(saved) {
      const order = ownOrderPlaying(saved, playing(), engine.fixedItemCount, mintId);
      take(order);
      return order;
    },
    liveLock(base) {
      const { items, sounding, holdingPad = false } = playing();
      const { fixedItemCount } = engine;
      return liveLockOf(base, { items, origins }, { fixedItemCount, playingIndex: sounding, holdingPad });
    },
    take,
  };
}
