import { recordedOrder, type SongSections } from '../arrangement/recorded-order';
import type { ArrangementContent, SlotArrangement } from './song-slot';

/** The song's own order and levels. `mintId` gives a new UUID for each place of the order. */
export function naturalArrangement(song: SongSections, mintId: () => string): SlotArrangement {
  return {
    items: recordedOrder(song).map((sectionId) => ({ id: mintId().toUpperCase(), sectionId, padAfter: false })),
    groups: {},
    stems: {},
    master: 1,
  };
}

/** The song as recorded, shown as this computer's settings say. */
export function naturalContent(song: SongSections, mintId: () => string): ArrangementContent {
  return {
    arrangement: naturalArrangement(song, mintId),
    background: null,
    keyOffset: 0,
    tempoPercent: 0,
    capoFret: 0,
    lyrics: { linesPerPage: null, chords: null, musiciansView: null },
  };
}
