import { ArrangementError } from '../../../shared/songs/arrangement/saved-arrangement';
import { type ArrangementContent, read, write } from '../../../shared/songs/slide/song-slot';
import { parseJson } from '../../../shared/values/json';
import type { ArrangementRow } from '../schema';

/** The cells that hold what an arrangement plays: the fields of a song slide's slot, so that the two can't differ. */
export type ContentCells = Pick<
  ArrangementRow,
  | 'arrangement'
  | 'backgroundType'
  | 'backgroundId'
  | 'keyOffset'
  | 'tempoPercent'
  | 'capoFret'
  | 'linesPerPage'
  | 'chordMode'
  | 'musiciansView'
>;

export type ContentReading =
  | { readonly content: ArrangementContent }
  | { readonly content: null; readonly reason: 'not-json' | 'unreadable-arrangement' };

// A slot names its song, which is no part of the content.
const ANY_SONG = '-';

export function readContent(row: ContentCells): ContentReading {
  const stored = parseJson(row.arrangement);
  if (stored === undefined) return { content: null, reason: 'not-json' };
  const slot = read({ ...row, songId: ANY_SONG, arrangement: stored });
  if (!slot) return { content: null, reason: 'unreadable-arrangement' };
  const { arrangement, background, keyOffset, tempoPercent, capoFret, lyrics } = slot;
  return { content: { arrangement, background, keyOffset, tempoPercent, capoFret, lyrics } };
}

/** Refuses content that wouldn't read back. */
export function contentCells(content: ArrangementContent): ContentCells {
  const slot = write({ ...content, songId: ANY_SONG });
  if (!read(slot)) throw new ArrangementError('unreadable');
  const { backgroundType, backgroundId, keyOffset, tempoPercent, capoFret, linesPerPage, chordMode, musiciansView } =
    slot;
  return {
    arrangement: JSON.stringify(slot.arrangement),
    backgroundType,
    backgroundId,
    keyOffset,
    tempoPercent,
    capoFret,
    linesPerPage,
    chordMode,
    musiciansView,
  };
}
