/*
 * Checks how an arrangement is named after a look, and when a name counts as the look's own, both
 * regardless of case and outer spaces.
 */
import { expect, it } from 'vitest';
import { newArrangementName, sameArrangementName } from './arrangement-name';

// Numbers start at 2 and the first free one is taken, so a gap below 3 is filled. A blank look
// falls back to "Motion background" before the taken names are compared.
it.each<[look: string, taken: string[], name: string]>([
  ['Motion background', [], 'Motion background'],
  ['Motion background', ['Motion background'], 'Motion background 2'],
  ['Motion background', ['Motion background', 'Motion background 2'], 'Motion background 3'],
  ['Motion background', ['  motion BACKGROUND '], 'Motion background 2'],
  ['Standard background', ['Standard background', 'Standard background 3'], 'Standard background 2'],
  ['\u00a0 Standard background\n', ['Motion background'], 'Standard background'],
  ['   ', ['Motion background'], 'Motion background 2'],
])('names the arrangement of the look %j beside %j', (look, taken, name) =>
  expect(newArrangementName(look, taken)).toBe(name),
);

// An empty look stands for "Motion background" here too, and a numbered name is a different one.
it.each([
  [' motion background', '', true],
  ['Standard background', ' STANDARD background ', true],
  ['Standard background 2', 'Standard background', false],
])('%j is the name of the look %j: %j', (name, look, same) => expect(sameArrangementName(name, look)).toBe(same));
