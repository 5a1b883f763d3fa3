/*
 * Checks which outputs the audio menus offer and that no series of choices breaks the routing. Two
 * tables pin exact menus and the places of separate vocals. A property test then walks through
 * random choices, resolving the routing before and after each, and compares the two with what the
 * step says it changed. The helpers at the end turn random numbers into such steps.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { sameOutputs } from '../../../../../../engine/bus/channel-map';
import { resolveRouting } from '../../../../../../engine/bus/routing/resolve-routing';
import { songOutputLayout } from '../../../../../../engine/song/routing/song-output-layout';
import { type AudioRig, STANDARD_RIG } from '../../../../../../shared/settings/rigs';
import {
  MAIN_MENU,
  MONITOR_MENU,
  menuChoices,
  type OutputChoice,
  ownVocals,
  SONG_MAIN_MENU,
  sendChoices,
  withSend,
} from './choices';
import { SEND_GROUPS } from './copy';
import { outputRows } from './output-rows';

const INTERFACE: AudioRig = { ...STANDARD_RIG, layout: 'interface' };
/**
 * Writes a menu as one line: a pair as 1-2, a single output as 1, an empty choice as none.
 */
const words = (choices: readonly OutputChoice[]) => choices.map((choice) => choice.join('-') || 'none').join(' ');

// On 8 outputs the monitor menu offers 3-4 and the main menus leave it out; on 3 outputs, output 3
// is in all but the send menu.
it.each([
  [3, '1-2 1 2 3', '1-2 1 2 3', 'none 3', '1 2 3'],
  [4, '1-2 1 2', '1-2 1 2', 'none 3-4 3 4', '1 2'],
  [8, '1-2 5-6 7-8 1 2 5 6 7 8', '1-2 5-6 7-8 1 2 5 6 7 8', 'none 3-4 5-6 7-8 3 4 5 6 7 8', '1 2 5 6 7 8'],
])('offers on %i outputs what leaves the click its own', (outputs, main, songMain, monitor, send) => {
  expect(words(menuChoices(MAIN_MENU, INTERFACE, outputs))).toBe(main);
  expect(words(menuChoices(SONG_MAIN_MENU, INTERFACE, outputs))).toBe(songMain);
  expect(words(menuChoices(MONITOR_MENU, INTERFACE, outputs))).toBe(monitor);
  expect(sendChoices('drums', INTERFACE, outputs).join(' ')).toBe(send);
});

// Null means there is no place for separate vocals. A main on 5 and 6 can be parted, main on 5 and
// vocals on 6; a main on 5 alone can't.
it.each<[rig: Partial<AudioRig>, outputs: number, own: object | null]>([
  [{}, 1, null],
  [{}, 2, { vocals: 2, main: 1 }],
  [{ layout: 'split' }, 2, null],
  [{ layout: 'interface', main: [5, 6], songMain: [5, 6] }, 8, { vocals: 6, main: 5 }],
  [{ layout: 'interface', main: [5], songMain: [5] }, 8, null],
  // The click plays where the main does, since the songs have left it: the vocals would be heard over it.
  [{ layout: 'interface', monitor: [1, 2], songMain: [3, 4] }, 4, null],
])('gives the vocals of %j on %i outputs %j', (rig, outputs, own) => {
  expect(ownVocals({ ...STANDARD_RIG, ...rig }, outputs)).toEqual(own);
});

/** One choice after another, as somebody tries the menus: each number picks a menu and one of its entries. */
const walks = fc.record({
  outputs: fc.integer({ min: 3, max: 12 }),
  mono: fc.boolean(),
  picks: fc.array(fc.tuple(fc.nat(), fc.nat()), { maxLength: 12 }),
});

it('silences no click and drops no send by any choice, and each is heard where it says', () => {
  fc.assert(
    fc.property(walks, ({ outputs, mono, picks }) => {
      let rig = INTERFACE;
      for (const [which, entry] of picks) {
        const before = resolveRouting(rig, outputs, mono);
        const step = choose(rig, outputs, which, entry);
        rig = step.rig;
        const after = resolveRouting(rig, outputs, mono);

        // A click that was heard must still be heard, unless the step chose no outputs for it.
        if (before.monitor && !step.silencesClick) expect(after.monitor).not.toBeNull();
        for (const group of Object.keys(before.sends)) {
          if (group !== step.group) expect(after.sends[group]).toBe(before.sends[group]);
        }
        // Only the rows for the uses that the step names are searched. They may list further
        // outputs, but the chosen ones must be among them.
        const heard = outputRows(after, rig.layout, outputs).filter(({ use }) => step.uses.includes(use));
        if (step.choice) expect(heard.flatMap((row) => row.outputs)).toEqual(expect.arrayContaining([...step.choice]));

        // What the song's sound really does on the device: the click alone where it plays, but for a main that songs have left.
        const layout = songOutputLayout(after);
        // Outputs count from 1 and the array from 0, so output 3 is at index 2. The comparison is
        // exact: a second sound on a click output fails it.
        for (const output of after.monitor ?? []) {
          expect(layout?.outputs[output - 1]).toEqual([{ channel: layout?.cueChannel, weight: 1 }]);
        }
      }
    }),
    { numRuns: 500 },
  );
});

interface Step {
  readonly rig: AudioRig;
  readonly uses: readonly string[];
  /**
   * Null when the step has no outputs to look for, as with the vocals or a send taken away.
   */
  readonly choice: readonly number[] | null;
  /**
   * The one send that this step may change; all others must stay as they were.
   */
  readonly group?: string;
  readonly silencesClick?: boolean;
}

const MENUS = [
  [MAIN_MENU, ['main', 'vocals']],
  [SONG_MAIN_MENU, ['main', 'songs']],
  [MONITOR_MENU, ['click']],
] as const;

function choose(rig: AudioRig, outputs: number, which: number, entry: number): Step {
  // Remainders 0 to 2 pick a menu. With 3 and 4 there is none, and the step goes on to the vocals
  // or a send: 7 tries the monitor menu, 8 the vocals, 9 a send.
  const menu = MENUS[which % 5];
  if (menu) {
    const [questions, uses] = menu;
    const choices = menuChoices(questions, rig, outputs);
    // The remainder brings any number into the menu. An empty menu yields undefined, and the step
    // then leaves the rig alone.
    const choice = choices[entry % choices.length];
    if (!choice) return { rig, uses: [], choice: null };
    const change = questions.change(choice, rig, resolveRouting(rig, outputs, false));
    return { rig: { ...rig, ...change }, uses, choice, silencesClick: sameOutputs(choice, []) };
  }
  if (which % 5 === 3) {
    // Separate vocals are tried only where the rig has a place for them; otherwise the step sets
    // them to the main.
    const isOwn = entry % 2 === 0 && ownVocals(rig, outputs) !== null;
    return { rig: { ...rig, vocals: isOwn ? 'own' : 'main' }, uses: ['vocals'], choice: null };
  }
  const group = SEND_GROUPS[entry % SEND_GROUPS.length]?.id ?? 'drums';
  const choices = sendChoices(group, rig, outputs);
  const output = choices[entry % choices.length] ?? null;
  return { rig: withSend(rig, group, output), uses: ['desk'], choice: output === null ? null : [output], group };
}
