/*
 * Drives the routing through its setters against a fake set of outputs and a recording log, then
 * compares what was opened, told and logged. The order of calls matters: whether a session runs,
 * the device is known or a count was refused decides what the same setter does. The last case
 * follows the routing's map into the click reports.
 */
import { describe, expect, it, vi } from 'vitest';
import { type AudioRig, STANDARD_RIG, type StoredRigs } from '../../../shared/settings/rigs';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { DEFAULT_OUTPUT_DEVICE, type OutputDevice } from '../output-device';
import { type AudioRoutingOptions, createAudioRouting } from './audio-routing';
import { reportClickOutput } from './report-click-output';

const desk: OutputDevice = { id: 'desk', name: "Anna's desk", outputs: 10 };
/**
 * Stored under the id of `desk`, so the rig applies only while a device with that id is set.
 * Without changes its monitor lies on outputs 3 and 4.
 */
const rigs = (changes: Partial<AudioRig> = {}): StoredRigs => ({
  desk: { name: desk.name, rig: { ...STANDARD_RIG, layout: 'interface', ...changes } },
});

function setUp(options: Partial<AudioRoutingOptions> = {}, refuses: readonly number[] = []) {
  const log = createRecordingLog();
  const opens: number[] = [];
  const outputs = {
    opened: 2,
    open(count: number) {
      // Noted before the refusal, so `opens` holds each attempt, while a refused one leaves
      // `opened` as it was.
      opens.push(count);
      if (refuses.includes(count)) throw new Error('too many');
      outputs.opened = count;
    },
  };
  const routing = createAudioRouting({ mono: false, log, outputs, ...options });
  const told = vi.fn();
  routing.subscribe(told);
  return {
    routing,
    log,
    opens,
    told,
    logged: () => log.lines.map(({ name }) => name.replace('engine.audio-routing.', '')),
  };
}

describe('opening outputs', () => {
  it('opens what the rig needs outside a session, and narrows back', () => {
    const { routing, opens, told } = setUp({ device: desk });
    routing.setRigs(rigs());
    expect(routing.outputsWaitForNextStart).toBe(false);
    expect(routing.inForce).toMatchObject({ outputs: 4, map: { monitor: [3, 4] } });
    routing.setRigs({});
    expect(opens).toEqual([4, 2]);
    expect(told).toHaveBeenCalledTimes(2);
  });

  it('waits for the end of a session, in which the map changes at once', () => {
    const { routing, opens, told } = setUp({ device: desk });
    routing.sessionStarted();
    routing.setRigs(rigs({ main: [3, 4], songMain: [3, 4], monitor: [5] }));
    expect(routing.outputsWaitForNextStart).toBe(true);
    expect(routing.map.main).toEqual([3, 4]);
    expect([routing.mainLanding, routing.placement.main]).toEqual([null, 'stereo']);
    // The id and the count are the same, so this reading is no new device and opens nothing during
    // the session.
    routing.setDevice({ ...desk });
    expect(opens).toEqual([]);

    // Forgets the call for the new map. The session's end leaves the map as it is, so the one call
    // expected below comes from the open outputs going from 2 to 5.
    told.mockClear();
    routing.sessionEnded();
    expect(opens).toEqual([5]);
    expect(told).toHaveBeenCalledTimes(1);
    expect(routing.outputsWaitForNextStart).toBe(false);
    expect(routing.mainLanding).toEqual({ left: 3, right: 4 });
  });

  // None of the three starts needs output 4: no device is known, no rig is stored for `speakers`,
  // or the monitor is out of reach on 2 outputs. Reading `desk` then counts as a new device, which
  // may open outputs despite the session.
  it.each([
    ['the first reading', undefined],
    ['a new device', { ...desk, id: 'speakers' }],
    ['another count of outputs', { ...desk, outputs: 2 }],
  ])('opens them at once in a session for %s', (_, device) => {
    const { routing, opens } = setUp({ ...(device ? { device } : {}), rigs: rigs() });
    routing.sessionStarted();
    routing.setDevice(desk);
    expect(opens).toEqual([4]);
  });

  it('asks a device once for a count it refuses', () => {
    const { routing, opens, log } = setUp({ device: desk }, [4]);
    routing.setRigs(rigs());
    routing.setMono(true);
    expect(opens).toEqual([4]);
    expect(routing.outputsWaitForNextStart).toBe(false);
    expect(log.lines.filter(({ level }) => level === 'warn')).toEqual([
      { level: 'warn', name: 'engine.audio-routing.outputs-not-opened', payload: { outputs: 4, reason: 'too many' } },
    ]);
    // Another count of outputs makes it a new device, which clears the remembered refusal, so 4 is
    // tried again.
    routing.setDevice({ ...desk, outputs: 8 });
    expect(opens).toEqual([4, 4]);
  });
});

describe('telling and logging', () => {
  it('logs the routing once its device is known, without the device’s name', () => {
    const { routing, log, logged } = setUp();
    expect(logged()).toEqual([]);
    // The map equals the placeholder's, so only the rule for a first reading logs it. The second,
    // equal reading adds nothing.
    routing.setDevice({ ...desk, outputs: 2 });
    routing.setDevice({ ...desk, outputs: 2 });
    expect(logged()).toEqual(['changed']);
    expect(JSON.stringify(log.lines)).not.toContain('Anna');
  });

  it('warns of each wish that the device can’t fulfil', () => {
    const { log } = setUp({
      device: desk,
      rigs: rigs({ main: [11], songMain: [12], monitor: [13], sends: { pads: 14, bass: 15 } }),
    });
    // The first line is the `changed` event from creation. Dropped sends come sorted by group,
    // hence bass before pads.
    expect(log.lines.slice(1).map(({ name, payload }) => [name, payload?.group ?? payload?.reason])).toEqual([
      ['engine.audio-routing.main-unreachable', undefined],
      ['engine.audio-routing.song-main-unreachable', undefined],
      ['engine.audio-routing.monitor-suppressed', 'unreachable'],
      ['engine.audio-routing.send-dropped', 'bass'],
      ['engine.audio-routing.send-dropped', 'pads'],
    ]);
  });

  it('tells a new click level without logging it', () => {
    const { routing, told, logged } = setUp({ device: desk, rigs: rigs() });
    routing.setRigs(rigs({ monitorLevel: 40 }));
    expect(routing.inForce.monitorLevel).toBe(40);
    routing.setRigs(rigs({ monitorLevel: 40 }));
    expect(told).toHaveBeenCalledTimes(1);
    expect(logged()).toEqual(['changed']);
  });

  it('is unsettled from a change of devices until the device is read', () => {
    const { routing, told } = setUp({ device: desk });
    routing.deviceChanging();
    routing.deviceChanging();
    expect([routing.inForce.settled, told.mock.calls.length]).toEqual([false, 1]);
    routing.setDevice(desk);
    expect([routing.inForce.settled, told.mock.calls.length]).toEqual([true, 2]);
  });
});

it('gives no rig to a device that can’t be told apart, whatever is stored', () => {
  const { desk: stored } = rigs();
  const { routing } = setUp({ rigs: stored ? { default: stored } : {} });
  routing.setDevice({ ...DEFAULT_OUTPUT_DEVICE, outputs: 10 });
  expect([routing.rig, routing.map.monitor]).toEqual([STANDARD_RIG, null]);
});

it('reports each turn of whether the click has an output', () => {
  const { routing } = setUp();
  const plays: boolean[] = [];
  const stop = reportClickOutput(routing, (report) => plays.push(report.plays));
  routing.setDevice(desk);
  routing.setRigs(rigs());
  // A new level and an unsettled device each call the listener too, but the monitor stays on 3 and
  // 4, so neither is reported. With 2 outputs the monitor is out of reach, which gives the last
  // `false`.
  routing.setRigs(rigs({ monitorLevel: 10 }));
  routing.deviceChanging();
  routing.setDevice({ ...desk, outputs: 2 });
  stop();
  routing.setDevice(desk);
  expect(plays).toEqual([false, true, false]);
});
