import { setTimeout as pause } from 'node:timers/promises';
import type { Log } from '../../../shared/log';
import { isInUse } from '../on-disk/failures';
import { probeTarget } from '../on-disk/probe-target';

const LONGEST_MS = 5000;
const STEP_MS = 50;

/**
 * Ends once no other program holds the database, such as a backup, or when one has held it for long. SQLite would wait too,
 * but all of this process with it, and an empty window would stand on the screen.
 */
export async function untilFree({
  targetPath,
  log,
}: {
  readonly targetPath: string;
  readonly log: Log;
}): Promise<void> {
  const isHeld = () => {
    const probe = probeTarget(targetPath, log);
    return probe.state === 'unopenable' && isInUse(probe.code);
  };
  for (let waitedMs = 0; waitedMs < LONGEST_MS && isHeld(); waitedMs += STEP_MS) await pause(STEP_MS);
}
