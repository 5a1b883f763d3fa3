import { expect, test } from 'vitest';
import { bestSuggestions } from './suggestions';

test.each([
  ['wrod', ['prod', 'trod', 'wood', 'rod', 'word', 'Brod'], ['word', 'wood', 'prod', 'trod', 'rod']],
  ['teh', ['ten', 'eh', 'tea', 'the', 'tea', 'Eth'], ['the', 'Eth', 'ten', 'tea', 'eh']],
  ['halleluya', ['alleluia'], ['alleluia']],
])('of what is offered for %s, the likeliest comes first', (wrong, offered, best) => {
  expect(bestSuggestions(wrong, offered)).toEqual(best);
});
