import { isDiskFullCode } from '../../../shared/files/disk-full';
import type { RefusalCause } from '../../../shared/log/application/shell';
import { isEngineUnloadable, isInUse } from '../on-disk/failures';

/** Whether the launch may use the profile's database. */
export type MigrationOutcome =
  /** `afterAbort`: this launch's import succeeded where an earlier one had failed. */
  { readonly ok: true; readonly afterAbort: boolean } | Refusal;

export interface Refusal {
  readonly ok: false;
  /** For the log: the operator is never shown it. */
  readonly reason: string;
  readonly cause?: RefusalCause;
  /** The data itself failed this launch's import, which took a strike. */
  readonly aborted: boolean;
  readonly strikes: number;
  readonly retry: 'stopped' | 'will-retry';
  readonly abortLimit: number;
}

/** Failed imports after which a version leaves it at that. */
export const ABORT_LIMIT = 3;

/** `code` is that of the failure behind it. */
export function refuse(reason: string, strikes: number, { aborted = false, code = '' } = {}): Refusal {
  const cause = causeOf(code);
  return {
    ok: false,
    reason,
    ...(cause && { cause }),
    aborted,
    strikes,
    retry: strikes >= ABORT_LIMIT ? 'stopped' : 'will-retry',
    abortLimit: ABORT_LIMIT,
  };
}

function causeOf(code: string): RefusalCause | null {
  if (isEngineUnloadable()) return 'engine-unloadable';
  if (isInUse(code)) return 'in-use';
  return isDiskFullCode(code) ? 'disk-full' : null;
}
