import { attempt } from '../../../../shared/attempt';
import type { PlayerEvents, SlidePlayer } from './protocol';

/** The events of one player. */
export interface PlayerEmitter {
  readonly on: SlidePlayer['on'];
  /** Calls the listeners in the order they were added; one that fails never holds up the others, or playback. */
  emit<Name extends keyof PlayerEvents>(name: Name, ...args: PlayerEvents[Name]): void;
  /** Forgets every listener. */
  clear(): void;
}

export function createPlayerEmitter(): PlayerEmitter {
  const listeners: { [Name in keyof PlayerEvents]: Set<(...args: PlayerEvents[Name]) => void> } = {
    ended: new Set(),
    error: new Set(),
    stalled: new Set(),
    firstFrame: new Set(),
  };

  return {
    on(name, listener) {
      listeners[name].add(listener);
      return () => void listeners[name].delete(listener);
    },
    emit(name, ...args) {
      for (const listener of listeners[name]) attempt(() => listener(...args), undefined);
    },
    clear() {
      for (const ofOneEvent of Object.values(listeners)) ofOneEvent.clear();
    },
  };
}
