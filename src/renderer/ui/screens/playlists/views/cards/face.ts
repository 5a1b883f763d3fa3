import type { ReactNode } from 'react';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';

/** What each kind of card draws of its slide. */
export interface FaceProps {
  readonly row: SlideRow;
  /** What the running service says of it, under its first row. */
  readonly live: ReactNode;
}
