/** Makes each attempt after a failure wait longer than the one before. */
export interface RefreshLadder {
  readonly failures: number;
  /** When the next attempt may be made, in milliseconds since 1970; 0 when it may at once. */
  readonly blockedUntil: number;
  fail(): void;
  reset(): void;
}

const FIRST_WAIT_MS = 60_000;
const LONGEST_WAIT_MS = 900_000;

const backoffFor = (failures: number): number =>
  Math.min(FIRST_WAIT_MS * 2 ** Math.min(failures - 1, 10), LONGEST_WAIT_MS);

export function createRefreshLadder(now: () => number): RefreshLadder {
  let failures = 0;
  let blockedUntil = 0;
  return {
    get failures() {
      return failures;
    },
    get blockedUntil() {
      return blockedUntil;
    },
    fail() {
      failures += 1;
      blockedUntil = now() + backoffFor(failures);
    },
    reset() {
      failures = 0;
      blockedUntil = 0;
    },
  };
}
