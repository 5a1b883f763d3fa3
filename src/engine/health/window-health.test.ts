/*
 * Checks the health lines of a window that several participants share: a summary at each
 * heartbeat, and a line when the audio outputs change. `createWindow` supplies vitals that do
 * nothing by themselves; it keeps the callbacks it is handed in `state`, where a test calls them
 * after setting the time, heap or devices. Participants take a seat with `join` and give it up
 * with `stop`, and `running` shows which watches are on at that moment.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import type { DeviceEntry } from '../bus/output-device';
import { createWindowHealth, type HealthParticipant } from './window-health';
import type { WindowVitals } from './window-vitals';

const live: HealthParticipant['host'] = { role: 'controller', muted: false, staticPreview: false };
const mirror = { ...live, muted: true };
const preview = { ...live, staticPreview: true };

let log: ReturnType<typeof createRecordingLog>;
beforeEach(() => {
  log = createRecordingLog();
});

/** A window whose time, frames and devices come as a test says. */
function createWindow() {
  // Names of the watches now in force. With all on there are four: heartbeat, frames, tasks and
  // devices.
  const running = new Set<string>();
  // Hands the callback to `keep`, which puts it into `state`, and returns the function that ends
  // the watch.
  const watch = <Tell>(name: string, tell: Tell, keep: (tell: Tell) => void) => {
    running.add(name);
    keep(tell);
    return () => void running.delete(name);
  };
  const output = (deviceId: string, label: string): DeviceEntry => ({
    deviceId,
    label,
    groupId: '',
    kind: 'audiooutput',
  });
  const state = {
    nowMs: 0,
    heap: 52_428_800 as number | null,
    devices: [output('default', 'Default - Projector'), output('1', 'Projector')],
    // Until a watch puts its own callback here, a call fails the test.
    beat: () => expect.unreachable(),
    frame: (_gapMs: number) => expect.unreachable(),
    task: (_durationMs: number) => expect.unreachable(),
    changeDevices: () => expect.unreachable(),
  };
  const enumerateDevices = vi.fn(async () => state.devices);
  const vitals: WindowVitals = {
    now: () => state.nowMs,
    every: (_intervalMs, beat) => watch('heartbeat', beat, (tell) => Object.assign(state, { beat: tell })),
    watchFrames: (onGap) => watch('frames', onGap, (tell) => Object.assign(state, { frame: tell })),
    watchLongTasks: (onTask) => watch('tasks', onTask, (tell) => Object.assign(state, { task: tell })),
    heapBytes: () => state.heap,
    visibility: () => 'visible',
    devices: {
      enumerateDevices,
      // A listener is taken off by `removeEventListener`, as in the browser, so the stop function
      // that `watch` returns is dropped here.
      addEventListener: (_type, listener) =>
        void watch('devices', listener, (tell) => Object.assign(state, { changeDevices: tell })),
      removeEventListener: () => void running.delete('devices'),
    },
  };
  return { state, running, enumerateDevices, join: createWindowHealth(vitals) };
}

const linesOf = (name: string) => log.lines.filter((line) => line.name === name).map(({ payload }) => payload);

it('writes one line a minute for all who play, each of its own minute alone', () => {
  const { state, running, join } = createWindow();
  const engine = join({ log, host: live });
  join({ log, host: live, contribute: () => ({ groupId: 'group-1', playing: true }) });
  join({
    log,
    host: live,
    // A participant that throws must cost neither the line nor the facts of the others.
    contribute() {
      throw new Error('No bed.');
    },
  });

  // The worst gap is reported, 480.4 rounded to 480; of the three tasks the count and the longest,
  // 212.6 rounded to 213.
  for (const gapMs of [16.7, 480.4, 16.7]) state.frame(gapMs);
  for (const durationMs of [60, 212.6, 75]) state.task(durationMs);
  state.nowMs = 60_012.4;
  state.beat();
  // The second line covers 120,000 - 60,012.4 = 59,987.6 ms, rounded to 59,988. No frame or task
  // came in that time, so its figures must be back at zero.
  state.nowMs = 120_000;
  state.heap = null;
  state.beat();

  const facts = { hidden: false, visibility: 'visible', groupId: 'group-1', playing: true };
  expect(linesOf('engine.bed.health')).toEqual([
    { sinceMs: 60_012, worstFrameGapMs: 480, longtaskCount: 3, longtaskMaxMs: 213, heapMb: 50, ...facts },
    { sinceMs: 59_988, worstFrameGapMs: 0, longtaskCount: 0, longtaskMaxMs: 0, heapMb: null, ...facts },
  ]);
  engine.stop();
  // A second `stop` of the same seat must not count as another one leaving: two participants
  // remain, so all four watches stay on.
  engine.stop();
  expect(running.size).toBe(4);
});

it('watches from the first seat to the last', () => {
  const { running, join } = createWindow();
  const seats = [join({ log, host: live }), join({ log, host: live })];
  expect(running.size).toBe(4);
  for (const seat of seats) seat.stop();
  expect(running.size).toBe(0);
  join({ log, host: live });
  expect(running.size).toBe(4);
});

it('is silent while nobody hears the window', async () => {
  const { state, enumerateDevices, join } = createWindow();
  join({ log, host: mirror });
  join({ log, host: preview });
  // This gap falls in a time that nobody hears. The line written later must show 0, not 900.
  state.frame(900);
  state.nowMs = 60_000;
  state.beat();
  state.changeDevices();
  expect(log.lines).toEqual([]);
  expect(enumerateDevices).not.toHaveBeenCalled();

  // Muted like the mirror, but in the output role, and that is enough for the window to be
  // reported on.
  join({ log, host: { ...mirror, role: 'output' } });
  state.nowMs = 120_000;
  state.beat();
  expect(linesOf('engine.bed.health')).toMatchObject([{ sinceMs: 60_000, worstFrameGapMs: 0 }]);
});

it('tells of changed outputs once in two seconds, and never their names', async () => {
  const { state, enumerateDevices, join } = createWindow();
  const seat = join({ log, host: { ...live, role: 'output' } });
  const said = () => linesOf('engine.bed.device-change');
  // The devices are listed asynchronously, so the line is waited for.
  await vi.waitFor(() => expect(said()).toEqual([{ reason: 'session-start', outputCount: 2, labelAvailable: true }]));

  state.nowMs = 1000;
  // One second after the first line, this change is too early to be told. The seat then changes
  // hands, and the new one adds no 'session-start' line.
  state.changeDevices();
  seat.stop();
  join({ log, host: live });
  // Exactly two seconds after the first line a change is told again. Blank labels turn
  // `labelAvailable` to false, while the count stays 2.
  state.nowMs = 2000;
  state.devices = state.devices.map((device) => ({ ...device, label: '' }));
  state.changeDevices();
  await vi.waitFor(() => expect(said()[1]).toEqual({ reason: 'devicechange', outputCount: 2, labelAvailable: false }));

  state.nowMs = 9000;
  // When the list can't be had, the change is still told, with null for the count.
  enumerateDevices.mockRejectedValueOnce(new Error('Not allowed.'));
  state.changeDevices();
  await vi.waitFor(() =>
    expect(said()[2]).toEqual({ reason: 'devicechange', outputCount: null, labelAvailable: false }),
  );
  // One line for the start and two for changes; the change at 1000 ms left none, not even a late
  // one.
  expect(said()).toHaveLength(3);
});
