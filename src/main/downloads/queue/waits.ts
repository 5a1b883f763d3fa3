/** Those who wait for a file to be here, for however long each is ready to. */
export interface Waits {
  /** Answers what becomes of the file first that `counts`, or null when the time is up. */
  next(fileId: string, withinMs: number, counts?: (outcome: Outcome) => boolean): Promise<Outcome | null>;
  tell(fileId: string, outcome: Outcome): void;
  /** Whoever waits for the one waits for the other. */
  move(fromFileId: string, toFileId: string): void;
}

/** What became of a file that somebody waits for. */
export type Settlement = 'completed' | 'could-not-fetch' | 'cancelled' | 'did-not-finish';

export interface Outcome {
  readonly settlement: Exclude<Settlement, 'did-not-finish'>;
  /** The file that it is about: the one waited for, or its replacement. */
  readonly fileId: string;
  /** Why it couldn't be fetched. */
  readonly reason?: string;
}

interface Waiter {
  fileId: string;
  readonly hear: (outcome: Outcome) => void;
}

export function createWaits(after: (ms: number, run: () => void) => () => void): Waits {
  const waiters = new Set<Waiter>();
  const ofFile = (fileId: string) => [...waiters].filter((waiter) => waiter.fileId === fileId);
  return {
    next: (fileId, withinMs, counts = () => true) =>
      new Promise((resolve) => {
        const end = (outcome: Outcome | null) => {
          callOff();
          waiters.delete(waiter);
          resolve(outcome);
        };
        const callOff = after(withinMs, () => end(null));
        const waiter: Waiter = { fileId, hear: (outcome) => void (counts(outcome) && end(outcome)) };
        waiters.add(waiter);
      }),
    tell(fileId, outcome) {
      for (const { hear } of ofFile(fileId)) hear(outcome);
    },
    move(fromFileId, toFileId) {
      for (const waiter of ofFile(fromFileId)) waiter.fileId = toFileId;
    },
  };
}
