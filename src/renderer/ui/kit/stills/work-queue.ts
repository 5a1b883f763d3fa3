/** Work on files, a few at a time, in the order in which it was asked for. */
export interface WorkQueue<Job> {
  /** Settles once the work has ended. One that waits already isn't taken twice. */
  add(key: string, job: Job): Promise<void>;
  /** Drops what waits under a key; what is under way ends by itself. */
  drop(key: string): void;
}

/** The work itself never fails. */
export function createWorkQueue<Job>(most: number, run: (job: Job) => Promise<void>): WorkQueue<Job> {
  const waiting = new Map<string, { readonly job: Job; readonly ends: (() => void)[] }>();
  const running = new Set<string>();

  function pump(): void {
    for (const [key, { job, ends }] of waiting) {
      if (running.size >= most) return;
      // The same file again: the run before it has to end first.
      if (running.has(key)) continue;
      waiting.delete(key);
      running.add(key);
      void run(job).finally(() => {
        running.delete(key);
        for (const end of ends) end();
        pump();
      });
    }
  }

  return {
    add: (key, job) =>
      new Promise((end) => {
        const same = waiting.get(key);
        if (same) same.ends.push(end);
        else waiting.set(key, { job, ends: [end] });
        pump();
      }),
    drop(key) {
      for (const end of waiting.get(key)?.ends ?? []) end();
      waiting.delete(key);
    },
  };
}
