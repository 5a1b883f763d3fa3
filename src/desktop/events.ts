import type { Subscribable, Unsubscribe } from './types';

export interface Events<Table extends Record<string, readonly unknown[]>> extends Subscribable<Table> {
  /** Calls the listeners in the order they were added; one that throws is reported and the others still run. */
  emit<Name extends keyof Table>(name: Name, ...args: Table[Name]): void;
}

export function createEvents<Table extends Record<string, readonly unknown[]>>(
  report: (error: unknown) => void,
): Events<Table> {
  const listeners: { [Name in keyof Table]?: Set<{ call(...args: Table[Name]): void }> } = {};

  return {
    on(name, listener): Unsubscribe {
      const entry = { call: listener };
      const ofName = listeners[name] ?? new Set();
      listeners[name] = ofName;
      ofName.add(entry);
      return () => void ofName.delete(entry);
    },
    emit(name, ...args) {
      for (const entry of [...(listeners[name] ?? [])]) {
        try {
          entry.call(...args);
        } catch (error) {
          report(error);
        }
      }
    },
  };
}
