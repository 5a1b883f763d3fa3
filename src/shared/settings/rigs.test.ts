/*
 * Checks that each bad field of a stored rig falls back alone, leaving its neighbours as stored.
 */
import { expect, it } from 'vitest';
import { readRig } from './rigs';

const DEFAULT = { layout: 'standard', monitor: [3, 4], sends: {}, main: [1, 2], songMain: [1, 2], monitorLevel: 100 };

// The pair [4, 3] is sorted, and songMain follows it when it has no valid value of its own. [2, 2]
// shrinks to one output, so it is refused.
it.each([
  [null, {}],
  [
    { layout: 'split', monitor: [], vocals: 'main' },
    { layout: 'split', monitor: [], vocals: 'main' },
  ],
  [{ layout: 'wide', monitor: [1.5], vocals: 'x', sends: [1] }, {}],
  [{ main: [4, 3] }, { main: [3, 4], songMain: [3, 4] }],
  [{ main: [2, 2], songMain: [5] }, { songMain: [5] }],
  [{ main: [0, 1] }, {}],
  [{ main: [1, 2, 3] }, {}],
  [{ sends: { drums: 5.5, bass: 6 }, monitorLevel: 140 }, { sends: { bass: 6 } }],
  [{ monitorLevel: -3 }, { monitorLevel: 0 }],
  [{ monitorLevel: 62.6 }, { monitorLevel: 63 }],
])('reads the rig %o field by field', (stored, fields) => {
  expect(readRig(stored)).toEqual({ ...DEFAULT, ...fields });
});
