import type { HeldMedia } from './media';

/** An application that doesn't download yet holds no media. */
export const noHeldMedia: HeldMedia = { fileRow: () => null, keptCopy: () => null, songMember: () => null };
