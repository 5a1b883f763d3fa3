const ROUNDS = 200;

/** Runs both in turns, so that a busy machine slows both alike, and prints their times and "NAME ratio R". */
export function compare(name: string, run: () => void, bare: () => void): void {
  const rounds = Array.from({ length: ROUNDS }, () => ({ run: timed(run), bare: timed(bare) }));
  const median = (side: 'run' | 'bare') =>
    rounds.map((round) => round[side]).sort((a, b) => a - b)[ROUNDS / 2] ?? Number.NaN;
  console.log(`${name} ${median('run').toFixed(2)} ms, bare ${median('bare').toFixed(2)} ms`);
  console.log(`${name} ratio ${(median('run') / median('bare')).toFixed(2)}`);
}

function timed(run: () => void): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}
