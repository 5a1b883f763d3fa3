import type { ComponentType } from 'react';
import type { SongOnAir } from '../../../../shared/songs/on-air/slide-on-air';
import { createSlot } from '../tools/slot';

/** What can be edited: a song slide, a saved arrangement, or a new one of a song that is on this computer. */
export type EditedSong =
  | { readonly kind: 'slide'; readonly slideId: string }
  | { readonly kind: 'edit'; readonly arrangementId: string }
  | { readonly kind: 'create'; readonly songId: string };

export interface SongEditing {
  readonly song: EditedSong;
  /** How its words are shown, and nothing else. */
  readonly opensAt?: 'display' | undefined;
  /** While that song is on air: what a Save can no longer change. */
  readonly onAir?: Pick<SongOnAir, 'lock' | 'inService'> | null;
  readonly onClose: () => void;
}

/** The Song Editor, which opens over any screen. The window names it with its screens; without it, songs aren't edited. */
export const songEditorPort = createSlot<ComponentType<SongEditing>>();
