/*
 * Checks both readings of one stored vocal level: the per cent as stored, and the gain for new
 * vocals.
 */
import { expect, it } from 'vitest';
import { newSlideVocalLevel, readVocalLevelPercent } from './default-vocal-level';

// Number(' ') is 0, so blank text has to be refused before conversion, or new vocals would start
// silent.
it.each<[stored: unknown, percent: number | null, level: number | null]>([
  [undefined, null, null],
  ['', null, null],
  [' ', null, null],
  ['loud', null, null],
  ['Infinity', null, null],
  [true, null, null],
  [[80], null, null],
  [100, 100, null],
  [150, 150, null],
  [' 80 ', 80, 0.8],
  [37.5, 37.5, 0.375],
  [0, 0, 0],
  [-10, -10, 0],
])('of %j reads %j per cent and starts new vocals at %j', (stored, percent, level) => {
  expect(readVocalLevelPercent(stored)).toBe(percent);
  expect(newSlideVocalLevel(stored)).toBe(level);
});
