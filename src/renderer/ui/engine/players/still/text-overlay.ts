import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';
import { resolveTextFontFamily, textFontSizeInBox } from '../../../../../shared/slides/look/appearance';
import { choiceOf } from '../../../../../shared/values/choice';

export type TextAppearance = Pick<
  PreparedSlide,
  'textContent' | 'textFontFamily' | 'textFontColor' | 'textFontSize' | 'textAlignment' | 'textVerticalAlignment'
>;

const readAlignment = choiceOf(['left', 'center', 'right'], 'center');
const readVerticalAlignment = choiceOf(['top', 'middle', 'bottom'], 'middle');

/** As tall as its words: an element that filled its box would have no top, middle and bottom to stand at. */
const PLACES = {
  top: { top: '0' },
  middle: { top: '50%', transform: 'translateY(-50%)' },
  bottom: { bottom: '0' },
};

/**
 * The words over a slide, null for a slide without any. They belong in a positioned box that contains its inline size,
 * and take the same share of its width whatever that is.
 */
export function createTextOverlayElement(appearance: TextAppearance): HTMLElement | null {
  if (!appearance.textContent) return null;
  const overlay = document.createElement('div');
  overlay.className = 'playback-text-overlay';
  overlay.textContent = appearance.textContent;
  Object.assign(overlay.style, {
    position: 'absolute',
    left: '0',
    ...PLACES[readVerticalAlignment(appearance.textVerticalAlignment)],
    zIndex: '10',
    boxSizing: 'border-box',
    width: '100%',
    padding: '5%',
    overflow: 'hidden',
    color: /^#[0-9a-f]{6}$/i.test(appearance.textFontColor ?? '') ? appearance.textFontColor : '#FFFFFF',
    fontFamily: `"${resolveTextFontFamily(appearance.textFontFamily)}", sans-serif`,
    fontSize: textFontSizeInBox(appearance.textFontSize),
    lineHeight: '1.3',
    textAlign: readAlignment(appearance.textAlignment),
    textShadow: '0 2px 4px rgb(0 0 0 / 70%)',
    whiteSpace: 'pre-wrap',
    overflowWrap: 'break-word',
    pointerEvents: 'none',
  });
  return overlay;
}
