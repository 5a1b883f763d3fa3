import type { Timers } from '../../session/ports/session-ports';

/** A level that is heard as it is dragged, and stored once the drag has settled. */
export interface SettlingLevel {
  /** `undo` takes back what the drag has changed beside the sound, should it not be stored. */
  drag(rowId: string, level: number, undo: () => void): void;
  /** Stores now what hasn't settled. */
  store(): void;
  /** Leaves what hasn't settled unstored; the answer stores it after all. */
  take(): () => void;
}

export interface LevelStore {
  /** May throw. */
  store(rowId: string, level: number): void;
  failed(rowId: string, level: number, failure: unknown): void;
}

const SETTLED_AFTER_MS = 600;

export function createSettlingLevel(timers: Pick<Timers, 'after'>, { store, failed }: LevelStore): SettlingLevel {
  let settling: { readonly rowId: string; readonly level: number; readonly undo: () => void } | null = null;
  let stopTimer = (): void => undefined;

  function take(): () => void {
    const taken = settling;
    settling = null;
    stopTimer();
    return () => {
      if (!taken) return;
      const { rowId, level, undo } = taken;
      try {
        store(rowId, level);
      } catch (failure) {
        undo();
        failed(rowId, level, failure);
      }
    };
  }

  return {
    drag(rowId, level, undo) {
      if (settling && settling.rowId !== rowId) take()();
      stopTimer();
      // The way back is to before the first drag of the run.
      settling = { rowId, level, undo: settling?.undo ?? undo };
      stopTimer = timers.after(SETTLED_AFTER_MS, () => take()());
    },
    store: () => take()(),
    take,
  };
}
