/**
 * Runs `work`, and makes one more run of all that is asked for meanwhile: fifty pushes in a burst read twice, and the last
 * read began after the last push.
 */
export function collectRuns(work: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | null = null;
  let next: Promise<void> | null = null;

  function run(): Promise<void> {
    next = null;
    running = work().finally(() => {
      running = null;
    });
    return running;
  }

  return () => {
    if (!next && !running) return run();
    next ??= (running ?? Promise.resolve()).then(run, run);
    return next;
  };
}
