import { choiceOf } from '../../values/choice';
import { isObject } from '../../values/json';
import { resolveTextFontFamily, resolveTextFontSize, type TextFontFamily, textFontSizeInBox } from './appearance';

/** Words over a slide, named as its columns are; every member can be drawn as it stands. */
export interface TextOverlay {
  readonly text_content: string;
  /** Pixels of a frame 1920 wide. */
  readonly text_font_size: number;
  readonly text_font_color: string;
  readonly text_font_family: TextFontFamily;
  readonly text_alignment: 'left' | 'center' | 'right';
  readonly text_vertical_alignment: 'top' | 'middle' | 'bottom';
}

const readAlignment = choiceOf(['left', 'center', 'right'], 'center');
const readVerticalAlignment = choiceOf(['top', 'middle', 'bottom'], 'middle');

/** Reads anything that may hold an overlay; what can't be drawn becomes the default. */
export function sanitiseTextOverlay(stored: unknown): TextOverlay {
  const text: { readonly [Column in keyof TextOverlay]?: unknown } = isObject(stored) ? stored : {};
  const { text_content: words, text_font_color: colour } = text;
  return {
    text_content: typeof words === 'string' ? words : '',
    text_font_size: resolveTextFontSize(text.text_font_size),
    text_font_color: typeof colour === 'string' && /^#[0-9a-f]{6}$/i.test(colour) ? colour : '#FFFFFF',
    text_font_family: resolveTextFontFamily(text.text_font_family),
    text_alignment: readAlignment(text.text_alignment),
    text_vertical_alignment: readVerticalAlignment(text.text_vertical_alignment),
  };
}

/** The overlay of a slide, a slideshow or a pad; null where there are no words. */
export function textOverlayOf(stored: unknown): TextOverlay | null {
  const overlay = sanitiseTextOverlay(stored);
  return overlay.text_content.trim() === '' ? null : overlay;
}

/** The same as it is stored: how words are set goes with them. */
export function trimmedOverlay(typed: TextOverlay): TextOverlay | null {
  const overlay = textOverlayOf(typed);
  return overlay && { ...overlay, text_content: overlay.text_content.trim() };
}

/** As tall as its words: an element that filled its box would have no top, middle and bottom to stand at. */
const PLACES = {
  top: { top: '0' },
  middle: { top: '50%', transform: 'translateY(-50%)' },
  bottom: { bottom: '0' },
};

/** Of a picture, in pixels. */
export interface PictureSize {
  readonly width: number;
  readonly height: number;
}

/** What the words of a slide are drawn in: it lies over its picture, and its size is that of the slide. */
export const textStageStyle = {
  position: 'absolute',
  inset: '0',
  pointerEvents: 'none',
  containerType: 'size',
} as const;

/**
 * The box on it that the words keep to. It has the picture's own shape, however that is fitted: never are words in the bars
 * beside it. Without a picture, or with a drawing that has no size of its own, it is the whole slide.
 */
export function textBoxStyle(picture: PictureSize | null) {
  const shape = picture?.width && picture.height ? picture.width / picture.height : null;
  return {
    position: 'absolute',
    inset: '0',
    margin: 'auto',
    width: shape ? `min(100cqw, ${shape} * 100cqh)` : '100%',
    height: shape ? `min(100cqh, ${1 / shape} * 100cqw)` : '100%',
    overflow: 'hidden',
    containerType: 'inline-size',
  } as const;
}

/**
 * The style of the words in a positioned box that contains its inline size: they take the same share of its width
 * whatever that is, on a card as on the room's screen.
 */
export const textOverlayStyle = (overlay: TextOverlay) =>
  ({
    position: 'absolute',
    left: '0',
    ...PLACES[overlay.text_vertical_alignment],
    boxSizing: 'border-box',
    width: '100%',
    padding: '5%',
    overflow: 'hidden',
    color: overlay.text_font_color,
    fontFamily: `"${overlay.text_font_family}", sans-serif`,
    fontSize: textFontSizeInBox(overlay.text_font_size),
    // Small letters would be drawn wider, and the lines break elsewhere than in the room.
    fontVariationSettings: '"opsz" 32',
    textRendering: 'geometricPrecision',
    lineHeight: '1.3',
    textAlign: overlay.text_alignment,
    textShadow: '0 2px 4px rgb(0 0 0 / 70%)',
    whiteSpace: 'pre-wrap',
    overflowWrap: 'break-word',
    pointerEvents: 'none',
  }) as const;
