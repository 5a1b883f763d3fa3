/*
 * Runs the held disk on real files in a temporary folder, to pin down which paths it removes,
 * which it refuses and when a copy set aside may go. Every test gets a fresh root with a downloads
 * folder and one for pulled media, and can replace single disk calls to bring about a failure.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createNodeFsPort } from '../../host/disk/node-ports';
import type { DownloadDisk } from '../ports';
import { createHeldDisk } from './held-disk';

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'held-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  mkdirSync(join(root, 'profile/downloads/stock'), { recursive: true });
  mkdirSync(join(root, 'profile/own'));
});

const file = (...path: string[]) => {
  const full = join(root, ...path);
  writeFileSync(full, 'x');
  return full;
};
/**
 * The changes are spread last, so a call given here replaces the real one while the others still
 * reach the disk.
 */
const heldDisk = (changes: Partial<DownloadDisk> = {}) =>
  createHeldDisk({
    disk: { ...createNodeFsPort(), ...changes },
    downloadsRoot: join(root, 'profile/downloads'),
    ownMedia: { copies: join(root, 'profile/copies'), pulled: join(root, 'profile/own') },
    nowMs: () => 1,
    log: createRecordingLog(),
  });

it('removes what lies in its folders, also by the link that stands where the profile was', async () => {
  // The path through before leads to the same files but doesn't begin with the downloads root, so
  // comparing path text alone wouldn't recognise it.
  symlinkSync(join(root, 'profile'), join(root, 'before'));
  const held = heldDisk();
  const paths = [file('profile/downloads/stock/a'), file('before/downloads/stock/b'), file('profile/own/c')];
  paths.forEach(held.removePath);
  expect(paths.map((path) => existsSync(path))).toEqual([false, false, false]);
  // The file is gone from its path at once, but .removed may be emptied only later, hence the
  // wait.
  await vi.waitFor(() => expect(readdirSync(join(root, 'profile/downloads/.removed'))).toEqual([]));
});

// The hard cases are the root itself and downloads-too, which begins with the same text. join
// resolves the dots, so the third path arrives as profile/elsewhere, beside the root.
it.each(['elsewhere', 'profile/downloads', 'profile/downloads/../elsewhere', 'profile/downloads-too'])(
  'never removes %s',
  (path) => {
    // The downloads root exists as a folder already, so no file can be written at that path.
    if (path !== 'profile/downloads') file(path === 'elsewhere' ? path : join(path));
    expect(() => heldDisk().removePath(join(root, path))).toThrow('outside');
    expect(existsSync(join(root, path))).toBe(true);
  },
);

it('makes room on a disk that has none left to move a file aside', () => {
  const full = () => {
    throw Object.assign(new Error('no space left on device'), { code: 'ENOSPC' });
  };
  const path = file('profile/downloads/stock/a');
  // Making a folder fails as on a full disk, yet the file must still go: deleting it is what frees
  // the space.
  heldDisk({ mkdirRecursive: full }).removePath(path);
  expect(existsSync(path)).toBe(false);
});

it('keeps what stands aside while it is the only copy', () => {
  const held = heldDisk();
  const path = join(root, 'profile/downloads/stock/a');
  const [aside, temp] = [file('profile/downloads/stock/a.old'), file('profile/downloads/stock/a.tmp')];
  held.deleteScratchSiblings(path);
  // With no file at a, a.old may be the last copy and stays, while a.tmp goes. Once a is written,
  // the same call removes a.old too.
  expect([aside, temp].map((one) => existsSync(one))).toEqual([true, false]);
  file('profile/downloads/stock/a');
  held.deleteScratchSiblings(path);
  expect(existsSync(aside)).toBe(false);
});
