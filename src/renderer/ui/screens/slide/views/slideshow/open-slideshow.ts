import { createContext, useContext } from 'react';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import type { SlideshowSettings } from '../../../../../../shared/slides/slideshow/healed-settings';
import type { SlideshowForm } from '../../facts/slideshow/slideshow-form';

/** The slideshow whose panel is open, and what stands in its fields. */
export interface OpenSlideshow {
  readonly row: SlideRow;
  readonly children: readonly SlideRow[];
  /** As stored. */
  readonly settings: SlideshowSettings;
  /** It reads as one slide: a picture or colour with music, or music alone. */
  readonly isEntry: boolean;
  readonly form: SlideshowForm;
  readonly change: (change: Partial<SlideshowForm>) => void;
}

export const OpenSlideshowContext = createContext<OpenSlideshow | null>(null);

export function useOpenSlideshow(): OpenSlideshow {
  const slideshow = useContext(OpenSlideshowContext);
  if (!slideshow) throw new Error('useOpenSlideshow needs a SlideshowPanel above it');
  return slideshow;
}
