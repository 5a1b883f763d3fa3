/*
 * Checks the "What goes where" table and the list of problems against the real routing. Each case
 * lays a partial rig over the standard one, resolves it for a number of outputs and compares both
 * results from the same channel map, so a change to the routing can fail here as well as one to
 * the rows or the wording.
 */
import { expect, it } from 'vitest';
import { resolveRouting } from '../../../../../../engine/bus/routing/resolve-routing';
import { type AudioRig, STANDARD_RIG } from '../../../../../../shared/settings/rigs';
import { outputRows } from './output-rows';
import { problemsOf } from './status';

/**
 * Flattens each row to one string, in which the brackets hold the outputs with a tone button:
 * "[1,2]" for two, "[]" for none.
 */
const table = (rig: AudioRig, outputs: number) => {
  const map = resolveRouting(rig, outputs, false);
  return {
    rows: outputRows(map, rig.layout, outputs).map(({ label, title, tones }) => `${label}: ${title} [${tones}]`),
    problems: problemsOf(map, rig.layout, outputs),
  };
};

/**
 * The main row has this title once a click, a vocals channel or a send plays; with none of them it
 * is "Everything".
 */
const CLICK_OFF = 'The click is off because';
const BAND = 'The band and everything else';

// In the case with four sends, Drums stands before Bass because titles follow SEND_GROUPS and not
// the rig's keys, and output 6 stays unused because "brass" is no group there. In the last case
// main and click share outputs 1 and 2: the main row comes first and takes both tones, which
// leaves the click's row with none.
it.each<[rig: Partial<AudioRig>, outputs: number, rows: readonly string[], problem?: string]>([
  [{}, 2, ['Outputs 1 and 2: Everything [1,2]']],
  [{}, 1, ['Output 1: Everything [1]']],
  [{}, 10, ['Outputs 1 and 2: Everything [1,2]', 'Outputs 3 to 10: Not used []']],
  [{ vocals: 'own' }, 2, [`Output 1: ${BAND} [1]`, 'Output 2: Vocals [2]']],
  [{ layout: 'split' }, 2, [`Output 1 (left): ${BAND} [1]`, 'Output 2 (right): Click and count-in [2]']],
  [{ layout: 'split' }, 1, ['Output 1 (left): Everything [1]'], `${CLICK_OFF} this device has only one output.`],
  [
    { layout: 'interface', monitor: [5] },
    6,
    [
      `Outputs 1 and 2: ${BAND} [1,2]`,
      'Outputs 3 and 4: Not used []',
      'Output 5: Click and count-in [5]',
      'Output 6: Not used []',
    ],
  ],
  [
    { layout: 'interface', sends: { keyboard: 7, bass: 5, drums: 5, brass: 6 } },
    10,
    [
      `Outputs 1 and 2: ${BAND} [1,2]`,
      'Outputs 3 and 4: Click and count-in [3,4]',
      'Output 5: Drums, Bass [5]',
      'Output 6: Not used []',
      'Output 7: Keyboard [7]',
      'Outputs 8 to 10: Not used []',
    ],
  ],
  [{ layout: 'interface' }, 2, ['Outputs 1 and 2: Everything [1,2]'], 'This device has too few outputs'],
  [
    { layout: 'interface', monitor: [2, 3] },
    4,
    ['Outputs 1 and 2: Everything [1,2]', 'Outputs 3 and 4: Not used []'],
    `${CLICK_OFF} outputs 1 and 2 carry what the congregation hears.`,
  ],
  [
    { layout: 'interface', sends: { drums: 4 } },
    4,
    [`Outputs 1 and 2: ${BAND} [1,2]`, 'Outputs 3 and 4: Click and count-in [3,4]'],
    "Drums isn't sent: its output carries the click.",
  ],
  [
    { layout: 'interface', monitor: [] },
    4,
    ['Outputs 1 and 2: Everything [1,2]', 'Outputs 3 and 4: Not used []'],
    `${CLICK_OFF} no outputs are chosen`,
  ],
  [
    { layout: 'interface', monitor: [1, 2], songMain: [3, 4], vocals: 'main' },
    4,
    [
      'Outputs 1 and 2: Everything but multitrack songs [1,2]',
      'Outputs 1 and 2: Click and count-in []',
      'Outputs 3 and 4: Multitrack songs [3,4]',
    ],
  ],
])('tells of %j on %i outputs what goes where', (rig, outputs, rows, problem) => {
  const shown = table({ ...STANDARD_RIG, ...rig }, outputs);
  expect(shown.rows).toEqual(rows);
  // A case without a problem expects an empty list, and one with a problem expects exactly one
  // entry that contains the given part.
  expect(shown.problems).toEqual(problem ? [expect.stringContaining(problem)] : []);
});
