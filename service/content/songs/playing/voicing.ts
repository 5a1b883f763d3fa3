/*
 * Turns the pitch classes of chords into real pitches, in two separate ways. voiceChords tries
 * every set of a given size within a range and keeps the cheapest by costOf; each choice is fixed
 * before the next chord is weighed, so the order of chords matters. fretChord looks at one chord
 * alone and finds at most one pitch per guitar string, within four frets of the open or capoed
 * string.
 */
import { pitchClassOf } from '../notes';
import type { PlayedChord } from '../score';

/** The notes of each chord in turn, moving as little as the harmony allows. */
export function voiceChords(chords: readonly PlayedChord[], voices: readonly number[]): Map<PlayedChord, number[]> {
  const [count = 3, low = 55, high = 74] = voices;
  const voicings = new Map<PlayedChord, number[]>();
  let last: readonly number[] | null = null;
  for (const chord of chords) {
    const pool: number[] = [];
    for (let pitch = low; pitch <= high; pitch += 1) if (chord.tones.includes(pitch % 12)) pool.push(pitch);
    // Stays empty when the range holds fewer fitting pitches than count, since choicesOf then
    // yields nothing.
    let best: number[] = [];
    let bestCost = Number.POSITIVE_INFINITY;
    for (const notes of choicesOf(pool, count)) {
      const cost = costOf(notes, chord, (low + high) / 2, last);
      if (cost < bestCost) [best, bestCost] = [notes, cost];
    }
    voicings.set(chord, best);
    last = best;
  }
  return voicings;
}

function* choicesOf(pool: readonly number[], count: number, from = 0): Generator<number[]> {
  if (count === 0) yield [];
  else {
    // Going on from at + 1 gives each set once and in rising order, which costOf needs for its
    // gaps and its span.
    for (let at = from; at < pool.length; at += 1) {
      for (const rest of choicesOf(pool, count - 1, at + 1)) yield [pool[at] ?? 0, ...rest];
    }
  }
}

function costOf(notes: readonly number[], chord: PlayedChord, middle: number, last: readonly number[] | null): number {
  const third = thirdOf(chord);
  const sum = notes.reduce((total, note) => total + note, 0);
  let cost = Math.abs(sum / notes.length - middle) * 0.7;
  for (const tone of chord.tones) {
    if (notes.some((note) => note % 12 === tone)) continue;
    // Root and fifth can be missed cheaply: a C7 without G pays 5, without E it pays 30.
    cost += tone === chord.root || pitchClassOf(tone - chord.root) === 7 ? 5 : 30;
  }
  if (notes.filter((note) => note % 12 === third).length > 1) cost += 5;
  for (const [at, note] of notes.slice(1).entries()) {
    const gap = note - (notes[at] ?? 0);
    if (gap === 1) cost += 9;
    if (gap < 3 && note < 60) cost += 5;
    if (gap > 9) cost += gap - 9;
  }
  cost += Math.max((notes.at(-1) ?? 0) - (notes[0] ?? 0) - 14, 0);
  if (last) cost += notes.reduce((total, note, at) => total + Math.abs(note - (last[at] ?? 0)), 0) * 0.8;
  return cost;
}

function thirdOf({ tones, root }: PlayedChord): number | null {
  if (tones.length < 3) return null;
  // With tones 0, 2, 4, 7 over root 0 the second entry is a second, so the third is at index 2.
  const hasSecond = tones.length === 4 && pitchClassOf((tones[1] ?? 0) - root) === 2;
  return tones[hasSecond ? 2 : 1] ?? null;
}

const STRINGS = [40, 45, 50, 55, 59, 64];

/** A guitarist's chord: the lowest fret on each string that belongs to it, above the bass; null is not struck. */
export function fretChord({ bass, root, tones }: PlayedChord, capo: number): (number | null)[] {
  const strings = STRINGS.map((open) => open + capo);
  const fret = (open: number, wanted: readonly number[]) =>
    [0, 1, 2, 3, 4].map((step) => open + step).find((pitch) => wanted.includes(pitch % 12)) ?? null;
  // Only the three lowest strings may carry the bass. For C major without a capo the first string
  // has no C up to fret 4, the next has 48 at fret 3, and the result is null, 48, 52, 55, 60, 64.
  const withBass = strings.findIndex((open, at) => at < 3 && fret(open, [bass]) !== null);
  const from = withBass >= 0 ? withBass : strings.findIndex((open) => fret(open, [root]) !== null);
  return strings.map((open, at) => {
    if (at < from) return null;
    return at === from ? (fret(open, [bass]) ?? fret(open, [root])) : fret(open, tones);
  });
}
