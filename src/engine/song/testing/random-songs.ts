/*
 * Draws random songs with a playing order for property tests. Sections are drawn first and built
 * into a song; an order is then drawn from that song's own section ids, and the plan is made from
 * both.
 */
import fc from 'fast-check';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { type Plan, plan } from '../../../shared/songs/plan/song-plan';
import { songOf, type TestSection } from './test-song';

/**
 * A repeated value is drawn more often. A pickup of 5 beats is longer than a one-bar section, so
 * it can reach back past the whole section before it.
 */
const section: fc.Arbitrary<TestSection> = fc.record({
  bars: fc.constantFrom(1, 1, 2, 4),
  pickupBeats: fc.constantFrom(0, 0, 0.5, 1, 3, 5),
  sung: fc.boolean(),
  lastWordSec: fc.integer({ min: -2000, max: 1000 }).map((ms) => ms / 1000),
  tailSec: fc.integer({ min: -2000, max: 6000 }).map((ms) => ms / 1000),
});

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
    // The recording runs 7.3 s past the start of End: two one-bar sections put End at 6 s, so
    // endSec is 13.3.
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
