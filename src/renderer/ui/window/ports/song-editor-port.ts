import type { ComponentType } from 'react';
import { createStore } from 'zustand/vanilla';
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
  readonly onClose?: () => void;
}

/** Null while the Song Editor is closed. The frame holds it, so that it outlives whatever has opened it, and its edit with it. */
export const songEditing = createStore<SongEditing | null>(() => null);

export const editSong = (editing: SongEditing): void => songEditing.setState(editing, true);

export interface SongEditorProps extends Required<Pick<SongEditing, 'onClose'>>, Omit<SongEditing, 'onClose'> {
  /** While that song is on air: what a Save can no longer change. */
  readonly onAir?: Pick<SongOnAir, 'lock' | 'inService'> | null;
}

/** The window names the editor with its screens; without it, songs aren't edited. */
export const songEditorPort = createSlot<ComponentType<SongEditorProps>>();
