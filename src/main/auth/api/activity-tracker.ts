import { type Log, reasonOf } from '../../../shared/log';

/** Whether requests to the API are under way, as the title bar shows it. */
export interface ActivityTracker {
  begin(): void;
  end(): void;
  /** Tells a page that has just loaded. */
  resync(): void;
  isActive(): boolean;
}

export interface ActivityPorts {
  publish(state: { readonly active: boolean }): void;
  readonly log: Log;
  readonly maxDepth?: number;
}

export function createActivityTracker({ publish, log, maxDepth = 64 }: ActivityPorts): ActivityTracker {
  let depth = 0;
  let told: boolean | null = null;
  /** Begun beyond the most that is counted; each takes one end with it. */
  let refused = 0;
  let hasWarned = false;

  const isActive = () => depth > 0;
  function tell(): void {
    told = isActive();
    try {
      publish({ active: told });
    } catch (failure) {
      log.warn('shell.network-activity.push-failed', { message: reasonOf(failure) });
    }
  }
  function tellChange(): void {
    if (isActive() !== told) tell();
  }

  return {
    begin() {
      if (depth < maxDepth) {
        depth += 1;
        tellChange();
        return;
      }
      refused += 1;
      if (!hasWarned) log.warn('shell.network-activity.depth-ceiling', { depth, maxDepth });
      hasWarned = true;
    },
    end() {
      if (refused > 0) {
        refused -= 1;
        return;
      }
      depth = Math.max(0, depth - 1);
      if (depth === 0) hasWarned = false;
      tellChange();
    },
    resync: tell,
    isActive,
  };
}
