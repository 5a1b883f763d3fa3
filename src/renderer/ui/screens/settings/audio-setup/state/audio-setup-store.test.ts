/*
 * Drives the audio setup store against a settings file, a bridge and a fake audio output, and
 * checks what is shown, what is stored and what the other windows are told. Each test calls
 * open(), which starts a store on the Harbour desk and hands back the means to swap the device,
 * fill the disk or read the saved rigs. Timers are fake, so pending work moves on only when a test
 * advances them or awaits a call.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { OutputDevice } from '../../../../../../engine/bus/output-device';
import { STANDARD_RIG } from '../../../../../../shared/settings/rigs';
import { toasts } from '../../../../window/toasts/toasts';
import { HARBOUR_DESK } from '../../testing/own-audio';
import { openStoredSettings } from '../../testing/stored-settings';
import { createAudioSetupStore } from './audio-setup-store';
import type { OwnAudioOptions } from './own-audio';

beforeEach(() => void vi.useFakeTimers());
// The toasts are shared by all tests in the file, and one of them counts them, so they are emptied
// after each.
afterEach(() => {
  vi.useRealTimers();
  toasts.setState([], true);
});

/**
 * A rig for a device other than the one that open() reports, so tests can see that it stays
 * untouched.
 */
const CHURCH = { 'audio.rigs': { chapel: { name: 'Chapel', rig: { ...STANDARD_RIG, layout: 'split' } } } };

async function open(stored: Readonly<Record<string, unknown>> = CHURCH) {
  const opened = openStoredSettings(stored, { 'speaker-layout:get': () => null });
  const { api } = opened.bridge;
  // Each opening of the audio is kept in order. close() changes the same object that was pushed,
  // so a test can see later which ones are still open.
  const played: { options: OwnAudioOptions; isOpen: boolean }[] = [];
  const setUp = () =>
    createAudioSetupStore({
      api,
      appName: 'Player',
      openAudio(options) {
        const audio = { options, isOpen: true };
        played.push(audio);
        // The device is reported before openAudio returns, so the store has to cope with a call
        // from inside its own opening.
        options.onDevice(HARBOUR_DESK);
        return {
          play: async () => 'played',
          close() {
            audio.isOpen = false;
          },
        };
      },
    });
  const setup = setUp();
  const stop = setup.start();
  // Lets the work that start() set going settle before the test goes on.
  await vi.advanceTimersByTimeAsync(0);
  // Speaks through the latest opening, as the store may have closed the earlier ones and opened
  // its sound anew.
  const plugIn = (device: OutputDevice) => played.at(-1)?.options.onDevice(device);
  return { ...opened, setup, setUp, stop, played, plugIn, rigs: () => opened.file.get('audio.rigs') };
}

it('saves a rig for its own device, over what another screen has changed, and tells both windows', async () => {
  const { setup, setUp, bridge, rigs } = await open();
  const presenter = setUp();
  presenter.start();
  await vi.advanceTimersByTimeAsync(0);
  // Saved by the second store. The first then changes only monitorLevel, and the layout and
  // outputs must survive that.
  await presenter.changeRig({ layout: 'interface', monitor: [5, 6] });
  await setup.changeRig({ monitorLevel: 40 });
  expect(rigs()).toMatchObject({
    chapel: { rig: { layout: 'split' } },
    harbour: { name: 'Harbour Desk USB', rig: { layout: 'interface', monitor: [5, 6], monitorLevel: 40 } },
  });
  // The message carries the whole set of rigs as stored, not just the changed one.
  expect(bridge.calls('playback:set-audio-rigs').at(-1)).toEqual([{ rigs: rigs() }]);
});

it('keeps what a later version has set up for another device', async () => {
  // The layout "matrix" and the field delayMs are unknown here, and both must come through a save
  // for another device unchanged.
  const chapel = { name: 'Chapel', rig: { ...STANDARD_RIG, layout: 'matrix', delayMs: 12 } };
  const { setup, rigs } = await open({ 'audio.rigs': { chapel } });
  await setup.changeRig({ layout: 'split' });
  expect(rigs()).toMatchObject({ chapel, harbour: { rig: { layout: 'split' } } });
});

it('shows each choice at once, and keeps the later ones on show while an earlier one is being saved', async () => {
  const { setup } = await open();
  const layouts: string[] = [];
  // Records each state as layout and click outputs, such as "interface 3,4".
  setup.subscribe(({ rig, map }) => layouts.push(`${rig.layout} ${map.monitor}`));
  void setup.changeRig({ layout: 'interface' });
  void setup.changeRig({ monitor: [7, 8] });
  await vi.advanceTimersByTimeAsync(0);
  await setup.changeRig({});
  // A set ignores repeats, so this asks which states were shown, not how often: the new layout
  // with the click on 3 and 4, then on 7 and 8. A return to the standard layout would add a third
  // and fail.
  expect(new Set(layouts)).toEqual(new Set(['interface 3,4', 'interface 7,8']));
});

it('goes back to the stored rig when one can’t be saved, and never writes over what it can’t read', async () => {
  const { setup, disk, bridge, rigs } = await open();
  disk.isFull = true;
  await setup.changeRig({ layout: 'split' });
  expect(setup.getState().rig.layout).toBe('standard');
  expect(toasts.getState()).toHaveLength(1);
  disk.isFull = false;
  // The disk can be written again by now, so only the failed read can keep the file as it was.
  bridge.answer({ 'store:get': () => Promise.reject(new Error('busy')) });
  await setup.changeRig({ layout: 'split' });
  expect(rigs()).toEqual(CHURCH['audio.rigs']);
});

it('follows the device, and keeps no rig for one that can’t be told', async () => {
  const { setup, plugIn, rigs } = await open();
  plugIn({ id: 'chapel', name: 'Chapel', outputs: 2 });
  // The split layout stored for "chapel" applies as soon as that device is reported, with the
  // click on output 2.
  expect(setup.getState()).toMatchObject({ rig: { layout: 'split' }, map: { monitor: [2] } });
  plugIn({ id: 'default', name: '', outputs: 2 });
  await setup.changeRig({ layout: 'interface' });
  // toBe asks for the very same object: a device without a name gets the standard rig itself, not
  // a changed copy.
  expect(setup.getState().rig).toBe(STANDARD_RIG);
  expect(rigs()).toEqual(CHURCH['audio.rigs']);
});

it('tells both windows of the speakers and the count-in, and opens its own sound anew with the larger buffer', async () => {
  const { setup, bridge, file, played, stop } = await open({ 'audio.monoOutput': false });
  await setup.choose('speakers', 'mono');
  await setup.choose('countIn', 'oneBar');
  await setup.choose('extraBuffering', true);
  expect(Object.fromEntries(file)).toMatchObject({
    'audio.speakers': 'mono',
    'audio.countIn': 'oneBar',
    'audio.extraBuffering': true,
  });
  expect(bridge.calls('playback:set-mono-output')).toEqual([[{ enabled: true, oldAppStereo: true }]]);
  expect(bridge.calls('playback:count-in-changed')).toHaveLength(1);
  expect(setup.getState().map.mainMono).toBe(true);
  // The first sound was opened without the larger buffer and is closed; the second has it and is
  // open.
  expect(played.map(({ options, isOpen }) => [options.extraBuffering, isOpen])).toEqual([
    [false, false],
    [true, true],
  ]);
  expect(await setup.playTone(1, { sessionOpen: false })).toBe('played');
  stop();
  expect(played.at(-1)?.isOpen).toBe(false);
  // The fake audio would answer "played", so after stop() the store itself must refuse.
  expect(await setup.playTone(1, { sessionOpen: false })).toBe('unavailable');
});

it('asks before it changes the computer’s own setup of the device, and remembers that a restart is due', async () => {
  const { setup, bridge } = await open();
  const { speakerLayout } = setup;
  const reading = { uid: 'u', name: 'Desk', outputs: 16, labels: null, display: false, hasLayout: true, saved: false };
  // Only the uid "u" succeeds, which shows that the store passes on the one it has read. The
  // restart fails so that the state left behind can be checked.
  bridge.answer({
    'speaker-layout:get': () => reading,
    'speaker-layout:use-all-outputs': (uid) => ({ success: uid === 'u' }),
    'speaker-layout:restart': () => ({ success: false }),
  });
  await speakerLayout.read();
  // Not awaited yet, because the promise settles only once the question is answered below.
  const asked = speakerLayout.nameAllOutputs();
  expect(speakerLayout.question.state.getState()?.message).toMatch(/Player keeps the old setup/);
  speakerLayout.question.answer(true);
  await asked;
  await speakerLayout.restart();
  // A failed restart leaves the change on record, so both stand side by side: the setup was
  // changed, and the restart is still due.
  expect(speakerLayout.getState()).toMatchObject({ changed: 'u', failure: { uid: 'u', step: 'restart' } });
});
