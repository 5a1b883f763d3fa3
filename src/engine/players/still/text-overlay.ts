import { slideWords, type TextAppearance } from '../../../shared/playback/slide-words';
import { textOverlayStyle } from '../../../shared/slides/look/text-overlay';

/**
 * The words over a slide, null for a slide without any. They belong in a positioned box that contains its inline size,
 * and take the same share of its width whatever that is.
 */
export function createTextOverlayElement(appearance: TextAppearance): HTMLElement | null {
  const words = slideWords(appearance);
  if (!words) return null;
  const overlay = document.createElement('div');
  overlay.className = 'playback-text-overlay';
  overlay.textContent = words.text_content;
  Object.assign(overlay.style, textOverlayStyle(words), { zIndex: '10' });
  return overlay;
}
