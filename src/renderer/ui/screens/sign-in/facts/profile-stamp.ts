import { isObject } from '../../../../../shared/values/json';

const PROFILE_REFRESH_INTERVAL_MS = 86_400_000;

/** When the account's profile was last read, and whose it was: another account's says nothing. */
export interface ProfileStamp {
  readonly id: string;
  readonly at: number;
}

export function readProfileFetchStamp(value: unknown): ProfileStamp | null {
  if (!isObject(value)) return null;
  const { id, at } = value;
  return typeof id === 'string' && id && typeof at === 'number' && Number.isFinite(at) ? { id, at } : null;
}

/** A stamp from the future is no reason to wait: the computer's clock was put back. */
export const profileRefreshIsDue = (stamp: ProfileStamp | null, customerId: string, now: number): boolean =>
  stamp?.id !== customerId || stamp.at > now || now - stamp.at >= PROFILE_REFRESH_INTERVAL_MS;
