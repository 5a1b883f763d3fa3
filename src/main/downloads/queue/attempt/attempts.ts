import type { TransferProgress } from '../../ports';

/**
 * One try to fetch a file. Whatever stops it, at whichever step, stops this try alone: what it still has under way ends
 * without a word, and a new try of the same file begins only once this one has left the disk.
 */
export interface Attempt {
  readonly fileId: string;
  /** The seller's replacement has taken the file's place. */
  moveTo(fileId: string): void;
  readonly signal: AbortSignal;
  stop(): void;
  /** Answers what the work answers, or rejects at once when the attempt is stopped. */
  unlessStopped<Answer>(work: Promise<Answer>): Promise<Answer>;
  readonly progress: TransferProgress | null;
  report(progress: TransferProgress): void;
  /** A song's pack is here and is being unpacked, which takes no lane and isn't broken off halfway. */
  readonly isUnpacking: boolean;
  unpack(): void;
}

export interface Attempts {
  begin(fileId: string): Attempt;
  /** Nothing of the attempt touches the disk any more. */
  leave(attempt: Attempt): void;
  /** The running attempt of a file. */
  of(fileId: string): Attempt | null;
  /** Those that take a lane. */
  transferring(): readonly Attempt[];
  /** The files of all that haven't left yet, the stopped ones among them. */
  fileIds(): readonly string[];
}

export function createAttempts(): Attempts {
  const present = new Set<Attempt>();
  const running = () => [...present].filter(({ signal }) => !signal.aborted);
  return {
    begin(fileId) {
      const attempt = createAttempt(fileId);
      present.add(attempt);
      return attempt;
    },
    leave: (attempt) => void present.delete(attempt),
    of: (fileId) => running().find((attempt) => attempt.fileId === fileId) ?? null,
    transferring: () => running().filter(({ isUnpacking }) => !isUnpacking),
    fileIds: () => [...present].map(({ fileId }) => fileId),
  };
}

function createAttempt(fileId: string): Attempt {
  const controller = new AbortController();
  const { signal } = controller;
  const stopped = new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
  // Nobody may be waiting when it is stopped.
  stopped.catch(() => undefined);
  let progress: TransferProgress | null = null;
  let isUnpacking = false;
  return {
    get fileId() {
      return fileId;
    },
    moveTo(other) {
      fileId = other;
    },
    signal,
    stop: () => controller.abort(),
    unlessStopped: (work) => Promise.race([work, stopped]),
    get progress() {
      return progress;
    },
    report(reported) {
      progress = reported;
    },
    get isUnpacking() {
      return isUnpacking;
    },
    unpack() {
      isUnpacking = true;
    },
  };
}
