/*
 * Tests the report to support from writing to its outcome. Time is faked, because a report shows
 * as being sent for at least 200 ms, however fast the answer is.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type Answers, createTestBridge } from '../../../testing/test-bridge';
import { toasts } from '../../../window/toasts/toasts';
import { sendingWords } from '../facts/report-progress';
import { createReportStore } from './report';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  toasts.setState([], true);
});

/**
 * The blanks around both fields are there on purpose: the message must keep them, the address must
 * lose them.
 */
function write(answer: NonNullable<Answers['diag:upload-now']>) {
  const bridge = createTestBridge({ answers: { 'diag:upload-now': answer } });
  const report = createReportStore(bridge.api);
  report.open();
  report.write({ message: ' The screen went black\n', replyTo: ' ann@church.example ' });
  return { bridge, report };
}

it('sends the message as typed, holds it meanwhile, and shows that it is being sent', async () => {
  const { bridge, report } = write(() => ({ success: true, progressId: '1' }));
  const sent = report.send();
  // `send` marks the report as being sent before it first waits, so this second send, the edit and
  // the close all come too late to change anything.
  void report.send();
  report.write({ message: 'other' });
  report.close();
  bridge.push('diag:upload-progress', { phase: 'uploading', bytesSent: 2_621_440, bytesTotal: 5e6, progressId: '1' });
  const { progress } = report.getState() ?? {};
  // 2,621,440 / 5,000,000 is 52 percent. The amounts count 1,048,576 bytes to the MB, which makes
  // 2.5 and 4.8.
  expect(progress && sendingWords(progress)).toEqual({
    phase: 'Uploading diagnostics…',
    percent: 52,
    amount: '2.5 MB of 4.8 MB',
  });
  // The answer is there already, but 150 ms is short of the 200; the next 50 complete them.
  await vi.advanceTimersByTimeAsync(150);
  expect(report.getState()?.isSent).toBe(false);
  await vi.advanceTimersByTimeAsync(50);
  await sent;
  expect(bridge.calls('diag:upload-now')).toEqual([
    [{ message: ' The screen went black\n', replyTo: 'ann@church.example' }],
  ]);
  expect(report.getState()).toMatchObject({ isSent: true, progress: null });
});

// 'constructor' is a name that plain objects inherit, so a careless lookup by error code would
// find something. It must end as an ordinary error.
it.each<[answer: NonNullable<Answers['diag:upload-now']>, kind: string]>([
  [() => ({ success: false, errorCode: 'no_logs', progressId: '1' }), 'info'],
  [() => ({ success: false, errorCode: 'rate_limited', progressId: '1' }), 'warning'],
  [() => ({ success: false, errorCode: 'constructor', progressId: '1' }), 'error'],
  [() => Promise.reject(new Error('busy')), 'error'],
])('keeps what was written when it can’t be sent (%#), and says why', async (answer, kind) => {
  const { report } = write(answer);
  const sent = report.send();
  await vi.advanceTimersByTimeAsync(200);
  await sent;
  expect(toasts.getState().map((toast) => toast.kind)).toEqual([kind]);
  expect(report.getState()).toMatchObject({ message: ' The screen went black\n', isSent: false, progress: null });
});
