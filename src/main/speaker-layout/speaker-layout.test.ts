/*
 * Exercises the speaker layout through a fake helper that keeps one device in memory. A read
 * answers with that device, and a write replaces its layout, so a later read sees what an earlier
 * change did. Tests steer the device, the service and failures through `state`, then compare the
 * commands that ran, the layouts kept in the settings and the log.
 */
import { expect, test } from 'vitest';
import { SAVED_SPEAKER_LAYOUTS_KEY } from '../../shared/settings/speaker-layout';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { createSpeakerLayout } from './speaker-layout';

/**
 * The layout is plain text here, which makes it easy to recognise when it is kept and written
 * back. Eight outputs with three labels leave room for numbering to change something.
 */
const surround = { uid: 'usb', name: 'Desk', outputs: 8, labels: [1, 2, 65536], transport: 'usb ', layout: 'SURROUND' };

/** A Mac whose device is as told; `write` changes its layout unless it `fails`. */
function setUp(device: object | string = surround, stored: object = {}) {
  const state = { device, isMac: true, isServiceActive: false, fails: false, relaunched: 0 };
  // Holds the arguments of every helper call, reads included, so a test can show that a refusal
  // came before the device was even asked.
  const ran: (readonly string[])[] = [];
  const settings = new Map<string, unknown>([[SAVED_SPEAKER_LAYOUTS_KEY, stored]]);
  const log = createRecordingLog();
  const speakers = createSpeakerLayout({
    isMac: true,
    async runHelper(args) {
      ran.push(args);
      const [command, , layout] = args;
      // A string goes out untouched, so a test can supply output that isn't JSON or describes no
      // usable device.
      if (command === 'read') return typeof state.device === 'string' ? state.device : JSON.stringify(state.device);
      // Fails before the device changes, as a refused write would.
      if (state.fails) throw new Error('not allowed');
      state.device = { ...Object(state.device), layout };
      return '';
    },
    settings: { get: (key) => settings.get(key), set: (key, value) => void settings.set(key, value) },
    isServiceActive: () => state.isServiceActive,
    relaunch() {
      state.relaunched += 1;
    },
    log,
  });
  // The third argument of a write is the layout; reads are left out.
  const written = () => ran.filter(([command]) => command === 'write').map(([, , layout = '']) => layout);
  return { speakers, state, ran, written, saved: () => settings.get(SAVED_SPEAKER_LAYOUTS_KEY), log };
}

test('numbers every output, and puts back the layout that was there first', async () => {
  const { speakers, written, saved, log } = setUp();
  expect(await speakers.get()).toEqual({
    uid: 'usb',
    name: 'Desk',
    outputs: 8,
    labels: [1, 2, 65536],
    display: false,
    hasLayout: true,
    saved: false,
  });
  // The second press finds the layout that the first one wrote. It succeeds too, but must not
  // replace the kept original.
  expect([await speakers.useAllOutputs('usb'), await speakers.useAllOutputs('usb')]).toEqual([
    { success: true },
    { success: true },
  ]);
  expect([saved(), (await speakers.get())?.saved]).toEqual([{ usb: 'SURROUND' }, true]);
  const layout = Buffer.from(written()[0] ?? '', 'base64');
  // The length is 12 + 20 × 8 = 172 bytes. The last number is read at 12 + 20 × 7 = 152, in the
  // eighth entry, and is 65536 + 7 = 65543.
  expect([layout.length, layout.readUInt32LE(8), layout.readUInt32LE(12 + 20 * 7)]).toEqual([172, 8, 65543]);

  expect(await speakers.putBack('usb')).toEqual({ success: true });
  expect([written().at(-1), saved()]).toEqual(['SURROUND', {}]);
  expect(await speakers.putBack('usb')).toEqual({
    success: false,
    error: 'No speaker setup is kept for this device.',
  });
  // Two presses and one putting back make three writes; the second attempt to put back has nothing
  // kept and writes nothing.
  expect([written().length, log.lines.filter(({ level }) => level === 'warn')]).toEqual([3, []]);
});

test('a write that changed nothing leaves nothing to put back', async () => {
  const { speakers, state, saved } = setUp();
  state.fails = true;
  expect(await speakers.useAllOutputs('usb')).toEqual({ success: false, error: 'not allowed' });
  // A layout kept for a change that never happened would offer the operator something to put back.
  expect(saved()).toEqual({});
});

test('changes no other device, and nothing under a service', async () => {
  const { speakers, state, ran, written } = setUp(surround, { usb: 'SURROUND' });
  // The methods are called apart from their object here and below, so they can't depend on `this`.
  for (const change of [speakers.useAllOutputs, speakers.putBack]) {
    expect((await change('hdmi')).error).toBe('This device is no longer the one playing.');
  }
  // Empties the array in place, because the helper and `written` go on using this same one.
  ran.length = 0;
  state.isServiceActive = true;
  // `restart` answers directly and the other two with a promise; `await` takes both.
  for (const ask of [() => speakers.useAllOutputs('usb'), () => speakers.putBack('usb'), speakers.restart]) {
    expect((await ask()).error).toBe('A playlist is open.');
  }
  // Under a service not even a read is run, and the app isn't relaunched.
  expect([ran, written(), state.relaunched]).toEqual([[], [], 0]);
  state.isServiceActive = false;
  expect([speakers.restart(), state.relaunched]).toEqual([{ success: true }, 1]);
});

// Covers empty output, a list, a device without a `uid` and one whose `outputs` is text instead of
// a number.
test.each(['', '[]', '{"outputs":2}', '{"uid":"usb","outputs":"2"}'])('reads no device from %j', async (line) => {
  const { speakers, log } = setUp(line);
  expect(await speakers.get()).toBeNull();
  expect(log.lines.map(({ name }) => name)).toEqual(['shell.speaker-layout.read-failed']);
  expect((await speakers.useAllOutputs('usb')).error).toBe('The speaker setup could not be read.');
});

test('knows a display by its cable', async () => {
  const { speakers } = setUp({ uid: 'tv', outputs: 2, transport: ' hdmi ', labels: 'none' });
  // The transport is recognised despite the spaces around it. A missing name becomes empty text,
  // and labels that aren't a list become null.
  expect(await speakers.get()).toMatchObject({ name: '', labels: null, display: true, hasLayout: false });
});
