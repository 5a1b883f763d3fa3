/*
 * Builds small songs whose times can be worked out by hand. Sections are laid end to end from bar
 * 2, between a one-bar Start and an End, and what they don't define is taken from the full band
 * fixture.
 */
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import type { SongPackage } from '../../../shared/songs/package/manifest';

export interface TestSection {
  readonly bars: number;
  readonly pickupBeats: number;
  /**
   * When false, the pickup, last word and tail have no effect: the section gets no lines and no
   * tail end.
   */
  readonly sung: boolean;
  /** From its own end. */
  readonly lastWordSec: number;
  readonly tailSec: number;
}

/** Nobody sings, and nothing is held. */
export function silentSection(bars: number): TestSection {
  return { bars, pickupBeats: 0, sung: false, lastWordSec: 0, tailSec: 0 };
}

/** A song of the given sections between Start and End, at 120 in 4/4: a bar lasts two seconds. Start has one bar. */
export function songOf(sections: readonly TestSection[], preRollBeats = 0): SongPackage {
  // Sections of 2 and 1 bars start at bars 2 and 4, at 2 s and 6 s, and End at bar 5, at 8 s.
  let startBar = 2;
  const sung = sections.map(({ bars, pickupBeats, sung, lastWordSec, tailSec }, index) => {
    const startSec = (startBar - 1) * 2;
    startBar += bars;
    const endSec = (startBar - 1) * 2;
    const line = {
      text: 'la',
      tSec: startSec - pickupBeats / 2,
      tSecRaw: 0,
      conf: 1,
      tEndSec: endSec + lastWordSec,
      chords: [],
    };
    // startBar has already moved on to the next section here, so the bars are taken off again.
    return {
      id: `part-${index}`,
      type: 'verse',
      label: `Part ${index}`,
      startBar: startBar - bars,
      startSec,
      vocalOffsetBeats: sung ? -pickupBeats : 0,
      lines: sung ? [line] : [],
      pages: [],
      ...(sung && { lastLineTailEndSec: endSec + tailSec }),
    };
  });
  const silent = { vocalOffsetBeats: 0, lines: [], pages: [] };
  const start = { id: 'start', type: 'start', label: 'Start', startBar: 1, startSec: 0, ...silent };
  const end = { id: 'end', type: 'end', label: 'End', startBar, startSec: (startBar - 1) * 2, ...silent };
  return { ...fullBandSong, preRollBeats, firstBar: 1, sections: [start, ...sung, end] };
}
