/*
 * Runs the licence line through one file per case: the number comes out trimmed, and the feature,
 * a number that isn't blank and a store file that is here must all hold, else the answer is null.
 */
import { expect, it } from 'vitest';
import { createLicenceGate } from './licence';

const licensed = { localPath: '/media/a', productId: 'product', accessType: 'store' } as const;

it.each([
  ['the number without its spaces', ['ccli-license'], ' 123 ', licensed, 'CCLI # 123'],
  ['nothing without the feature', ['key-tempo-control'], '123', licensed, null],
  ['nothing for a number of spaces', ['ccli-license'], '  ', licensed, null],
  ['nothing over stock', ['ccli-license'], '123', { ...licensed, accessType: 'stock' } as const, null],
  ['nothing over a file that is not here', ['ccli-license'], '123', null, null],
])('shows %s', (_line, plugins, number, file, line) => {
  const gate = createLicenceGate({ plugins, licenceNumber: () => number, fileOf: () => file });
  expect(gate.ccliOverlayTextFor({ fileId: 'a' })).toBe(line);
});
