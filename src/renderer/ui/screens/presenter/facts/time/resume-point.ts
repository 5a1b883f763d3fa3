import type { ResumePoint, SingleItem } from '../../../../../../shared/ipc/playback';

/** When the place in a long item is worth keeping. */

const MIN_DURATION_SEC = 600;
/** Before it, going on is the same as starting. */
const MIN_POSITION_SEC = 5;
/** So close to its end an earlier place stays as it was. */
const END_GUARD_SEC = 30;
/** Longer than the time between two reports of the media, and far shorter than the guard. */
const END_EPSILON_SEC = 1;

/** What a place is stored under. */
export type ResumeKey = readonly [productId: string, variantId: string | null, fileId: string];

export function resumeKeyOf({ productId, variantId, fileId }: SingleItem): ResumeKey | null {
  return productId && fileId ? [productId, variantId ?? null, fileId] : null;
}

export interface MediaPlace {
  readonly positionSec: number;
  readonly durationSec: number;
}

const isLong = (durationSec: number) => Number.isFinite(durationSec) && durationSec >= MIN_DURATION_SEC;

export const shouldSaveResume = ({ positionSec, durationSec }: MediaPlace): boolean =>
  isLong(durationSec) && positionSec >= MIN_POSITION_SEC && positionSec < durationSec - END_GUARD_SEC;

export const resumeMediaEnded = ({ positionSec, durationSec }: MediaPlace): boolean =>
  Number.isFinite(durationSec) && durationSec > 0 && positionSec >= durationSec - END_EPSILON_SEC;

export const shouldOfferResume = (saved: Pick<ResumePoint, 'position' | 'duration'> | null): boolean =>
  saved !== null && isLong(saved.duration) && Number.isFinite(saved.position) && saved.position >= MIN_POSITION_SEC;
