/*
 * Draws random songs with a random playing order for property tests. A drawn list of sections is
 * laid on a fixed grid of bars to make a package, then an order is drawn from that package's own
 * section ids and planned. The order depends on the song, so the two draws are chained.
 */
import fc from 'fast-check';
import { fullBandSong } from '../../../../../shared/songs/package/fixtures/full-band';
import type { SongPackage } from '../../../../../shared/songs/package/manifest';
import { type Plan, plan } from '../../../../../shared/songs/plan/song-plan';

export interface TestSection {
  readonly bars: number;
  readonly pickupBeats: number;
  readonly sung: boolean;
  /** From its own end. */
  readonly lastWordSec: number;
  /**
   * Also counted from the section's end and drawn apart from `lastWordSec`, so the tail may end
   * before the last word does.
   */
  readonly tailSec: number;
}

/**
 * Values listed twice come up more often: half the sections last one bar. The lowest
 * `lastWordSec`, -2, is the length of that bar, so a last word never ends before its section
 * starts.
 */
const section: fc.Arbitrary<TestSection> = fc.record({
  bars: fc.constantFrom(1, 1, 2, 4),
  pickupBeats: fc.constantFrom(0, 0, 0.5, 1, 3, 5),
  sung: fc.boolean(),
  lastWordSec: fc.integer({ min: -2000, max: 1000 }).map((ms) => ms / 1000),
  tailSec: fc.integer({ min: -2000, max: 6000 }).map((ms) => ms / 1000),
});

/** A song of the given sections between Start and End, at 120 in 4/4: a bar lasts two seconds. Start has one bar. */
export function songOf(sections: readonly TestSection[], preRollBeats = 0): SongPackage {
  let startBar = 2;
  const sung = sections.map(({ bars, pickupBeats, sung, lastWordSec, tailSec }, index) => {
    const startSec = (startBar - 1) * 2;
    // Moved on before the section is built, hence `startBar - bars` below. Two bars from bar 2 run
    // from second 2 to second 6.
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

export interface RandomSong {
  readonly song: SongPackage;
  readonly plan: Plan;
  readonly endSec: number;
}

/** A song and an order of its sections, with any of them left out or played again. */
export const randomSong: fc.Arbitrary<RandomSong> = fc
  .record({ sections: fc.array(section, { minLength: 2, maxLength: 5 }), preRollBeats: fc.constantFrom(0, 4) })
  .chain(({ sections, preRollBeats }) => {
    const song = songOf(sections, preRollBeats);
    // The longest tail ends 6 seconds after the last section, so it still fits into the 7.3
    // seconds kept here.
    const endSec = (song.sections.at(-1)?.startSec ?? 0) + 7.3;
    return fc
      .array(fc.constantFrom(...song.sections.map(({ id }) => id)), { minLength: 1, maxLength: 8 })
      .map((order) => ({
        song,
        endSec,
        plan: plan(
          song,
          order.map((sectionId, index) => ({ id: `item-${index}`, sectionId })),
          endSec,
        ),
      }));
  });
