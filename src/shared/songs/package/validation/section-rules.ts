/*
 * Generates findings about a song's sections: their order and bars, their place in time, and the
 * lines, chords and pages inside them. sectionRules walks the sections once and passes each, with
 * its path, to smaller generators, so the findings come out section by section. The derivation is
 * matched to the sections by index, and checks that need it are skipped where it has no entry. A
 * finding doesn't end the walk, so one section can yield several errors and warnings.
 */
import { round } from '../../../values/rounding';
import { firstBar } from '../../beats/beat-grid';
import type { Derivation, DerivedSection } from '../../beats/derivation';
import { child, index } from '../issue';
import type { LineChord, SongPackage, SongSection, SungLine } from '../manifest';
import { error, type Finding, warning } from './finding';

const START_SEC_TOLERANCE = 0.01;
// A chord may come this many beats before its line.
const ANACRUSIS_FLOOR = -4;

/** The sections run from Start to End in bar order, and every page and chord points at something that is there. */
export function* sectionRules(song: SongPackage, derivation: Derivation): Generator<Finding> {
  const { sections } = song;
  const recordedFrom = firstBar(song);
  // Half a grid beat in seconds plus a margin: 500 ms gives 500 / 2000 + 0.01 = 0.26. Without a
  // derived beat length the tolerance is infinite, and no onset is out of range.
  const onsetToleranceSec = (derivation.msPerGridBeatExact ?? Number.POSITIVE_INFINITY) / 2000 + 0.01;
  const seen = new Set<string>();

  for (const [i, section] of sections.entries()) {
    const path = index('sections', i);
    const previous = sections[i - 1];
    const derived = derivation.sections[i];

    if (!previous && section.type !== 'start') {
      yield error(child(path, 'type'), 'the first section must be type "start"');
    }
    if (!previous && section.startBar !== 1) {
      yield error(child(path, 'startBar'), 'the first section must start at bar 1');
    }
    // A lone section is both first and last, so it fails either this check or the one for type
    // "start".
    if (i === sections.length - 1 && section.type !== 'end') {
      yield error(child(path, 'type'), 'the last section must be type "end"');
    }
    if (seen.has(section.id)) yield error(child(path, 'id'), 'duplicate section id');
    seen.add(section.id);
    if (previous && section.startBar <= previous.startBar) {
      yield error(child(path, 'startBar'), 'startBar must be strictly increasing');
    }
    // The first section is left out because it has to start at bar 1 even when the recording
    // begins at a later bar.
    if (previous && section.startBar < recordedFrom) {
      yield error(child(path, 'startBar'), `only Start may sit before the recording's first bar ${recordedFrom}`);
    }
    if (derived) yield* placeRules(section, derived, path);

    yield* lineRules(section.lines, child(path, 'lines'), onsetToleranceSec);
    yield* pageRules(section, child(path, 'pages'));
    if (derived) yield* instrumentalRules(section, derived, child(path, 'instrumentalChords'));
  }
}

function* placeRules(section: SongSection, derived: DerivedSection, path: string): Generator<Finding> {
  const { vocalOffsetBeats, startSec } = section;
  // Only offsets after the downbeat are limited. In a section of 16 beats 15.5 passes and 16
  // warns; an unknown length, null, skips the check.
  if (derived.beats !== null && vocalOffsetBeats > 0 && vocalOffsetBeats >= derived.beats) {
    yield warning(
      child(path, 'vocalOffsetBeats'),
      `a pickup after the downbeat stays inside its section (under ${derived.beats} beats)`,
    );
  }
  // Stated so that a start which can't be derived at all is refused too.
  if (!(Math.abs(startSec - derived.startSecExact) <= START_SEC_TOLERANCE)) {
    // Rounded for reading only; the comparison uses the exact value.
    yield error(child(path, 'startSec'), `must equal its derivation ${round(derived.startSecExact, 3)}`);
  }
}

function* lineRules(lines: readonly SungLine[], path: string, onsetToleranceSec: number): Generator<Finding> {
  let latestSec = Number.NEGATIVE_INFINITY;
  for (const [i, line] of lines.entries()) {
    const linePath = index(path, i);
    if (line.tSec < latestSec) yield warning(child(linePath, 'tSec'), 'non-decreasing within a section');
    // Keeps the latest time so far and not that of the previous line, so times of 5, 3 and 4 warn
    // for both 3 and 4.
    latestSec = Math.max(latestSec, line.tSec);
    if (Math.abs(line.tSecRaw - line.tSec) > onsetToleranceSec) {
      yield warning(child(linePath, 'tSecRaw'), 'within half a grid beat (+0.01 s) of tSec');
    }
    if (line.tEndSec !== undefined && line.tEndSec <= line.tSec) {
      yield warning(child(linePath, 'tEndSec'), 'should exceed tSec');
    }
    yield* chordRules(line.chords, child(linePath, 'chords'), wordCount(line.text));
  }
}

function* chordRules(chords: readonly LineChord[], path: string, words: number): Generator<Finding> {
  let latestBeat = Number.NEGATIVE_INFINITY;
  // The first of the chords without a word that may yet turn out to trail the line.
  let trailingFrom: number | null = null;
  for (const [i, { word, beat }] of chords.entries()) {
    if (word === null) {
      // Remembers where a run of chords without a word begins. For the words 0, null, null, 1 the
      // error falls on the second chord, but only once the fourth proves that the run wasn't
      // trailing; the reset then lets a later run be judged by itself.
      trailingFrom ??= i;
    } else if (trailingFrom !== null) {
      yield error(child(index(path, trailingFrom), 'word'), 'null word is legal only on trailing chords');
      trailingFrom = null;
    } else if (word >= words) {
      yield error(child(index(path, i), 'word'), `not a word index of this line (0..${words - 1})`);
    }

    const beatPath = child(index(path, i), 'beat');
    if (beat < latestBeat) yield warning(beatPath, 'non-decreasing within a line');
    latestBeat = Math.max(latestBeat, beat);
    // The floor itself is allowed: -4 passes and -4.5 warns.
    if (beat < ANACRUSIS_FLOOR) yield warning(beatPath, `below the anacrusis floor of ${ANACRUSIS_FLOOR}`);
  }
}

function* pageRules({ lines, pages }: SongSection, path: string): Generator<Finding> {
  const unplaced = new Set(lines.keys());
  for (const [i, page] of pages.entries()) {
    for (const [j, line] of page.entries()) {
      const field = index(index(path, i), j);
      if (line >= lines.length) yield error(field, `not a line index of this section (0..${lines.length - 1})`);
      else if (!unplaced.delete(line)) yield error(field, 'a line belongs to exactly one page');
    }
  }
  if (unplaced.size > 0) yield error(path, `lines ${[...unplaced].join(', ')} are on no page`);
}

function* instrumentalRules(section: SongSection, { beats }: DerivedSection, path: string): Generator<Finding> {
  if (beats === null) return;
  // Chords may run two beats past the section's length: 16 beats allow 0 to 18, both ends
  // included.
  const last = beats + 2;
  for (const [i, { beat }] of (section.instrumentalChords ?? []).entries()) {
    if (beat < 0 || beat > last) yield warning(child(index(path, i), 'beat'), `outside 0..${last}`);
  }
}

function wordCount(text: string): number {
  // match gives null for empty or blank text, which counts as zero words.
  return text.match(/\S+/g)?.length ?? 0;
}
