/** Asks the service of an item that is opened, at most once an hour. */
export interface PanelCheck {
  /** Null for an item that the service says nothing of; rejects when it can't be asked. */
  read(itemId: string): Promise<unknown>;
  /** For another customer. */
  forgetAll(): void;
}

const HELD_FOR_MS = 60 * 60_000;

export function createPanelCheck({
  check,
  nowMs,
}: {
  readonly check: (itemId: string) => Promise<unknown>;
  readonly nowMs: () => number;
}): PanelCheck {
  let held = new Map<string, { readonly atMs: number; readonly answer: unknown }>();
  return {
    async read(itemId) {
      const known = held.get(itemId);
      if (known && nowMs() - known.atMs < HELD_FOR_MS) return known.answer;
      const asked = held;
      const answer = (await check(itemId)) ?? null;
      if (answer !== null) asked.set(itemId, { atMs: nowMs(), answer });
      return answer;
    },
    forgetAll() {
      held = new Map();
    },
  };
}
