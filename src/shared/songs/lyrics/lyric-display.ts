import { choiceOf } from '../../values/choice';
import {
  CAPO_FRET_MAX,
  CHORD_MODES,
  type LyricDisplay,
  type LyricDisplayChoice,
  MUSICIANS_VIEWS,
  PAGE_SIZES,
} from './lyric-choices';

/**
 * A song's words are shown as this computer's settings say, under the slide's own choice, under the operator's for this
 * play. A choice holds only what differs from the display underneath, so a later change there still reaches it.
 */
export const DEFAULT_LYRIC_DISPLAY: LyricDisplay = { linesPerPage: 4, chords: 'off', musiciansView: 'pages' };

export const readLinesPerPage = choiceOf(PAGE_SIZES, DEFAULT_LYRIC_DISPLAY.linesPerPage);
export const readChordMode = choiceOf(CHORD_MODES, DEFAULT_LYRIC_DISPLAY.chords);
export const readMusiciansView = choiceOf(MUSICIANS_VIEWS, DEFAULT_LYRIC_DISPLAY.musiciansView);

const CAPO_FRET_MIN = 0;

/** A capo as an operator sets it: anything but a whole fret is none. A stored one is read by the song slot. */
export function readCapoFret(value: unknown): number {
  const isFret = typeof value === 'number' && Number.isInteger(value);
  return isFret && value >= CAPO_FRET_MIN && value <= CAPO_FRET_MAX ? value : CAPO_FRET_MIN;
}

/** The display that a choice over another one shows. */
export function lyricDisplayOf(choice: LyricDisplayChoice, underneath: LyricDisplay): LyricDisplay {
  return {
    linesPerPage: choice.linesPerPage ?? underneath.linesPerPage,
    chords: choice.chords ?? underneath.chords,
    musiciansView: choice.musiciansView ?? underneath.musiciansView,
  };
}

/** The choice that shows a picked display over another one. */
export function lyricDisplayChoosing(picked: LyricDisplay, underneath: LyricDisplay): LyricDisplayChoice {
  return {
    linesPerPage: picked.linesPerPage === underneath.linesPerPage ? null : picked.linesPerPage,
    chords: picked.chords === underneath.chords ? null : picked.chords,
    musiciansView: picked.musiciansView === underneath.musiciansView ? null : picked.musiciansView,
  };
}
