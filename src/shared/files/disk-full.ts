import { codeOf, reasonOf } from '../log';

/** By the code of a failure, which may be SQLite's: there is no room left for what has to be written. */
export const isDiskFullCode = (code: string): boolean => /^(SQLITE_FULL|ENOSPC|EDQUOT)/.test(code);

/** Also for a failure that arrives as words alone: the system's, or SQLite's. */
export const isDiskFull = (failure: unknown): boolean =>
  isDiskFullCode(codeOf(failure)) || /ENOSPC|no space left on device|disk is full/i.test(reasonOf(failure));
