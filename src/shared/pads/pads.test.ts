/*
 * Pins how a stored key and offset choose a pad, how `offsetOfPad` works back from a pad to the
 * offset, and what label a connector's stored settings give.
 */
import { expect, it } from 'vitest';
import { computeEffectivePadKey, offsetOfPad, PUBLISHED_PAD_KEYS } from './pad-key';
import { padLabelOf } from './pad-label';

// F#m has the relative major A, pitch 9; moved by 1 that is 10, Bb. H has no pitch, so it comes
// back as stored.
it.each<[string | null, number | null, string | null]>([
  ['Db', null, 'C#'],
  ['G#', 0, 'Ab'],
  ['Eb', 0, 'Eb'],
  ['Db', 2, 'Eb'],
  ['E', -1, 'Eb'],
  ['Am', 0, 'C'],
  ['Am', 2, 'D'],
  ['AM', 0, 'A'],
  ['F#m', 1, 'Bb'],
  ['Am7', 0, 'C'],
  ['H', 3, 'H'],
  [null, 1, null],
])('plays for %s, moved by %s, the published pad in %s', (key, offset, pad) => {
  expect(computeEffectivePadKey(key, offset, PUBLISHED_PAD_KEYS)).toBe(pad);
});

// Offsets take the shorter way round, from -6 to 5: Bb to C is wrap(0 - 10 + 6, 12) - 6 = 2.
it.each<[string | null, string | null, number | null]>([
  ['Bb', 'C', 2],
  ['C', 'Bb', -2],
  ['Am', 'C#', 1],
  ['H', 'C', null],
  ['C', null, null],
])('tells that %s is moved to play the pad in %s by %s', (key, pad, offset) => {
  expect(offsetOfPad(key, pad)).toBe(offset);
});

it('takes the first list that has the pitch, and there the slide’s own spelling', () => {
  expect(computeEffectivePadKey('Eb', 0, ['D#', 'Eb'])).toBe('Eb');
  expect(computeEffectivePadKey('Eb', 0, ['D#'], ['Eb'])).toBe('D#');
  expect(computeEffectivePadKey('Db', 0, ['C', 'G'], PUBLISHED_PAD_KEYS)).toBe('C#');
  expect(computeEffectivePadKey('Db', 0, ['C', 'G'])).toBe('Db');
  // No list has pitch 6, so the transposed key's own spelling is the answer.
  expect(computeEffectivePadKey('E', 2, ['C'])).toBe('Gb');
  expect(computeEffectivePadKey('Am', 0, [])).toBe('C');
  // Throws as soon as it is iterated, so the test fails if a list is read after an earlier one has
  // answered.
  const unread: Iterable<string> = {
    [Symbol.iterator]() {
      throw new Error('read');
    },
  };
  expect(computeEffectivePadKey('G', 1, ['G#'], unread)).toBe('G#');
});

// Times are held within 10 to 600 seconds, so -20 gives 10, while 0 or a text falls back to 30.
it.each<[unknown, object | null, string]>([
  [null, { kind: 'hold' }, 'Talk pad'],
  ['', { kind: 'hold' }, 'Talk pad'],
  ['[]', { kind: 'hold' }, 'Talk pad'],
  ['{"mode":"hold","purpose":"link"}', { kind: 'hold' }, 'Link pad'],
  ['{"mode":"timed","totalTime":45}', { kind: 'timed', seconds: 45 }, 'Link pad'],
  ['{"mode":"timed","totalTime":900,"purpose":"talk"}', { kind: 'timed', seconds: 600 }, 'Talk pad'],
  [{ mode: 'timed', totalTime: -20, purpose: 'walk-in' }, { kind: 'timed', seconds: 10 }, 'Link pad'],
  ['{"mode":"timed","totalTime":"45"}', { kind: 'timed', seconds: 30 }, 'Link pad'],
  ['{"mode":"timed","totalTime":0}', { kind: 'timed', seconds: 30 }, 'Link pad'],
  ['{"mode":"later","purpose":"swell"}', { kind: 'hold' }, 'Talk pad'],
  ['not json', null, 'Pad'],
  [' ', null, 'Pad'],
  ['null', null, 'Pad'],
  ['42', null, 'Pad'],
])('labels a pad stored as %j', (stored, mode, name) => {
  expect(padLabelOf(stored)).toEqual({ name, mode });
});
