/*
 * Drives the explicit rules through validate: the cases overlay values on a sound fixture and
 * compare the findings that come back. The lists are mostly compared whole, so a rule that fires
 * once too often fails a case just as a silent one does. The full-band song carries most cases,
 * the song with a bar map those on bars and tempo changes, and the piano version the choice of
 * sums. Values on their limits and timing that only warns come last.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../fixtures/full-band';
import { pianoVersion } from '../fixtures/piano-version';
import { sixEightSong } from '../fixtures/six-eight';
import { withValues } from '../fixtures/with-values';
import type { Issue } from '../issue';
import type { SongPackage } from '../manifest';
import { validate } from '../reader';

type Values = Readonly<Record<string, unknown>>;

/**
 * The values must still fit the schema, since validate returns before the explicit rules when the
 * shape is wrong.
 */
function findings(song: SongPackage, values: Values) {
  const lines = (issues: readonly Issue[]) => issues.map(({ field, message }) => `${field}: ${message}`);
  const { errors, warnings } = validate(withValues(song, values));
  return { errors: lines(errors), warnings: lines(warnings) };
}

/**
 * A chord's beat is its place in the list, so the beats rise and only the word indexes are under
 * test.
 */
const chords = (...words: (number | null)[]) => words.map((word, beat) => ({ beat, symbol: 'G', word }));
const verse = 'sections[2]';
const line = `${verse}.lines[0]`;
/**
 * Given to the sample "chorus" alone, so that the one named "constructor" must be reported: a
 * lookup that followed the prototype chain would find an inherited member and stay silent.
 */
const sampleMeta = { fromSec: 0, durationSec: 1, prob: 1, isolated: true, peakDbfs: -3, occurrences: 1 };

// The beat length follows from 240000 / 4 = 60000 and 60000 / 120 bpm = 500 ms. A stated divisor
// of 30,000 gives a single error, so the beat length is held against the derived divisor, not the
// stated one. The label 4/0 divides by zero; JSON writes the resulting Infinity as null, hence "=
// null" in the messages. Small deviations pass: 500.0001 ms and 10.01 s are accepted, 500.0002 ms
// and 10.02 s are not.
describe('an error of a full-band song', () => {
  it.each<[values: Values, errors: string[]]>([
    [{ key: 'H' }, ['key: does not parse as a musical key']],
    [{ key: ' G' }, ['key: does not parse as a musical key']],
    [{ key: 'EB' }, []],
    [
      { 'timeSignature.gridNoteDivisor': 30_000 },
      ['timeSignature.gridNoteDivisor: must equal 240000 / denominator = 60000'],
    ],
    [{ msPerGridBeat: 500.0001 }, []],
    [{ msPerGridBeat: 500.0002 }, ['msPerGridBeat: must equal gridNoteDivisor / bpm = 500']],
    [
      { 'timeSignature.label': '4/0' },
      [
        'timeSignature.gridNoteDivisor: must equal 240000 / denominator = null',
        'msPerGridBeat: must equal gridNoteDivisor / bpm = null',
        'sections[1].startSec: must equal its derivation 0',
        'sections[2].startSec: must equal its derivation 0',
        'sections[3].startSec: must equal its derivation 0',
        'sections[4].startSec: must equal its derivation 0',
        'sections[5].startSec: must equal its derivation 0',
      ],
    ],
    [{ 'sections[0].type': 'intro' }, ['sections[0].type: the first section must be type "start"']],
    [
      { 'sections[0].startBar': 2, 'sections[0].startSec': 2, firstBar: 1 },
      [
        'sections[0].startBar: the first section must start at bar 1',
        'sections[1].startBar: startBar must be strictly increasing',
      ],
    ],
    [{ 'sections[5].type': 'outro' }, ['sections[5].type: the last section must be type "end"']],
    [{ 'sections[4].id': 'intro' }, ['sections[4].id: duplicate section id']],
    [{ 'sections[2].startSec': 10.01 }, []],
    [{ 'sections[2].startSec': 10.02 }, ['sections[2].startSec: must equal its derivation 10']],
    [{ [`${line}.chords`]: chords(0, null, null) }, []],
    [{ [`${line}.chords`]: chords(null, 0) }, [`${line}.chords[0].word: null word is legal only on trailing chords`]],
    [
      { [`${line}.chords`]: chords(null, 0, null, 1) },
      [0, 2].map((chord) => `${line}.chords[${chord}].word: null word is legal only on trailing chords`),
    ],
    [
      { [`${line}.chords`]: chords(2), [`${line}.text`]: ' two words ' },
      [`${line}.chords[0].word: not a word index of this line (0..1)`],
    ],
    [
      { [`${line}.chords`]: chords(0), [`${line}.text`]: ' ' },
      [`${line}.chords[0].word: not a word index of this line (0..-1)`],
    ],
    [
      { [`${verse}.pages`]: [[0], [0, 1]] },
      [`${verse}.pages[1][0]: a line belongs to exactly one page`, `${verse}.pages: lines 2 are on no page`],
    ],
    [{ [`${verse}.pages`]: [[0, 1, 2, 5]] }, [`${verse}.pages[0][3]: not a line index of this section (0..2)`]],
    [{ 'sections[4].pages': [[0]] }, ['sections[4].pages[0][0]: not a line index of this section (0..-1)']],
    [
      { 'audio.groups[1].id': 'drums', 'audio.groups[1].order': 0 },
      [
        'audio.groups[1].id: duplicate group id',
        'audio.groups[1].order: duplicate group order',
        'audio.fullStems[2].group: references undeclared group "bass"',
      ],
    ],
    [{ 'audio.fullStems[2].group': 'drums' }, ['audio.groups[1]: group "bass" declares no stem']],
    [
      { 'audio.coreTier[1].role': 'vocals' },
      ['audio.coreTier: must carry roles vocals, drums, pitched exactly once each'],
    ],
    [
      { 'audio.coreTier[0].file': 'kit', 'cues.click.samples': { low: 'tick', high: 'kit' } },
      [
        'audio.coreTier[0].file: duplicate file id "kit" (also audio.fullStems[0].file)',
        'cues.click.samples.high: duplicate file id "kit" (also audio.fullStems[0].file)',
      ],
    ],
    [{ 'display.cueLeadSec': 1 }, ['display.cueLeadSec: must exceed pageLeadSec']],
    [{ 'cues.click.toneHz.high': 880 }, ['cues.click.toneHz.high: must exceed toneHz.low']],
    [
      { 'cues.click.measured[1].gridBeat': 50, 'cues.click.measured[51].gridBeat': 51.5 },
      Array.from({ length: 49 }, (_, hit) => `cues.click.measured[${hit + 2}].gridBeat: strictly increasing`),
    ],
    [
      { 'cues.voice.script[0].sectionId': 'verse' },
      ['cues.voice.script[0].sectionId: references undeclared section "verse"'],
    ],
    [
      {
        'cues.voice.samples': { chorus: 'voice-chorus', constructor: 'voice-other' },
        'cues.voice.sampleMeta': { chorus: sampleMeta },
        'cues.voice.script[0].plainWord': 'strophe',
        'cues.voice.script[1].word': 'Chorus',
        'cues.voice.script[1].plainWord': 'chorus',
      },
      [
        'cues.voice.sampleMeta.constructor: one sampleMeta entry per sample',
        'cues.voice.script[0].word: no voice sample for "verse"',
      ],
    ],
  ])('%j', (values, errors) => {
    expect(findings(fullBandSong, values)).toEqual({ errors, warnings: [] });
  });
});

describe('an error of a song with a bar map', () => {
  // The first case adds a run of 6 beats from bar 2 beside the changed gridBeatsPerBar, and no
  // section start is reported: the bar map sets the length of those bars. In the third, bar 10
  // fails twice, for its place and for five lengths where the bar has six beats, while bar 12 is
  // out because End starts there.
  it.each<[values: Values, errors: string[]]>([
    [
      { 'timeSignature.gridBeatsPerBar': 3, bars: [{ bar: 2, beats: 6 }, ...(sixEightSong.bars ?? [])] },
      ["timeSignature.gridBeatsPerBar: must equal the label's numerator 6"],
    ],
    [
      { 'bars[1].bar': 8, 'bars[1].beats': 3, 'bars[2]': { bar: 9, beats: 6 } },
      ['bars[1].bar: bar map runs must be in strictly increasing bar order'],
    ],
    [
      {
        'tempoChanges[1]': { bar: 10, beatMs: [250, 250, 250, 250, 250] },
        'tempoChanges[2]': { bar: 12, beatMs: [1, 1, 1, 1, 1, 1] },
      },
      [
        'tempoChanges[1].bar: tempo changes must be in strictly increasing bar order',
        'tempoChanges[1].beatMs: bar 10 has 6 grid beats, so one measured length for each',
        'tempoChanges[2].bar: must be a bar of the song, from 2 to before End at 12',
      ],
    ],
    [
      { firstBar: 3, 'sections[1].startSec': 0 },
      [
        "sections[1].startBar: only Start may sit before the recording's first bar 3",
        ...['5.25', '10.5', '13.78'].map((sec, i) => `sections[${i + 2}].startSec: must equal its derivation ${sec}`),
      ],
    ],
  ])('%j', (values, errors) => {
    expect(findings(sixEightSong, values)).toEqual({ errors, warnings: [] });
  });

  it('is found at once for an absurd bar number', () => {
    // The expected start equals 1.5 × (1e15 − 2) seconds, still below 2^53 and so exact. A
    // derivation that stepped through the bars one by one would not finish within a test's time.
    const { errors } = findings(sixEightSong, { 'sections[4].startBar': 1e15 });
    expect(errors).toEqual(['sections[4].startSec: must equal its derivation 1499999999999997']);
  });
});

it('gives a version two sums', () => {
  // Both wanted roles are present here, so it is the third sum, one more than a version carries,
  // that breaks the rule.
  expect(findings(pianoVersion, { 'audio.coreTier[2]': { file: 'sum-drums', role: 'drums' } }).errors).toEqual([
    'audio.coreTier: must carry roles vocals, pitched exactly once each',
  ]);
});

it('says nothing of values that lie exactly on their limits', () => {
  const steady = [500, 500, 500, 500];
  // The steady tempo changes repeat the song's own 500 ms, so no derived start moves. The raw time
  // is 0.25 s from tSec, which is half a beat. Two chords share beat -4, the lowest allowed,
  // because the order within a line need only be non-decreasing. Beat 18 is the last one inside
  // the range 0..18.
  const onLimits = {
    key: 'eb',
    bars: [{ bar: 1, beats: 4 }],
    tempoChanges: [
      { bar: 1, beatMs: steady },
      { bar: 22, beatMs: steady },
    ],
    'sections[1].instrumentalChords[1].beat': 18,
    [`${line}.chords[0].beat`]: -4,
    [`${line}.chords[1].beat`]: -4,
    [`${verse}.lines[1].tSec`]: 10,
    [`${verse}.lines[1].tSecRaw`]: 10.25,
  };
  expect(findings(fullBandSong, onLimits)).toEqual({ errors: [], warnings: [] });
});

describe('doubtful timing only warns', () => {
  // Half a beat of 500 ms plus 0.01 s allows 0.26 s, so a raw time of 9.27 against 9 is too far
  // off. An offset of 8 fails because it must stay under the section's 8 beats, and an end equal
  // to its start counts as too early. The chord at -4.5 breaks two rules and is listed once for
  // each.
  it.each<[values: Values, warnings: string[]]>([
    [
      { 'sections[4].vocalOffsetBeats': 8 },
      ['sections[4].vocalOffsetBeats: a pickup after the downbeat stays inside its section (under 8 beats)'],
    ],
    [
      { [`${verse}.lines[1].tSec`]: 9, [`${verse}.lines[1].tSecRaw`]: 9.27, [`${verse}.lines[1].tEndSec`]: 9 },
      [
        `${verse}.lines[1].tSec: non-decreasing within a section`,
        `${verse}.lines[1].tSecRaw: within half a grid beat (+0.01 s) of tSec`,
        `${verse}.lines[1].tEndSec: should exceed tSec`,
      ],
    ],
    [
      { [`${line}.chords[1].beat`]: -4.5 },
      [
        `${line}.chords[1].beat: non-decreasing within a line`,
        `${line}.chords[1].beat: below the anacrusis floor of -4`,
      ],
    ],
    [
      { 'sections[1].instrumentalChords[0].beat': -1, 'sections[1].instrumentalChords[1].beat': 18.5 },
      [0, 1].map((chord) => `sections[1].instrumentalChords[${chord}].beat: outside 0..18`),
    ],
    [{ 'cues.voice.script[0].tEndSec': 8 }, ['cues.voice.script[0].tEndSec: should exceed tSec']],
    [{ 'cues.voice.unassignedRegions': 3 }, ['cues.voice.unassignedRegions: 3 unassigned voice regions']],
  ])('%j', (values, warnings) => {
    expect(findings(fullBandSong, values)).toEqual({ errors: [], warnings });
  });
});
