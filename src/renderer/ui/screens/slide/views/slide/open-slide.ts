import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import type { CardPreview } from '../../../../window/previews/card-preview';
import type { SlideForm } from '../../facts/form/slide-form';
import type { FileState } from '../../facts/sections';
import { useSlideStore } from '../../state/slide-store';

/** The slide whose panel is open, and what stands in its fields. */
export interface OpenSlide {
  readonly row: SlideRow;
  /** Whether it can play: its file may be on its way, or away. */
  readonly file: FileState;
  readonly form: SlideForm;
  readonly change: (change: Partial<SlideForm>) => void;
  readonly previews: CardPreview;
}

export const OpenSlideContext = createContext<OpenSlide | null>(null);

export function useOpenSlide(): OpenSlide {
  const slide = useContext(OpenSlideContext);
  if (!slide) throw new Error('useOpenSlide needs a SlidePanel above it');
  return slide;
}

export function useSlideForm(row: SlideRow): SlideForm {
  const { forms } = useSlideStore();
  return forms.shown(
    row,
    useStore(forms.typed, (typed) => typed[row.id]),
  );
}
