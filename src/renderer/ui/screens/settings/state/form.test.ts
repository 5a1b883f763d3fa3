/*
 * Tests how settings are shown, stored and passed on, without drawing a page. `open` puts a form
 * store on a stored-settings double whose disk can be made full, with a mocked display mode and a
 * real question. Time is faked, because writes of one setting are paced and the tests must step
 * through the pauses. A choice shows at once, is then written, and only after a write that
 * succeeded do the service, the displays or the offer about songs follow.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Answers } from '../../../testing/test-bridge';
import { toasts } from '../../../window/toasts/toasts';
import { createQuestion } from '../../../window/tools/question';
import { settingOf } from '../facts/settings-form';
import { openStoredSettings } from '../testing/stored-settings';
import { createFormStore } from './form';

beforeEach(() => void vi.useFakeTimers());
// The toasts live in a store that the tests share, so they are emptied for the next one's count.
afterEach(() => {
  vi.useRealTimers();
  toasts.setState([], true);
});

function open(stored: Readonly<Record<string, unknown>> = {}, answers: Answers = {}) {
  const opened = openStoredSettings(stored, answers);
  const displayMode = { apply: vi.fn(async () => undefined) };
  const question = createQuestion();
  const form = createFormStore({ api: opened.bridge.api, displayMode, question });
  // `writes` is a function, so it counts the calls made up to the moment it is asked.
  return { ...opened, form, displayMode, question, writes: () => opened.bridge.calls('store:set') };
}

it('stores a drag a few times a second, its last step always', async () => {
  const { form, file, writes } = open();
  // 40 steps of 25 ms make one second. With a pause of 250 ms between writes that comes to about
  // five, well under one for each step.
  for (let level = 21; level <= 60; level += 1) {
    void form.choose('defaultServiceMusicLevel', level);
    await vi.advanceTimersByTimeAsync(25);
  }
  // The last step may still be waiting for its turn when the loop ends.
  await vi.runAllTimersAsync();
  expect(writes().length).toBeGreaterThan(2);
  expect(writes().length).toBeLessThan(7);
  expect(file.get('audio.defaultServiceMusicLevel')).toBe(60);
});

it('keeps what is changed while the settings are being read', async () => {
  const { form } = open({ 'lyrics.linesPerPage': 2, 'lyrics.chordMode': 'inline' });
  const loading = form.load();
  // Chosen before the read is through. That closes the pending read of this setting alone, so the
  // stored 'inline' is dropped while the lines per page still arrive.
  void form.choose('chordMode', 'corner');
  await loading;
  expect(settingOf(form.getState(), 'chordMode')).toBe('corner');
  expect(settingOf(form.getState(), 'lyricLinesPerPage')).toBe(2);
});

it('puts the stored value back when a change can’t be saved, and says so once', async () => {
  const { form, disk } = open({ 'audio.talkPadLevel': 30 });
  await form.load();
  disk.isFull = true;
  // Chosen in one go, with no wait between them. A failed write keeps quiet if a later choice has
  // come meanwhile; the last one tells, then reads 30 back from the file.
  for (const level of [31, 32, 33, 34]) void form.choose('talkPadLevel', level);
  await vi.advanceTimersByTimeAsync(1000);
  expect(settingOf(form.getState(), 'talkPadLevel')).toBe(30);
  expect(toasts.getState().map(({ kind, message }) => [kind, message])).toEqual([
    ['error', 'That change couldn’t be saved because the disk is full.'],
  ]);
});

it('keeps what was typed when it can’t be saved, and stores it with the next edit', async () => {
  const { form, file, disk } = open({ 'ccli.licenseNumber': '1' });
  await form.load();
  disk.isFull = true;
  // Typed text is not read back after a failure, or the customer would lose it. It stays in the
  // form, and the next edit stores it whole.
  await form.choose('ccliLicenceNumber', '123456');
  expect(settingOf(form.getState(), 'ccliLicenceNumber')).toBe('123456');
  disk.isFull = false;
  void form.choose('ccliLicenceNumber', '1234567');
  await vi.runAllTimersAsync();
  expect(file.get('ccli.licenseNumber')).toBe('1234567');
});

it('has a running service follow a pad’s level and the choice of displays once they are stored', async () => {
  const { form, bridge, disk, displayMode } = open();
  await form.choose('linkPadLevel', 70);
  await form.choose('talkPadLevel', null);
  await form.choose('forceDualOutput', true);
  expect(bridge.calls('playback:set-pad-level')).toEqual([
    [{ purpose: 'link', level: 70 }],
    [{ purpose: 'talk', level: null }],
  ]);
  expect(displayMode.apply).toHaveBeenCalledOnce();
  disk.isFull = true;
  // This write fails, so what follows a stored choice isn't reached and `apply` stays at its one
  // call.
  void form.choose('forceDualOutput', false);
  await vi.runAllTimersAsync();
  expect(displayMode.apply).toHaveBeenCalledOnce();
});

it('offers to bring the songs already here into line, for the last choice alone', async () => {
  const offers = {
    light: { songs: 3, bytes: 1.5e9 },
    full: { songs: 1, bytes: 0 },
  };
  const { form, bridge, question } = open({}, { 'full-mix:offer': (to) => offers[to], 'full-mix:take-offer': () => 3 });
  await form.choose('songDownloads', 'full');
  await vi.waitFor(() => expect(question.state.getState()?.message).toMatch(/^1 song already downloaded\. They/));
  void form.choose('songDownloads', 'light');
  // The second choice waits out the 250 ms since the first write, so 300 ms bring it to its
  // question.
  await vi.advanceTimersByTimeAsync(300);
  expect(question.state.getState()?.message).toMatch(/^Frees about 1.5 GB from 3 songs\./);
  question.answer(true);
  // The answer counts for the question that is open now; the offer for 'full' is never taken.
  await vi.waitFor(() => expect(bridge.calls('full-mix:take-offer')).toEqual([['light']]));
});

it('offers nothing where no song would change', async () => {
  const { form, question } = open({}, { 'full-mix:offer': () => null });
  await form.choose('songDownloads', 'full');
  await vi.runAllTimersAsync();
  expect(question.state.getState()).toBeNull();
});
