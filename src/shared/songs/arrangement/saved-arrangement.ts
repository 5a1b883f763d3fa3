import type { ArrangementContent } from '../slide/song-slot';

/** A named way of playing a song, which song slides copy. Times are Unix seconds. */
export interface SavedArrangement {
  readonly id: string;
  /** The song's own id: a package downloaded anew keeps its arrangements. */
  readonly songId: string;
  /** The download that it was made with. */
  readonly fileId: string | null;
  readonly name: string;
  /** One more with each save of the content: a slide's copy names the one it took. */
  readonly revision: number;
  /** The arrangement that it was saved from. */
  readonly basedOn: string | null;
  readonly createdAt: number;
  readonly updatedAt: number;
  /** When it was last added to a playlist or played by itself. */
  readonly lastUsedAt: number | null;
  readonly content: ArrangementContent;
}

export type ArrangementRefusal =
  | 'empty-name'
  | 'not-found'
  /** The content couldn't be read back. */
  | 'unreadable'
  /** Its song would be left without one. */
  | 'last-arrangement';

/** Why a saved arrangement wasn't written. */
export class ArrangementError extends Error {
  override readonly name = 'ArrangementError';

  constructor(readonly code: ArrangementRefusal) {
    super(code);
  }
}
