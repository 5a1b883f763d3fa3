/*
 * Compares the stored tempo fields with their derived values, and checks that bar runs and tempo
 * changes are in order and that each tempo change fits the bar it names. timingRules takes the
 * single fields first and then hands over to barMapRules. Both carry on after a finding, so the
 * later checks also run on a song that failed an earlier one.
 */
import { beatsInBar, firstBar, parseSignature } from '../../beats/beat-grid';
import type { Derivation } from '../../beats/derivation';
import { child, index } from '../issue';
import type { SongPackage } from '../manifest';
import { isValidKey } from '../manifest-key';
import { error, type Finding } from './finding';

const DIVISOR_TOLERANCE = 1e-9;
const MPB_TOLERANCE = 0.0001;

/** Key, signature and tempo, and a bar map and measured bars that the beat grid can read. */
export function* timingRules(song: SongPackage, derivation: Derivation): Generator<Finding> {
  const { label, gridBeatsPerBar, gridNoteDivisor } = song.timeSignature;
  if (!isValidKey(song.key)) yield error('key', 'does not parse as a musical key');

  const numerator = parseSignature(label)?.numerator;
  // A label that can't be parsed gives undefined here, which no stored number equals, so it is
  // reported too.
  if (gridBeatsPerBar !== numerator) {
    yield error('timeSignature.gridBeatsPerBar', `must equal the label's numerator ${numerator}`);
  }
  if (gridNoteDivisor !== undefined && !isWithin(gridNoteDivisor, derivation.gridNoteDivisor, DIVISOR_TOLERANCE)) {
    yield error('timeSignature.gridNoteDivisor', `must equal 240000 / denominator = ${derivation.gridNoteDivisor}`);
  }
  if (!isWithin(song.msPerGridBeat, derivation.msPerGridBeatExact, MPB_TOLERANCE)) {
    yield error('msPerGridBeat', `must equal gridNoteDivisor / bpm = ${derivation.msPerGridBeat}`);
  }
  yield* barMapRules(song);
}

function* barMapRules(song: SongPackage): Generator<Finding> {
  const { bars = [], tempoChanges = [] } = song;
  for (const [i, run] of bars.entries()) {
    // The first run is compared with 0, so it has to sit at bar 1 or later.
    if (run.bar <= (bars[i - 1]?.bar ?? 0)) {
      yield error(child(index('bars', i), 'bar'), 'bar map runs must be in strictly increasing bar order');
    }
  }

  const first = firstBar(song);
  // The end is exclusive. A song without sections gets an empty range, which refuses each tempo
  // change.
  const end = song.sections.at(-1)?.startBar ?? first;
  for (const [i, { bar, beatMs }] of tempoChanges.entries()) {
    const path = index('tempoChanges', i);
    if (bar <= (tempoChanges[i - 1]?.bar ?? 0)) {
      yield error(child(path, 'bar'), 'tempo changes must be in strictly increasing bar order');
    }
    if (bar < first || bar >= end) {
      yield error(child(path, 'bar'), `must be a bar of the song, from ${first} to before End at ${end}`);
    }
    // Asked for this very bar, as the bar map can give it a length other than the signature's.
    const beats = beatsInBar(song, bar);
    if (beatMs.length !== beats) {
      yield error(child(path, 'beatMs'), `bar ${bar} has ${beats} grid beats, so one measured length for each`);
    }
  }
}

/**
 * A null derivation is never within tolerance, so a stored value with nothing to match is refused.
 */
function isWithin(stored: number, derived: number | null, tolerance: number): boolean {
  return derived !== null && Math.abs(stored - derived) <= tolerance;
}
