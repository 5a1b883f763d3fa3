/*
 * Pins down, as tables, which arm the banner and the wall choose for an update state, when a
 * manual link is offered, and how a system version is worded. Only the pure functions are called,
 * without a rendered view.
 */
import { expect, it } from 'vitest';
import type { UpdateState } from '../../../../shared/ipc/update';
import { updateState } from '../testing/update-state';
import { bannerArmOf, manualUrlOf, osFloorLine, wallArmOf } from './update-facts';

const lastError = { message: 'No', detail: '', timestamp: 0 };
const osFloor = { platform: 'darwin', required: '12.0', running: '11.7.11' };
const downloadUrl = 'https://www.lumaret.example';

// A progress of 0 counts as not begun and stays 'available', while 37 is 'downloading'. The error
// row is dismissed and still shows, and 'update-required' silences the banner even with an error.
it.each<[Partial<UpdateState>, isDismissed: boolean, arm: string | null]>([
  [{ state: 'update-available', downloadProgress: 0 }, false, 'available'],
  [{ state: 'update-available', downloadProgress: 37 }, false, 'downloading'],
  [{ state: 'update-available', osFloor }, false, 'os-floor'],
  [{ state: 'downloaded' }, false, 'ready'],
  [{ state: 'downloaded' }, true, null],
  [{ state: 'up-to-date' }, false, null],
  [{ state: 'up-to-date', lastError }, true, 'error'],
  [{ state: 'update-required', lastError }, false, null],
])('the banner for %o, dismissed %s, is %s', (update, isDismissed, arm) => {
  expect(bannerArmOf(updateState(update), isDismissed)).toBe(arm);
});

// Each row has a download URL, so a null link comes from the arm alone. The last row sets three
// causes at once to fix their order: the system floor wins.
it.each<[Partial<UpdateState>, arm: string, offersLink: boolean]>([
  [{}, 'downloading', true],
  [{ downloadProgress: 5 }, 'downloading', false],
  [{ updateDownloaded: true }, 'ready', false],
  [{ lastError }, 'error', true],
  [{ lastError, cannotUpdateInPlace: true }, 'wrong-folder', true],
  [{ osFloor, lastError, cannotUpdateInPlace: true }, 'os-floor', false],
])('the wall for %o is %s, with a link by hand: %s', (more, arm, offersLink) => {
  const update = updateState({ state: 'update-required', downloadUrl, ...more });
  expect([wallArmOf(update), manualUrlOf(update)]).toEqual([arm, offersLink ? downloadUrl : null]);
});

// One trailing '.0' is cut for macOS, so 14.0.0 reads 14.0. On Windows the third part is the
// build, and without it the version stands as it is.
it.each([
  ['darwin', '14.0.0', 'This Mac is running macOS 14.0,'],
  ['win32', '10.0.19045', 'This computer is running Windows 10 build 19045,'],
  ['win32', '10.0', 'This computer is running Windows 10.0,'],
  ['linux', '6.1', 'This computer is running 6.1,'],
])('names the system %s %s', (platform, running, sentence) => {
  expect(osFloorLine('2.1.0', { platform, required: '12.0', running })).toContain(sentence);
});
