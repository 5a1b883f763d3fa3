import { sanitiseTextOverlay, type TextOverlay } from '../slides/look/text-overlay';
import type { PreparedSlide } from './prepared-slide';

export type TextAppearance = Pick<
  PreparedSlide,
  'textContent' | 'textFontFamily' | 'textFontColor' | 'textFontSize' | 'textAlignment' | 'textVerticalAlignment'
>;

/** The words over a slide that is ready to play; null for one without any. */
export const slideWords = (slide: TextAppearance): TextOverlay | null =>
  slide.textContent
    ? sanitiseTextOverlay({
        text_content: slide.textContent,
        text_font_size: slide.textFontSize,
        text_font_color: slide.textFontColor,
        text_font_family: slide.textFontFamily,
        text_alignment: slide.textAlignment,
        text_vertical_alignment: slide.textVerticalAlignment,
      })
    : null;
