/** How a song's words and chords may be shown: the values that a setting and a song slide both accept. */

export const PAGE_SIZES = [4, 2] as const;
export type PageSize = (typeof PAGE_SIZES)[number];

export const CHORD_MODES = ['off', 'inline', 'corner'] as const;
export type ChordMode = (typeof CHORD_MODES)[number];

export const MUSICIANS_VIEWS = ['pages', 'scrolling', 'pageTurn'] as const;
export type MusiciansView = (typeof MUSICIANS_VIEWS)[number];

/** The highest fret a capo is set on; 0 is no capo. */
export const CAPO_FRET_MAX = 7;

/** How a song is shown. */
export interface LyricDisplay {
  readonly linesPerPage: PageSize;
  readonly chords: ChordMode;
  readonly musiciansView: MusiciansView;
}

/** A choice over another display, such as a slide's over this computer's settings; null leaves it to that one. */
export interface LyricDisplayChoice {
  readonly linesPerPage: PageSize | null;
  readonly chords: ChordMode | null;
  readonly musiciansView: MusiciansView | null;
}
