/*
 * Tests `carryOver` on random nested records, then on one worked example of a changed file.
 */
import fc from 'fast-check';
import { expect, it } from 'vitest';
import { carryOver } from './carry-over';
import type { JsonRecord } from './json';

/**
 * So few names make the records often share members, and `kind` or `file_id` can differ, which
 * replaces a nested record whole.
 */
const names = fc.constantFrom('kind', 'file_id', 'fit', 'a', 'constructor');
const { record } = fc.letrec<{ record: JsonRecord }>((tie) => ({
  record: fc.dictionary(names, fc.oneof(fc.nat(2), fc.constant([1]), tie('record')), { maxKeys: 4 }),
}));

it('makes of the record before the record after, and keeps what neither knows', () => {
  fc.assert(
    fc.property(record, record, fc.jsonValue(), (before, after, later) => {
      expect(carryOver(before, after, before)).toEqual(after);
      expect(carryOver(before, after, { ...before, later })).toEqual({ ...after, later });
      // Equal arguments leave nothing to write, so the stored record comes back as it was.
      expect(carryOver(after, after, before)).toEqual(before);
    }),
  );
});

it('drops what was said of a file that is no longer there', () => {
  // Only the stored record knows `preview` and `later`: the new `file_id` discards the first,
  // while `timing` is merged and keeps the second.
  const stored = { visual: { file_id: 'old', preview: 'old.jpg' }, timing: { rate: 1, later: 2 } };
  const before = { visual: { file_id: 'old' }, timing: { rate: 1 } };
  const after = { visual: { file_id: 'new' }, timing: { rate: 2 } };
  expect(carryOver(before, after, stored)).toEqual({ visual: { file_id: 'new' }, timing: { rate: 2, later: 2 } });
});
