import { attempt } from '../../shared/values/attempt';
import type { PlayerEvents } from './protocol';

/** Tells listeners of the events that are named in `Events`, each with its arguments. */
export interface Emitter<Events extends Record<keyof Events, unknown[]>> {
  /** Answers an operation that takes the listener off again. */
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): () => void;
  /** Calls the listeners in the order they were added; one that fails never holds up the others, or playback. */
  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void;
  /** Forgets every listener. */
  clear(): void;
}

export type PlayerEmitter = Emitter<PlayerEvents>;

export function createEmitter<Events extends Record<keyof Events, unknown[]>>(): Emitter<Events> {
  const listeners: { [Name in keyof Events]?: Set<(...args: Events[Name]) => void> } = {};

  return {
    on(name, listener) {
      const ofName = listeners[name] ?? new Set();
      listeners[name] = ofName.add(listener);
      return () => void ofName.delete(listener);
    },
    emit(name, ...args) {
      for (const listener of listeners[name] ?? []) attempt(() => listener(...args), undefined);
    },
    clear() {
      for (const name in listeners) listeners[name]?.clear();
    },
  };
}

export function createPlayerEmitter(): PlayerEmitter {
  return createEmitter();
}
