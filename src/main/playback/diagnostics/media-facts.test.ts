/*
 * Builds the reader on a stubbed row and file system, then checks the size comparison, the header
 * text and that a failing port gives null instead of throwing.
 */
import { expect, it } from 'vitest';
import { createMediaFacts, type MediaFactsPorts, type MediaFactsRow } from './media-facts';

const held: MediaFactsRow = {
  extension: 'mp4',
  status: 'completed',
  variantId: 'live',
  localPath: '/media/film.mp4',
  totalBytes: 0,
  fileSize: 1000,
};

/**
 * The file measures 999 bytes unless a test replaces the port.
 */
const factsOf = (row: MediaFactsRow | null, fs: Partial<MediaFactsPorts['fs']> = {}) =>
  createMediaFacts({
    getRow: () => row,
    fs: { sizeOf: () => 999, readFirstBytes: () => new Uint8Array([0, 15, 255]), ...fs },
  });

// The served size goes before the listed one, but 0 counts as unknown: 0 and 1000 expect 1000, so
// 999 on disk is a mismatch. With either side unknown there is none.
it.each([
  ['as listed, where nothing was served', held, { bytesOnDisk: 999, expectedBytes: 1000, sizeMismatch: true }],
  ['as served', { ...held, totalBytes: 999 }, { bytesOnDisk: 999, expectedBytes: 999, sizeMismatch: false }],
  ['by nobody', { ...held, fileSize: null }, { bytesOnDisk: 999, expectedBytes: null, sizeMismatch: false }],
  ['but is not here', { ...held, localPath: '' }, { bytesOnDisk: null, expectedBytes: 1000, sizeMismatch: false }],
])('compares a file with its size %s', (_source, row, sizes) => {
  expect(factsOf(row).describe('film')).toEqual({ extension: 'mp4', status: 'completed', variantId: 'live', ...sizes });
});

// Each byte takes two digits: 0, 15 and 255 give 00, 0f and ff.
it("shows a file's first bytes", () => expect(factsOf(held).headerHex('film')).toBe('000fff'));

it('leaves out what fails', () => {
  const fail = () => {
    throw new Error('gone');
  };
  const broken = factsOf(held, { sizeOf: fail, readFirstBytes: fail });
  expect(broken.describe('film')).toMatchObject({ bytesOnDisk: null, sizeMismatch: false });
  expect(broken.headerHex('film')).toBeNull();
  const withoutRow = createMediaFacts({ getRow: fail, fs: { sizeOf: fail, readFirstBytes: fail } });
  expect([withoutRow.describe('film'), withoutRow.headerHex('film')]).toEqual([null, null]);
});
