/*
 * Drives the keep-copy state through a test bridge with canned answers, and looks at the store,
 * the toasts and the calls that reached the bridge. One test walks through question and answer,
 * one through two ways of failing, and one through the end of a copying run that is pushed from
 * outside.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { KeepCopyState } from '../../../../../shared/ipc/user-media';
import { type Answers, createTestBridge } from '../../../testing/test-bridge';
import { dismissToast, toasts } from '../../../window/toasts/toasts';
import { createKeepCopy } from './keep-copy';

afterEach(() => {
  // The toasts live in a store shared by the tests; one left over would turn up in the next test's
  // told().
  for (const { id } of toasts.getState()) dismissToast(id);
});

const plan = { files: 3, bytes: 30, freeBytes: 1000, neededBytes: 60, enoughSpace: true };
const OFF: KeepCopyState = { on: false, copying: null, stopped: null };

/**
 * A test names only the answers it cares about: they are spread last and replace the defaults. The
 * setting is read only by tests that call follow.
 */
function open(answers: Answers, setting = OFF) {
  const bridge = createTestBridge({
    answers: {
      'store:get': () => null,
      'store:set': () => undefined as never,
      'user-media:keep-copy-state': () => setting,
      'user-media:unsaved-count': () => 2,
      'user-media:keep-copy-plan-on': () => plan,
      ...answers,
    },
  });
  const filesMoved = vi.fn(async () => undefined);
  const keepCopy = createKeepCopy({ api: bridge.api, filesMoved });
  const told = () => toasts.getState().map(({ message }) => message);
  return { bridge, keepCopy, filesMoved, told, state: keepCopy.state.getState };
}

it('asks what becomes of the files that are here already, and changes nothing without an answer', async () => {
  const { bridge, keepCopy, state } = open({ 'user-media:keep-copy-on': () => ({ on: true }) });
  await keepCopy.turn(true);
  expect(state().question?.words.choices).toHaveLength(2);
  await keepCopy.answer(null);
  // Null closes the question without a call; the same question then has to be asked anew before
  // true can go through.
  expect([state().question, bridge.calls('user-media:keep-copy-on')]).toEqual([null, []]);
  await keepCopy.turn(true);
  await keepCopy.answer(true);
  expect(bridge.calls('user-media:keep-copy-on')).toEqual([[true]]);
  expect([state().setting?.on, state().isIntroduced, state().isBusy]).toEqual([true, true, false]);
});

it.each<[string, Answers['user-media:keep-copy-on']]>([
  ['There is no longer room to copy your media.', () => ({ on: false, refused: 'not-enough-space' })],
  [
    'Keep a copy could not be changed.',
    () => {
      // Unlike the refusal above, which is a proper answer with its own message, this rejects and
      // ends in the general one.
      throw new Error('disk');
    },
  ],
])('stays off and says “%s”', async (message, answer) => {
  const { keepCopy, told, state } = open({ ...(answer && { 'user-media:keep-copy-on': answer }) });
  await keepCopy.turn(true);
  await keepCopy.answer(true);
  // Nothing was followed here, so the setting is still null and counts as off.
  expect([told(), state().setting?.on ?? false, state().isBusy]).toEqual([[message], false, false]);
});

it('reads the files anew once they have been copied, and counts those that are left', async () => {
  const copying = { done: 1, total: 3, paused: false };
  const { bridge, keepCopy, filesMoved, state } = open({}, { on: true, copying, stopped: null });
  const stop = keepCopy.follow();
  await vi.waitFor(() => expect(state().setting?.copying).toEqual(copying));
  // While copying runs, the count is 0 without asking, although the bridge would answer 2.
  expect([state().unsaved, filesMoved.mock.calls.length]).toEqual([0, 0]);
  bridge.push('user-media:keep-copy-changed', { on: true, copying: null, stopped: null });
  expect(filesMoved).toHaveBeenCalledOnce();
  // The end of copying calls filesMoved in place of a count, so the count has to be asked for
  // here.
  await keepCopy.countUnsaved();
  expect(state().unsaved).toBe(2);
  stop();
});
