/** Does nothing while an earlier run still goes on: a double press is one. */
export function oneAtATime<Args extends readonly unknown[]>(
  work: (...args: Args) => Promise<void>,
): (...args: Args) => Promise<void> {
  let isRunning = false;
  return async (...args) => {
    if (isRunning) return;
    isRunning = true;
    await work(...args).finally(() => {
      isRunning = false;
    });
  };
}
