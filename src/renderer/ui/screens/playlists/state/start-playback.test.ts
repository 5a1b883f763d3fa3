/*
 * Runs the store's startPlayback against a rig whose bridge answers in place of the main process,
 * and checks three things: which calls went out, what the operator was asked or told, and whether
 * the shell moved to the presenter. Each test opens a one-slide playlist first and may override
 * single answers to force a refusal or a failure.
 */
import { expect, it } from 'vitest';
import { NOTICES, STOP_AND_START } from '../copy';
import { createRig } from '../testing/rig';

const issue = { slideId: 'a', position: 0, title: '', status: 'missing', reason: 'File not found on disk' } as const;
/**
 * Another playlist than the one opened below, so that starting it counts as a replacement and has
 * to be agreed to.
 */
const onAir = { playlistId: 'evening', currentSlideId: null, currentGroupId: null };

async function openSunday(answers: Parameters<typeof createRig>[1] = {}) {
  const rig = createRig(
    { sunday: [{ id: 'a' }] },
    {
      'pl:mark-played': () => undefined,
      'playback:start': () => ({ success: true }),
      'playback:play': () => ({ success: true }),
      ...answers,
    },
  );
  // Without an open playlist startPlayback returns before it calls anything.
  await rig.store.openEditor('sunday');
  return rig;
}

it('plays the open playlist and shows the presenter', async () => {
  const { store, bridge, shell } = await openSunday();
  await store.startPlayback();
  expect(bridge.calls('playback:start')).toEqual([[{ playlistId: 'sunday' }]]);
  expect(shell.navigateTo).toHaveBeenCalledWith('playback');
});

it('takes a double press for one', async () => {
  const { store, bridge } = await openSunday();
  await Promise.all([store.startPlayback(), store.startPlayback()]);
  expect(bridge.calls('playback:start')).toHaveLength(1);
  // Once the first run has ended, a further press starts again: the guard covers only a run under
  // way.
  await store.startPlayback();
  expect(bridge.calls('playback:start')).toHaveLength(2);
});

it('asks of slides that can’t play, and then of what is on air: no starts nothing', async () => {
  const issues = { valid: false, issues: [{ ...issue, cloudBacked: false, refindable: false }] };
  const { store, bridge } = await openSunday({ 'pl:validate': () => issues });
  store.setState({ onAir });
  const asked: unknown[] = [];
  // In pairs, one for each press: true and false end the first press at the second question, true
  // and true carry the second through.
  const answers = [true, false, true, true];
  store.question.state.subscribe((question) => {
    if (!question) return;
    asked.push(question.title);
    // The answer waits for a microtask, so that the question isn't settled from within the very
    // notification that announces it.
    queueMicrotask(() => store.question.answer(answers.shift() ?? false));
  });
  await store.startPlayback();
  expect(bridge.calls('playback:start')).toEqual([]);
  expect(bridge.calls('pl:mark-played')).toEqual([]);
  await store.startPlayback();
  expect(asked).toEqual(['Unavailable Slides', STOP_AND_START.title, 'Unavailable Slides', STOP_AND_START.title]);
  expect(bridge.calls('playback:start')).toEqual([[{ playlistId: 'sunday', confirmed: true }]]);
});

// A refusal shows its own error. A rejected start loses it, so "x" is told as "unknown", while a
// failed play keeps "No device".
it.each([
  [
    { 'playback:start': () => ({ success: false, error: 'Playlist has no slides' }) },
    `${NOTICES.startFailed}Playlist has no slides`,
  ],
  [{ 'playback:start': () => Promise.reject(new Error('x')) }, `${NOTICES.startFailed}unknown`],
  [{ 'playback:play': () => Promise.reject(new Error('No device')) }, `${NOTICES.playFailed}No device`],
] as const)('stays in the editor and says why when it can’t play', async (answers, message) => {
  const { store, shell, told } = await openSunday(answers);
  await store.startPlayback();
  expect(told()).toEqual([message]);
  expect(shell.navigateTo).not.toHaveBeenCalled();
});
