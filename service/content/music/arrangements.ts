import { FLATS, pitchClassOf, readPitchClass } from '../songs/notes';
import type { Part, Player } from '../songs/playing/band';
import { partsOf, type Score } from '../songs/score';
import { type PadKey, padKeyOf } from './keys';

/** A way to play a song without anybody singing. */
interface Arrangement {
  arrange(score: Score): Score;
  parts(score: Score): readonly Part[];
  readonly tags: readonly string[];
  /** After the title, in brackets. */
  readonly called: string;
}

/** The tune on an instrument: General MIDI programs, each with its level. */
const tuneOn =
  (...sound: Player['sound']) =>
  (score: Score): Score => ({
    ...score,
    band: { ...score.band, lead: { sound, early: 0, loose: 0.006, reverb: 50 } },
  });

const band = (score: Score) => partsOf(score).filter((part) => part !== 'choir');
const piano = (): readonly Part[] => ['lead', 'piano'];

export const ARRANGEMENTS = {
  band: { arrange: tuneOn([73, 100]), parts: band, tags: [], called: '' },
  piano: { arrange: tuneOn([0, 118]), parts: piano, tags: ['piano'], called: 'Piano' },
  christmas: { arrange: tuneOn([10, 112], [14, 60]), parts: band, tags: ['christmas'], called: 'Christmas' },
  'christmas-piano': {
    arrange: tuneOn([0, 112], [10, 80]),
    parts: piano,
    tags: ['christmas', 'piano'],
    called: 'Christmas Piano',
  },
  ambient: { arrange: slowly, parts: () => ['lead', 'strings', 'pad'], tags: ['ambient'], called: 'Quiet' },
} satisfies Readonly<Record<string, Arrangement>>;

/** Two thirds of the tempo, over chords that are only held. */
function slowly(score: Score): Score {
  const { tempoChanges: _, ...rest } = tuneOn([49, 100], [88, 60])(score);
  const held = { hold: 'c' };
  return {
    ...rest,
    bpm: score.bpm * 0.66,
    patterns: { ...score.patterns, strings: held, pad: held },
    sections: score.sections.map((section) =>
      section.type === 'start' || section.type === 'end'
        ? section
        : { ...section, parts: { strings: 'hold', pad: 'hold' } },
    ),
  };
}

/** Every section moves as far as the song does. */
export function inKey(score: Score, key: PadKey): Score {
  const steps = readPitchClass(key) - readPitchClass(padKeyOf(score.key));
  if (steps === 0) return score;
  const moved = (from: string) => {
    const root = FLATS[pitchClassOf(readPitchClass(from) + steps)] ?? 'C';
    return from.endsWith('m') ? `${root}m` : root;
  };
  return {
    ...score,
    sections: score.sections.map((section) => ({ ...section, key: moved(section.key ?? score.key) })),
  };
}
