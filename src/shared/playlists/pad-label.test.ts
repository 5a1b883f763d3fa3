/*
 * Checks the name and mode that `padLabelOf` derives from stored settings, including text that
 * doesn't parse.
 */
import { expect, it } from 'vitest';
import { padLabelOf } from './pad-label';

// An empty text counts as no settings and gives a hold, but a single space is parsed, fails and
// gives "Pad". A total of 0 falls back to 30 seconds, while 5 is raised to 10.
it.each([
  [null, 'Talk pad', { kind: 'hold' }],
  ['', 'Talk pad', { kind: 'hold' }],
  ['[]', 'Talk pad', { kind: 'hold' }],
  ['{"mode":"timed","totalTime":45}', 'Link pad', { kind: 'timed', seconds: 45 }],
  ['{"mode":"timed","totalTime":0,"purpose":"talk"}', 'Talk pad', { kind: 'timed', seconds: 30 }],
  ['{"mode":"timed","totalTime":"45"}', 'Link pad', { kind: 'timed', seconds: 30 }],
  ['{"mode":"timed","totalTime":5}', 'Link pad', { kind: 'timed', seconds: 10 }],
  ['{"mode":"hold","purpose":"link"}', 'Link pad', { kind: 'hold' }],
  ['{"mode":"later","purpose":"swell"}', 'Talk pad', { kind: 'hold' }],
  [' ', 'Pad', null],
  ['null', 'Pad', null],
  ['{', 'Pad', null],
])('reads the settings %s as a %s', (stored, name, mode) => {
  expect(padLabelOf(stored)).toEqual({ name, mode });
});
