/** The time between the reports of a sounding element: a long one is a page that stood still. */
export interface TickGaps {
  tick(): void;
  /** The element rests: the time until it sounds again is no gap. */
  rest(): void;
  sinceTickMs(): number | null;
  /** The longest gap since the last call. */
  takeWorstMs(): number;
}

export function createTickGaps(now: () => number = () => performance.now()): TickGaps {
  let tickAt: number | null = null;
  let worstMs = 0;
  const sinceTickMs = () => (tickAt === null ? null : Math.round(now() - tickAt));
  return {
    tick() {
      worstMs = Math.max(worstMs, sinceTickMs() ?? 0);
      tickAt = now();
    },
    rest() {
      tickAt = null;
    },
    sinceTickMs,
    takeWorstMs() {
      const worst = worstMs;
      worstMs = 0;
      return worst;
    },
  };
}
