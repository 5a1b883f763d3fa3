/*
 * Checks the reader on files longer and shorter than the count, and on an empty one.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { readFirstBytes } from './first-bytes';

it('reads as much as the file has', () => {
  const folder = mkdtempSync(join(tmpdir(), 'bytes-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const firstOf = (text: string) => {
    writeFileSync(join(folder, 'media'), text);
    return readFirstBytes(join(folder, 'media'), 4)?.toString();
  };
  // The empty file gives null, which the optional call turns into `undefined`.
  expect([firstOf('<html>'), firstOf('mp'), firstOf('')]).toEqual(['<htm', 'mp', undefined]);
});
