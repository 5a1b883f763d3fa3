/*
 * Tests how far ahead of a plan's first item playback begins, be it for a vocal pickup or for a
 * run-in out of the Start section. The blocks build on each other: first the two spans by
 * themselves, then the lead, which is the longer of them, and then the seeks, item starts and
 * counts that depend on it. The songs are shared fixtures, copied with single fields changed.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { sixEightSong } from '../package/fixtures/six-eight';
import type { SongPackage } from '../package/manifest';
import {
  itemStartPlanSec,
  openingLeadSec,
  openingPickupSec,
  openingRunInSec,
  playStartPlanSec,
  seekPlanSec,
  vocalPickupSec,
} from './pickups';
import { plan } from './song-plan';

/**
 * Section ids double as item ids, so a test can name an item by its section.
 */
function opening(song: SongPackage, ...sectionIds: string[]) {
  const items = sectionIds.map((sectionId) => ({ id: sectionId, sectionId }));
  return plan(song, items, null);
}

/**
 * Copies the song and the section it changes, which leaves the shared fixture intact for other
 * tests. An id that the song lacks changes nothing.
 */
function changed(id: string, section: Partial<SongPackage['sections'][number]>, song = fullBandSong): SongPackage {
  return { ...song, sections: song.sections.map((own) => (own.id === id ? { ...own, ...section } : own)) };
}

// Two beats before bar 2, in a recording whose first bar begins at 0 s.
const earlyIntro = changed('intro', { vocalOffsetBeats: -6 });

describe('a vocal pickup', () => {
  it('lasts as long as its beats sound', () => {
    expect(vocalPickupSec(fullBandSong, 'chorus')).toBe(0.5);
    // The last one and a half beats of bar 15 sound for 0.8 + 0.6 / 2 = 1.1 s, so the pickup has
    // to follow the measured beats and not the nominal tempo.
    const slowing = { ...fullBandSong, tempoChanges: [{ bar: 15, beatMs: [500, 500, 600, 800] }] };
    expect(vocalPickupSec(changed('chorus', { vocalOffsetBeats: -1.5 }, slowing), 'chorus')).toBeCloseTo(1.1, 9);
  });

  it('is none for singing on or after the downbeat, or a section the song lacks', () => {
    const ids = ['verse', 'outro', 'gone'];
    expect(ids.map((id) => vocalPickupSec(sixEightSong, id))).toEqual([0, 0, 0]);
  });

  it('never reaches before the recording', () => {
    // Six beats of 0.5 s make 3 s, but only 2 s of recording lie before the intro, so the opening
    // pickup is cut to 2.
    expect(vocalPickupSec(earlyIntro, 'intro')).toBe(3);
    expect(openingPickupSec(earlyIntro, opening(earlyIntro, 'intro'))).toBe(2);
    expect(openingPickupSec(earlyIntro, opening(earlyIntro))).toBe(0);
  });
});

describe('the run-in', () => {
  const withLeadIn = { ...fullBandSong, firstBar: 2, preRollBeats: 4 };
  // The run-in is the declared lead-in, limited by the length of Start: four beats of 0.5 s give 2
  // s, and eight would give 4 but Start holds only 2. In 6/8 three beats of 0.25 s give 0.75.
  it.each<[what: string, song: SongPackage, sectionId: string, runInSec: number]>([
    ['a declared lead-in', withLeadIn, 'intro', 2],
    ['no more than is declared', changed('intro', { startBar: 3 }, withLeadIn), 'intro', 2],
    ['no more than Start holds', { ...fullBandSong, preRollBeats: 8 }, 'intro', 2],
    ['a lead-in of three beats', sixEightSong, 'verse', 0.75],
    ['nothing declared', fullBandSong, 'intro', 0],
    ['a later section', withLeadIn, 'verse-1', 0],
    ['the Start section itself', withLeadIn, 'start', 0],
  ])('%s', (_what, song, sectionId, runInSec) =>
    expect(openingRunInSec(song, opening(song, sectionId))).toBe(runInSec),
  );

  it('is measured from where Start is, not from where its manifest says', () => {
    const song = changed('start', { startSec: 0.5 }, sixEightSong);
    expect(openingRunInSec(song, opening(song, 'verse'))).toBe(0.75);
  });
});

describe('the opening lead', () => {
  const song = fullBandSong;
  // The chorus has a pickup and the tag has none, so the order of the two decides whether the plan
  // has a lead.
  const led = opening(song, 'chorus', 'tag');
  const unled = opening(song, 'tag', 'chorus');

  it('is the longer of pickup and run-in', () => {
    // Two beats of 0.25 s make a pickup of 0.5 s, which the run-in of 0.75 s outlasts.
    const both = changed('verse', { vocalOffsetBeats: -2 }, sixEightSong);
    expect(openingPickupSec(both, opening(both, 'verse'))).toBe(0.5);
    expect(openingLeadSec(both, opening(both, 'verse'))).toBe(0.75);
    expect(openingLeadSec(song, led)).toBe(0.5);
  });

  it('is as far back as a seek goes', () => {
    const sought = [Number.NEGATIVE_INFINITY, -10, -0.25, 3, 99, Number.POSITIVE_INFINITY];
    // A seek is held between the start of the lead and the end of the plan, 10 + 4 = 14 s, and
    // infinite targets land on those same ends.
    expect(sought.map((sec) => seekPlanSec(song, led, sec))).toEqual([-0.5, -0.5, -0.25, 3, 14, 14]);
    expect(seekPlanSec(song, unled, -10)).toBe(0);
  });

  it('starts the first row', () => {
    // Only the first item starts early by the lead; the tag keeps its place at 10 s, and an item
    // that isn't in the plan gives null.
    expect(['chorus', 'tag', 'gone'].map((id) => itemStartPlanSec(song, led, id))).toEqual([-0.5, 10, null]);
    expect(itemStartPlanSec(song, unled, 'tag')).toBe(0);
  });

  it('sounds under the count, or before it', () => {
    // The earlier of lead and count wins: a count from -0.25 begins inside the lead of 0.5 s, and
    // one from -4 begins before it. Null stands for no count, and a count that begins at 1 doesn't
    // hold the music back from 0.
    expect([null, -0.25, -4].map((count) => playStartPlanSec(song, led, count))).toEqual([-0.5, -0.5, -4]);
    expect([null, 1, -4].map((count) => playStartPlanSec(song, unled, count))).toEqual([0, 0, -4]);
  });
});
