/*
 * Chooses notes for each chord by trying every set of the wanted size within the range and keeping
 * the cheapest. The cost weighs register, missing tones, spacing and the distance from the chord
 * before, so the order of the chords matters.
 */
import { pitchClassOf } from '../../notes';
import type { PlayedChord } from '../../score';

/** The notes of each chord in turn, moving as little as the harmony allows. */
export function voiceChords(chords: readonly PlayedChord[], voices: readonly number[]): Map<PlayedChord, number[]> {
  const [count = 3, low = 55, high = 74] = voices;
  const voicings = new Map<PlayedChord, number[]>();
  let last: readonly number[] | null = null;
  for (const chord of chords) {
    const pool: number[] = [];
    for (let pitch = low; pitch <= high; pitch += 1) if (chord.tones.includes(pitch % 12)) pool.push(pitch);
    let best: number[] = [];
    let bestCost = Number.POSITIVE_INFINITY;
    for (const notes of choicesOf(pool, count)) {
      const cost = costOf(notes, chord, (low + high) / 2, last);
      // On a tie the earlier choice stays. If the pool holds fewer notes than `count`, there are
      // no choices and the voicing is empty.
      if (cost < bestCost) [best, bestCost] = [notes, cost];
    }
    voicings.set(chord, best);
    last = best;
  }
  return voicings;
}

/**
 * Picks without repeats and keeps the pool's order, so each choice rises from low to high, as the
 * gaps in `costOf` require.
 */
function* choicesOf(pool: readonly number[], count: number, from = 0): Generator<number[]> {
  if (count === 0) yield [];
  else {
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
    // The root or fifth may be left out cheaply, for 5; losing another tone costs 30.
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
  // Compares voice by voice: moving 60, 64, 67 to 60, 65, 69 adds 3 * 0.8 = 2.4.
  if (last) cost += notes.reduce((total, note, at) => total + Math.abs(note - (last[at] ?? 0)), 0) * 0.8;
  return cost;
}

function thirdOf({ tones, root }: PlayedChord): number | null {
  if (tones.length < 3) return null;
  // In a chord of four tones whose second lies a whole tone above the root, the third comes one
  // place later.
  const hasSecond = tones.length === 4 && pitchClassOf((tones[1] ?? 0) - root) === 2;
  return tones[hasSecond ? 2 : 1] ?? null;
}
