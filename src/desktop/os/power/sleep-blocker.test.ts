/*
 * Checks that many wishes count as one for the keepers, and how a keeper behaves when its service
 * is there, absent or refusing. Wishes are counted at once, but keepers are asked later, in a
 * chain of promises. The tests therefore wait before they look at the log.
 */
import { expect, test, vi } from 'vitest';
import type { Bus } from '../d-bus/bus';
import type { X11Connection } from '../x11/connection';
import { holdScreenSaver } from '../x11/screen-saver';
import { askScreenSaver, createSleepBlocker } from './sleep-blocker';

test('keeps the displays awake from the first wish to the last', async () => {
  const log: string[] = [];
  const errors: unknown[] = [];
  const keeper = async () => {
    log.push('awake');
    return async () => log.push('free');
  };
  // A keeper that fails is reported and must not stop the others from being asked. It is asked
  // only once in this test, hence the single error at the end.
  const broken = () => Promise.reject(new Error('no such service'));
  const blocker = createSleepBlocker([broken, keeper], (error) => errors.push(error));

  const first = blocker.start();
  const second = blocker.start();
  expect(blocker.isStarted(first)).toBe(true);
  await vi.waitFor(() => expect(log).toEqual(['awake']));
  blocker.stop(first);
  // Stopping the same wish twice takes away nothing more: the second wish is still open and holds
  // the displays.
  blocker.stop(first);
  expect([blocker.isStarted(first), blocker.isStarted(second)]).toEqual([false, true]);
  // Lets the queued changes run, so that a release made too early would show in the log.
  await new Promise(setImmediate);
  expect(log).toEqual(['awake']);
  blocker.stop(second);
  await vi.waitFor(() => expect(log).toEqual(['awake', 'free']));

  // Over before the keeper was asked.
  blocker.stop(blocker.start());
  // Both queued changes find no open wish and the keepers free already, so nobody is asked and the
  // log stays as it was.
  await new Promise(setImmediate);
  expect(log).toEqual(['awake', 'free']);
  expect(errors).toHaveLength(1);
});

test("takes back the screen saver's own ticket", async () => {
  const calls: unknown[][] = [];
  const bus: Partial<Bus> = {
    call: async ({ member, args = [] }) => {
      calls.push([member, ...args]);
      // The answer to `Inhibit` is the ticket, and the same 77 has to come back in `UnInhibit`.
      return [77];
    },
  };
  const keep = askScreenSaver(
    async () => bus as Bus,
    () => 'Some App',
  );
  // The inner await asks and yields the release; the outer one calls it.
  await (await keep())();
  expect(calls).toEqual([
    ['Inhibit', 'Some App', 'Something is being shown'],
    ['UnInhibit', 77],
  ]);
});

test('asks no screen saver where there is none, and says so of one that refuses', async () => {
  const refusing = (error: string) => async () => ({ call: () => Promise.reject(new Error(error)) }) as unknown as Bus;
  const keepOver = (bus: () => Promise<Bus | null>) => askScreenSaver(bus, () => 'Some App')();
  await (await keepOver(async () => null))();
  // An unknown service counts as nobody to ask and gives a release that does nothing. Other
  // errors, such as AccessDenied below, are passed on.
  await (await keepOver(refusing('org.freedesktop.DBus.Error.ServiceUnknown: not provided')))();
  await expect(keepOver(refusing('org.freedesktop.DBus.Error.AccessDenied: '))).rejects.toThrow('AccessDenied');
});

test('holds back no blanking of an X server that has none', async () => {
  // The client answers through a callback with an error; holding must still resolve, with a
  // release that can be called.
  const require = (_name: string, answer: (error: Error) => void) => answer(new Error('extension not available'));
  const release = await holdScreenSaver(async () => ({ client: { require } }) as unknown as X11Connection)();
  await expect(release()).resolves.toBeUndefined();
});
