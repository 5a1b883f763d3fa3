import { isEngineUnloadable, isInUse } from '../on-disk/failures';

/** Whether the launch may use the profile's database. */
export type MigrationOutcome =
  /** `afterAbort`: this launch's import succeeded where an earlier one had failed. */
  { readonly ok: true; readonly afterAbort: boolean } | Refusal;

export interface Refusal {
  readonly ok: false;
  /** For the log: the operator is never shown it. */
  readonly reason: string;
  /** What keeps the database from opening, where that says nothing of the data. */
  readonly cause?: 'engine-unloadable' | 'in-use';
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
  return {
    ok: false,
    reason,
    ...(isEngineUnloadable() ? { cause: 'engine-unloadable' } : isInUse(code) && { cause: 'in-use' }),
    aborted,
    strikes,
    retry: strikes >= ABORT_LIMIT ? 'stopped' : 'will-retry',
    abortLimit: ABORT_LIMIT,
  };
}
