import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import { sanitiseTextOverlay, textOverlayStyle } from '../../../shared/slides/look/text-overlay';

export type TextAppearance = Pick<
  PreparedSlide,
  'textContent' | 'textFontFamily' | 'textFontColor' | 'textFontSize' | 'textAlignment' | 'textVerticalAlignment'
>;

/**
 * The words over a slide, null for a slide without any. They belong in a positioned box that contains its inline size,
 * and take the same share of its width whatever that is.
 */
export function createTextOverlayElement(appearance: TextAppearance): HTMLElement | null {
  if (!appearance.textContent) return null;
  const overlay = document.createElement('div');
  overlay.className = 'playback-text-overlay';
  overlay.textContent = appearance.textContent;
  const look = sanitiseTextOverlay({
    text_font_size: appearance.textFontSize,
    text_font_color: appearance.textFontColor,
    text_font_family: appearance.textFontFamily,
    text_alignment: appearance.textAlignment,
    text_vertical_alignment: appearance.textVerticalAlignment,
  });
  Object.assign(overlay.style, textOverlayStyle(look), { zIndex: '10' });
  return overlay;
}
