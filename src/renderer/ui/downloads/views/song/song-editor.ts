import { type ComponentType, createContext, useContext } from 'react';

/** What the Song Editor is opened on from here. */
export interface ArrangementEditing {
  readonly target:
    | { readonly kind: 'edit'; readonly arrangementId: string }
    | { readonly kind: 'create'; readonly songId: string };
  /** The section that it opens at; its first where there is none. */
  readonly opensAt?: 'display' | undefined;
  readonly onClose: () => void;
}

export const SongEditorContext = createContext<ComponentType<ArrangementEditing> | null>(null);

export const useSongEditor = () => useContext(SongEditorContext);
