/*
 * Checks that bracketed words stay together as one run, whatever the nesting, the kind of bracket
 * or the white space between them.
 */
import { expect, it } from 'vitest';
import { songTitleGroups } from './title-runs';

// In 'x (y ( z) w' the depth goes 1, 2, 1 and never returns to 0, so the words held back come out
// singly.
it.each<[title: string, runs: string[]]>([
  ['Morning Light (Acoustic Version)', ['Morning', 'Light', '(Acoustic Version)']],
  ['A (B [C] D) E', ['A', '(B [C] D)', 'E']],
  ['A (B C] D', ['A', '(B C]', 'D']],
  ['A (B C', ['A', '(B', 'C']],
  ['(A) B) C', ['(A)', 'B)', 'C']],
  ['(A B))C D', ['(A B))C', 'D']],
  ['x (y ( z) w', ['x', '(y', '(', 'z)', 'w']],
  [' A \t\u3000B\u00a0(C\n D) ', ['A', 'B', '(C D)']],
  [' ', []],
])('splits %j into %j', (title, runs) => expect(songTitleGroups(title)).toEqual(runs));
