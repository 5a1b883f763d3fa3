import type { HeldMedia } from './media';

/** An application that doesn't download yet replaces no file, and holds no song. */
export const noHeldMedia: HeldMedia = { keptCopy: () => null, songMember: () => null };

/** The session of an application that doesn't play yet. */
export const noSession = () => null;
