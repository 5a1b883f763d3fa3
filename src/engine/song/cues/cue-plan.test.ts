/*
 * Checks when clicks and calls fall in a plan and which of them are left out, comparing them as
 * short strings such as "6.5 4-4-2". Each case turns section ids into a plan with `planOf`, runs
 * `clicks`, `calls` or the whole `cuePlan` on it, and reads the result through `told`. In the
 * expected times of the full-band song a grid beat lasts 0.5 seconds, so a bar of four lasts 2.
 * The variants are copies, so the shared fixtures stay as they are.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import { sixEightSong } from '../../../shared/songs/package/fixtures/six-eight';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { plan } from '../../../shared/songs/plan/song-plan';
import { countInPlan } from './count-in';
import type { CueEvent, CueSounds } from './cue-event';
import { calls, clicks, cuePlan } from './cue-plan';
import { PACK_WORDS } from './cue-words';

/** Events as "second sound": 1.5 Verse, 2 high. */
const told = (events: readonly CueEvent[]) =>
  events.map(({ planSec, sound }) => `${Number(planSec.toFixed(3))} ${'word' in sound ? sound.word : sound.click}`);

/**
 * Item ids are positions in the list, so '0' in a `padAfter` is the first item, and a section may
 * come twice without sharing an id.
 */
const planOf = (song: SongPackage, ...sections: string[]) =>
  plan(
    song,
    sections.map((sectionId, index) => ({ id: `${index}`, sectionId })),
    null,
  );

/** The full-band song with other types and measured clicks. */
function songWith({
  types = {},
  hits,
}: {
  /**
   * Keyed by section id; a section left out keeps its type.
   */
  types?: Record<string, string>;
  /**
   * Left out, the song's own measured clicks stay; an empty list removes them, so that the bar
   * decides each tone.
   */
  hits?: [beat: number, tone: 'high' | 'low'][];
}) {
  const { sections, cues } = fullBandSong;
  const measured = hits?.map(([gridBeat, tone]) => ({ gridBeat, tone })) ?? cues.click.measured;
  return {
    ...fullBandSong,
    sections: sections.map((section) => ({ ...section, type: types[section.id] ?? section.type })),
    cues: { ...cues, click: { ...cues.click, measured } },
  };
}

/**
 * The samples are silent, as only their number matters: 0.41 seconds at 1000 a second are 410
 * samples, from which `cuePlan` works out how much of the plan a word covers.
 */
function soundsWith({ wordSec = 0.4, without = [] as string[], sampleRate = 1000 } = {}): CueSounds {
  const words = PACK_WORDS.filter((word) => !without.includes(word));
  const samples = new Float32Array(wordSec * sampleRate);
  return { sampleRate, clickHigh: samples, clickLow: samples, words: new Map(words.map((word) => [word, samples])) };
}

describe('clicks', () => {
  it('sound on every beat of an item, the one on its end being the next one’s', () => {
    const heard = told(clicks(songWith({ hits: [] }), planOf(fullBandSong, 'tag', 'intro')));
    expect(heard.slice(0, 10)).toEqual([
      ...['0 high', '0.5 low', '1 low', '1.5 low', '2 high', '2.5 low', '3 low', '3.5 low'],
      ...['4 high', '4.5 low'],
    ]);
    // The beat at 4 seconds is both the tag's end and the intro's start; counted for both, it
    // would make 25.
    expect(heard).toHaveLength(8 + 16);
  });

  it('are as high as measured, whatever the bar says', () => {
    // Grid beat 81 is the tag's second, which its bar alone would make low. The first has no
    // measured tone and gets its high from the bar.
    const song = songWith({ hits: [[81, 'high']] });
    expect(told(clicks(song, planOf(song, 'tag'))).slice(0, 3)).toEqual(['0 high', '0.5 high', '1 low']);
  });

  it('follow the bars and the tempo as recorded, and leave the lead-in out', () => {
    // The first click comes 0.75 seconds into the plan, and the gaps widen from 0.26 to 0.35
    // seconds within the bar.
    const heard = told(clicks(sixEightSong, planOf(sixEightSong, 'start', 'outro')));
    expect(heard.slice(0, 7)).toEqual([
      ...['0.75 high', '1.01 low', '1.28 low', '1.56 low', '1.86 low', '2.18 low', '2.53 high'],
    ]);
  });
});

describe('calls', () => {
  const callsOf = (
    song: SongPackage,
    sections: string[],
    { padAfter = [], without = [] }: { padAfter?: string[]; without?: string[] } = {},
    wordSec = 0.4,
  ) => {
    // Decides only which words exist; how long they last is `wordSec`, for names and numbers
    // alike.
    const { words } = soundsWith({ without });
    return told(
      calls(song, planOf(song, ...sections), new Set(padAfter), (word) => (words.has(word) ? wordSec : null), 0.01),
    );
  };

  // Each row's calls are worked out while the table is built. An intro of 8 seconds puts the name
  // at 6: a word of 0.6 seconds ends at 6.6 and drops the number at 6.5, while one of 1.009 ends
  // at 7.009 and still lets 7 through by the grace of 0.01. A length of 2 fills a bar of four,
  // which leaves the names alone. 'constructor' is a member that plain objects inherit, so it must
  // not be found as a word.
  it.each<[what: string, heard: string[], expected: string[]]>([
    [
      'a short name and the numbers after it',
      callsOf(fullBandSong, ['intro', 'verse-1']),
      ['6 Verse', '6.5 4-4-2', '7 4-4-3', '7.5 4-4-4'],
    ],
    ['a long name', callsOf(fullBandSong, ['intro', 'verse-1'], {}, 0.6), ['6 Verse', '7 4-4-3', '7.5 4-4-4']],
    [
      'a name that ends a moment after the beat',
      callsOf(fullBandSong, ['intro', 'tag'], {}, 1.009),
      ['6 Tag', '7 4-4-3', '7.5 4-4-4'],
    ],
    ['the same again', callsOf(fullBandSong, ['tag', 'chorus', 'chorus'], {}, 2), ['2 Chorus', '12 RepeatChorus']],
    [
      'the same again, by a voice without the word for it',
      callsOf(fullBandSong, ['chorus', 'chorus'], { without: ['RepeatChorus'] }, 2),
      ['8 Chorus'],
    ],
    ['nothing after a pad', callsOf(fullBandSong, ['tag', 'chorus', 'tag'], { padAfter: ['0'] }, 2), ['12 Tag']],
    [
      'a pre-chorus, in either spelling',
      callsOf(songWith({ types: { 'verse-1': 'pre-chorus', tag: 'prechorus' } }), ['intro', 'verse-1', 'tag'], {}, 2),
      ['6 PreChorus', '26 RepeatPreChorus'],
    ],
    ['no name for a type without one', callsOf(songWith({ types: { tag: 'constructor' } }), ['intro', 'tag']), []],
    [
      'nothing when the item before is shorter than a bar',
      callsOf(
        {
          ...fullBandSong,
          bars: [
            { bar: 21, beats: 2 },
            { bar: 22, beats: 6 },
          ],
        },
        ['tag', 'chorus'],
        {},
        2,
      ),
      ['1 Chorus'],
    ],
    [
      'six in a bar, as it slows down',
      callsOf(sixEightSong, ['outro', 'verse'], {}, 0.2),
      ['1.78 Verse', '2.03 6-8-2', '2.28 6-8-3', '2.53 6-8-4', '2.78 6-8-5', '3.03 6-8-6'],
    ],
  ])('%s', (_, heard, expected) => {
    expect(heard).toEqual(expected);
  });
});

describe('the whole plan', () => {
  const play = { song: fullBandSong, plan: planOf(fullBandSong, 'intro', 'verse-1'), padAfter: new Set<string>() };

  it('is in time order, the count first, and gives a word more of the plan at a higher tempo', () => {
    const countIn = countInPlan(fullBandSong, play.plan, 1);
    const events = cuePlan({ ...play, countIn, tempoRate: 1.25 }, soundsWith({ wordSec: 0.41 }));
    // The click and the number at -2 tie; the sort is stable, so they keep the order they have in
    // the count.
    expect(told(events).slice(0, 3)).toEqual(['-2 high', '-2 4-4-1', '-1.5 low']);
    expect(events.map(({ planSec }) => planSec)).toEqual(events.map(({ planSec }) => planSec).sort((a, b) => a - b));
    // 0.41 seconds cover 0.5125 of the plan; the grace is 0.0125.
    expect(told(events)).toContain('6.5 4-4-2');
  });

  it('has nothing for a song without a tempo', () => {
    // A tempo of 0 ends `cuePlan` at its first check, though the plan still has items.
    expect(cuePlan({ ...play, song: { ...fullBandSong, bpm: 0 }, countIn: null, tempoRate: 1 }, soundsWith())).toEqual(
      [],
    );
  });
});
