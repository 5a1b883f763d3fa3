import type { ImageFit } from './appearance';

/** What lies behind a slide, a slideshow or a pad, as the panels edit it. */
export interface BackgroundValue {
  readonly kind: 'none' | 'colour' | 'image' | 'video';
  /** `#RRGGBB`; "none" keeps the one it had, for the way back. */
  readonly colour: string | null;
  readonly fileId: string | null;
  /** Of a picture. */
  readonly fit: ImageFit | null;
}

export const BACKGROUND_NONE: BackgroundValue = { kind: 'none', colour: null, fileId: null, fit: null };

export const DEFAULT_FILL_COLOUR = '#000000';

/** `#RRGGBB` in capitals; null for anything else, a colour's name and a short form too. */
export const normaliseHex = (value: unknown): string | null =>
  typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value) ? value.toUpperCase() : null;

export const colourBackground = (colour: string | null): BackgroundValue => ({
  ...BACKGROUND_NONE,
  kind: 'colour',
  colour,
});

export const toNone = ({ colour }: BackgroundValue): BackgroundValue => ({ ...BACKGROUND_NONE, colour });

/** A chosen picture or film; a picture is fitted as the one before it. */
export const fileBackground = (
  kind: 'image' | 'video',
  fileId: string,
  before: BackgroundValue = BACKGROUND_NONE,
): BackgroundValue => ({
  ...BACKGROUND_NONE,
  kind,
  fileId,
  fit: kind === 'image' ? (before.fit ?? 'cover') : null,
});

const BLACK = colourBackground(DEFAULT_FILL_COLOUR);

/** A slide of a slideshow that has neither words nor a fill would show nothing at all, and is drawn black. */
export const shownFill = (fill: BackgroundValue, inSlideshow: boolean, hasText: boolean): BackgroundValue =>
  fill.kind === 'none' && inSlideshow && !hasText ? BLACK : fill;

/** What is to be stored with it once its words have gone; null when it may stay as it is. */
export const fillWithoutWords = (fill: BackgroundValue, inSlideshow: boolean): BackgroundValue | null =>
  fill.kind === 'none' && inSlideshow ? BLACK : null;
