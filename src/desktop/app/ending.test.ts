/*
 * Runs `createEnding` against ports that write into arrays, so that a test compares exactly what
 * reached the log and the message box. Apart from the first, the tests give a reason with
 * `because`, let `tell` finish, and look at what it left behind. The pause of 50 ms before the
 * browser's lines are read is real here.
 */
import { expect, test, vi } from 'vitest';
import { createEnding, type EndingPorts } from './ending';
import { PlainFailure } from './plain-failure';

function setUp(ports: Partial<EndingPorts> = {}) {
  const log: unknown[] = [];
  const boxes: unknown[] = [];
  const ending = createEnding({
    applicationName: () => 'Player',
    log: (reason) => log.push(reason),
    browserLines: () => [],
    canShowBox: async () => true,
    showMessageBox: async ({ message, detail }) => {
      boxes.push([message, detail]);
      return { response: 0 };
    },
    // A box that fails lands in the same array as the reasons, so it would break the exact
    // comparisons of `log`.
    report: (error) => log.push(['reported', error]),
    ...ports,
  });
  return { ending, log, boxes };
}

test('a run that ends as it should says nothing', async () => {
  const { ending, log, boxes } = setUp();
  await ending.tell();
  expect([log, boxes, ending.exitCode]).toEqual([[], [], 0]);
});

test('a failure is logged as it is, and its message told', async () => {
  const { ending, log, boxes } = setUp();
  const failure = new Error('No such brand');
  ending.because(failure);
  ending.because('It did not answer');
  await ending.tell();
  // The `Error` itself is logged, with its stack; only a `PlainFailure` is cut down to its
  // message.
  expect(log).toEqual([failure]);
  expect(boxes).toEqual([["Player can't go on", 'No such brand']]);
  expect(ending.exitCode).toBe(1);
});

test("the log has the browser's last lines, and the operator what they mean", async () => {
  const lines = ['[1:1:FATAL:zygote_host_impl_linux.cc(128)] No usable sandbox! If you are running on Ubuntu'];
  const { ending, log, boxes } = setUp({ browserLines: () => lines });
  ending.because(new PlainFailure('The browser ended before it opened a window'));
  await ending.tell();
  // A template joins an array with commas, so this equals the `join('\n')` of `tell` only while
  // `lines` has one entry.
  expect(log).toEqual(['The browser ended before it opened a window', `The browser's last lines:\n${lines}`]);
  expect(boxes).toEqual([[expect.any(String), expect.stringContaining('sudo apt-get install chromium-sandbox')]]);
});

test.each([
  ['without a display', { canShowBox: async () => false }, {}],
  ['who has been told', {}, { isTold: true }],
])('no box is shown to an operator %s', async (_, ports, options) => {
  const { ending, log, boxes } = setUp(ports);
  ending.because('There is no display', options);
  await ending.tell();
  expect([log, boxes, ending.exitCode]).toEqual([['There is no display'], [], 1]);
});

test('a box that nobody reads holds up nobody who wants the application gone, or open again', async () => {
  const { ending } = setUp({ showMessageBox: () => new Promise(() => undefined) });
  ending.because('It is over');
  const told = vi.fn();
  const telling = ending.tell().then(told);
  // 100 ms outlast the pause of 50 ms, so `tell` is waiting for the box by now.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(told).not.toHaveBeenCalled();
  ending.hurry();
  await telling;
});
