/*
 * Turns an untyped edit into typed arrangement content by passing it through the reader for stored
 * slots, so both obey the same rules. The edit's nested background and lyrics are first flattened
 * into the slot's member names, and the result is then narrowed to the key and tempo limits.
 */
import { KEY_OFFSET_MAX, KEY_OFFSET_MIN, TEMPO_PERCENT_MAX, TEMPO_PERCENT_MIN } from '../../timing/key-tempo';
import { recordOf } from '../../values/json';
import { type ArrangementContent, read } from './song-slot';

/** What the Song Editor holds, as a song slide would store it; throws for an edit that none could. */
export function arrangementContentOf(edit: unknown): ArrangementContent {
  const { arrangement, background, keyOffset, tempoPercent, capoFret, lyrics } = recordOf(edit);
  const { type, id } = recordOf(background);
  const { linesPerPage, chords, musiciansView } = recordOf(lyrics);
  // `read` refuses a slot without a song id, so a filler id goes in; it is left out of the result.
  const slot = read({
    songId: 'edited',
    arrangement,
    backgroundType: type,
    backgroundId: id,
    keyOffset,
    tempoPercent,
    capoFret,
    linesPerPage,
    chordMode: chords,
    musiciansView,
  });
  if (!slot) throw new Error('unreadable song edit');
  // `read` only cuts key and tempo to whole numbers, so their limits are applied here.
  return {
    arrangement: slot.arrangement,
    background: slot.background,
    keyOffset: Math.min(KEY_OFFSET_MAX, Math.max(KEY_OFFSET_MIN, slot.keyOffset)),
    tempoPercent: Math.min(TEMPO_PERCENT_MAX, Math.max(TEMPO_PERCENT_MIN, slot.tempoPercent)),
    capoFret: slot.capoFret,
    lyrics: slot.lyrics,
  };
}
