/** Work on files, a few at a time, in the order in which it was asked for. */
export interface WorkQueue<Job> {
  /** One that waits already, or is under way, isn't taken twice. */
  add(key: string, job: Job): void;
  /** Drops what waits under a key; what is under way ends by itself. */
  drop(key: string): void;
  has(key: string): boolean;
}

export function createWorkQueue<Job>(most: number, run: (job: Job) => Promise<void>): WorkQueue<Job> {
  const waiting = new Map<string, Job>();
  const running = new Set<string>();

  function pump(): void {
    for (const [key, job] of waiting) {
      if (running.size >= most) return;
      // The same file again: the run before it has to end first.
      if (running.has(key)) continue;
      waiting.delete(key);
      running.add(key);
      void run(job).finally(() => {
        running.delete(key);
        pump();
      });
    }
  }

  return {
    add(key, job) {
      if (waiting.has(key)) return;
      waiting.set(key, job);
      pump();
    },
    drop: (key) => void waiting.delete(key),
    has: (key) => waiting.has(key) || running.has(key),
  };
}
