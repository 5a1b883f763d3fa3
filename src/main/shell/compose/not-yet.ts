import type { GateVerdict } from '../boot/bootstrap';
import type { HeldMedia } from './media';

/** A profile without a database has nothing to migrate. */
export const gateWithNothingToRefuse = (): GateVerdict => ({ ok: true });

/** An application that doesn't download yet holds no media. */
export const noHeldMedia: HeldMedia = { fileRow: () => null, keptCopy: () => null, songMember: () => null };
