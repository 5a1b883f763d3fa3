/*
 * Runs the composed output window against fake windows, displays and timers. `setUp` plays the
 * part of the session and the controller: `start` and `stop` change the session and push it
 * through the output, and `told` empties the list of what the controller received, so each
 * expectation covers only what came since the last one. Single scenarios come first. The property
 * at the end carries out random sequences of steps and checks after each that no output window is
 * seen on the laptop by mistake, and at the end that window, state and settings agree.
 */
import fc from 'fast-check';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createFakeShell, fakeDisplay } from '../../../../desktop/testing/fake-shell';
import type { FakeWindow } from '../../../../desktop/testing/fake-window';
import type { Display } from '../../../../desktop/types';
import type { PlaybackPublicState } from '../../../../shared/playback/session-records';
import { STANDARD_RIG } from '../../../../shared/settings/rigs';
import { publicState } from '../../../../shared/testing/public-state';
import { createRecordingLog } from '../../../../shared/testing/recording-log';
import { bundlePaths } from '../../../bundle-paths';
import { createSettingsFile } from '../../../settings/settings-file';
import { createSettingsRepository } from '../../../settings/settings-repository';
import { createSingleClaimIpc } from '../../../utils/single-claim-ipc';
import { composeOutputWindow } from './output-window';

// Closing and moving take time here, so the tests advance the clock themselves instead of waiting.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The displays stand side by side: the projector covers x from 1920 to 3840, where the stage
 * begins. The property below relies on each having an x of its own.
 */
const laptop = fakeDisplay();
const projector = fakeDisplay({ id: 2, label: 'Projector', bounds: { x: 1920, y: 0, width: 1920, height: 1080 } });
const stage = fakeDisplay({ id: 3, label: 'Stage', bounds: { x: 3840, y: 0, width: 1280, height: 720 } });

/**
 * What the controller may be told. A held output counts as open although its display is gone, a
 * lost one does not, and `NONE` means that there is no output at all.
 */
const OPEN = { open: true, state: 'open' };
const HELD = { open: true, state: 'held' };
const LOST = { open: false, state: 'lost' };
const NONE = { open: false, state: null };

/** The window with everything around it, and a session that the test begins and ends. */
function setUp({ isMac = false, displays = [laptop, projector, stage] } = {}) {
  // The controls are the first window created, so the first output is `window2` in the names of
  // `shell.calls`.
  const shell = createFakeShell({ displays });
  const log = createRecordingLog();
  const controls = shell.windows.create({ title: 'Controls', role: 'controller', bridge: '' });
  const openExternal = vi.fn(async () => undefined);
  // Reading gives null, so each test starts without saved settings. `replace` is a mock so that
  // tests can count saves or make them fail.
  const disk = { read: () => null, replace: vi.fn(), setAside: () => undefined };
  const settingsFile = createSettingsFile({ disk, log });
  const state: { session: PlaybackPublicState | null; started: number } = { session: null, started: 0 };
  let comingBack = (): void => undefined;

  const output = composeOutputWindow(
    {
      shell,
      paths: bundlePaths('/application/main'),
      isMac,
      settingsFile,
      settings: createSettingsRepository(settingsFile),
      controller: {
        // Gives null once the window is destroyed, as nobody should be handed a dead controller.
        current: () => (controls.isDestroyed() ? null : controls),
        onClosed: (listener) => void controls.on('closed', listener),
        onPageLoaded: () => undefined,
        onMoved: (listener) => void controls.on('moved', listener),
        // Keeps the listener so that `comeBack` can call it when a test wants it.
        onComingBack: (listener) => {
          comingBack = listener;
        },
        open: () => undefined,
        installMenu: () => undefined,
        push: () => undefined,
      },
      channels: createSingleClaimIpc(shell.messages, log),
      openExternal,
      log,
    },
    () => state.session,
  );

  return {
    shell,
    log,
    controls,
    settingsFile,
    disk,
    openExternal,
    output,
    // The session is replaced before the push, so code that asks for it while handling the push
    // already finds the new one. The ids run `session-1`, `session-2`, so a second `start` without
    // a `stop` is another session, not an update.
    start() {
      state.started += 1;
      state.session = publicState({ sessionId: `session-${state.started}` });
      output.push('playback:state-update', state.session);
    },
    stop() {
      state.session = null;
      output.push('playback:state-update', null);
    },
    // Changes only what the getter returns and pushes nothing, so the effect shows when the output
    // next asks for the session.
    pause() {
      state.session = publicState({ isPlaying: false, isPaused: true });
    },
    isRunning: () => state.session !== null,
    /** The controls are about to come back from a crash of the whole browser. */
    comeBack: () => comingBack(),
    ask: (channel: string, ...args: unknown[]) => shell.messages.invoke('controller', channel, ...args),
    outputs: () => shell.windows.all().filter(({ options }) => options.role === 'output'),
    /** The controller is told of the window before what the session tells. */
    told: () =>
      controls.page.pushes.splice(0).map(({ channel, payload }) => (payload ? [channel, payload] : [channel])),
  };
}

it('comes with a session and goes after it, and the controller knows first', async () => {
  // The stage is chosen before the session starts, so the window must open there directly instead
  // of moving there later.
  const { start, stop, told, outputs, output, settingsFile, log } = setUp();
  settingsFile.set('display.outputDisplayId', 3);
  start();
  expect(told()).toMatchObject([
    ['playback:output-window', OPEN],
    ['playback:state-update', {}],
  ]);
  const [window] = outputs();
  expect(window?.options.bounds).toEqual(stage.bounds);
  expect(window?.page.pushes.map(({ channel }) => channel)).toContain('playback:state-update');
  // Label and bounds are saved beside the id, so that the display can be recognised later under
  // another id.
  expect(settingsFile.get('display.outputDisplayFacts')).toEqual({ label: 'Stage', bounds: stage.bounds });

  // The next session takes its place at once, on the display chosen since.
  settingsFile.set('display.outputDisplayId', 2);
  // No `stop` comes between, so this is one session directly replacing another.
  start();
  expect(told()).toMatchObject([
    ['playback:output-window', OPEN],
    ['playback:state-update', {}],
  ]);
  expect(output.state().open).toBe(true);
  // Advancing by zero runs what is already due and lets pending promises settle, without any time
  // passing.
  await vi.advanceTimersByTimeAsync(0);
  expect(outputs()[0]?.options.bounds).toEqual(projector.bounds);
  stop();
  expect(told()).toEqual([['playback:output-window', NONE], ['playback:state-update']]);
  // The window may outlive its session for a while, so its absence is checked only after two
  // seconds.
  await vi.advanceTimersByTimeAsync(2000);
  expect(outputs()).toEqual([]);
  // Anything logged above the level `event` would mean that the normal course had run into
  // trouble.
  expect(log.lines.filter(({ level }) => level !== 'event')).toEqual([]);
});

it('leaves picture and sound to the controller where its window has the only other display', async () => {
  const { start, stop, told, outputs, controls, ask } = setUp({ displays: [laptop, projector] });
  start();
  stop();
  // The order matters: the controls first move to the projector and are then minimised there.
  controls.setBounds(projector.bounds);
  controls.minimize();
  // Windows reports a minimised window at -32000, which lies on no display. Going by these bounds,
  // the controls would seem to have left the projector, and the output would open on top of them.
  controls.getBounds = () => ({ x: -32_000, y: -32_000, width: 160, height: 28 });
  expect(await ask('displays:get-conflict')).toMatchObject({ selectedId: 2, wouldFallBack: false });
  told();
  // The window of the session before is still there, and would sound beside the controller.
  start();
  expect(told()[0]).toEqual(['playback:output-window', NONE]);
  // Checked without advancing the clock: the old window has to be gone at once.
  expect(outputs()).toEqual([]);
  expect(await ask('displays:get-conflict')).toMatchObject({ selectedId: null, wouldFallBack: true });
});

it('goes by the settings of the moment', () => {
  // The settings are written after the window is composed, so anything read only at composition
  // would miss them.
  const { start, controls, outputs, settingsFile, shell } = setUp({ isMac: true, displays: [laptop, projector] });
  controls.setBounds(projector.bounds);
  const rigs = { usb: { name: 'Desk', rig: STANDARD_RIG } };
  // With dual output forced, the window opens even on the display where the controls stand, and in
  // windowed mode it isn't full screen.
  settingsFile.set('playback', { forceDualOutput: true, outputWindowMode: 'windowed' });
  // The two mono settings contradict each other on purpose: the push expected below has `enabled:
  // true`, so `speakers` decides over `monoOutput`.
  settingsFile.set('audio', { speakers: 'mono', monoOutput: false, rigs });
  start();
  const [window] = outputs();
  expect(window?.options).toMatchObject({ bounds: projector.bounds, fullscreen: false });
  // The page can take the audio settings only once it has loaded.
  window?.page.emit('load-finished');
  expect(window?.page.pushes).toEqual(
    expect.arrayContaining([
      { channel: 'playback:mono-output-change', payload: { enabled: true, oldAppStereo: true } },
      { channel: 'playback:audio-rigs-change', payload: { rigs } },
    ]),
  );
  // A display that changes its size while in use takes the window along.
  const smaller = { ...projector.bounds, width: 1280, height: 720 };
  shell.displays.set([laptop, { ...projector, bounds: smaller }]);
  expect(window?.getBounds()).toEqual(smaller);
});

it('knows the chosen display again under another id, and saves nothing for it', () => {
  const { start, outputs, settingsFile, disk } = setUp();
  // No display has the id 9, but label and bounds are those of the stage, which has the id 3.
  settingsFile.set('display', { outputDisplayId: 9, outputDisplayFacts: { label: 'Stage', bounds: stage.bounds } });
  // Writing the settings above may itself have saved, so the count starts again here and covers
  // only what `start` does.
  disk.replace.mockClear();
  start();
  expect(outputs()[0]?.options.bounds).toEqual(stage.bounds);
  expect(disk.replace).not.toHaveBeenCalled();
});

it('shows nothing but its own page', () => {
  const { start, outputs, openExternal } = setUp();
  start();
  const [window] = outputs();
  const link = 'https://example.org/';
  // Both questions are answered with no, and each hands the link to the external browser, hence
  // two calls.
  expect([window?.page.mayOpen(link), window?.page.mayNavigate(link)]).toEqual([false, false]);
  expect(openExternal.mock.calls).toEqual([[link], [link]]);
});

it('answers the picker, which keeps the display that the output waits for', async () => {
  const { start, ask, shell, told, settingsFile } = setUp();
  // The id is stored as text and isn't taken for the stage: the output goes to the projector, as
  // the list below shows, where 2 is the display it waits for.
  settingsFile.set('display.outputDisplayId', '3');
  start();
  told();
  // Takes away the projector while the output is on it, so the output is held instead of closed.
  shell.displays.set([laptop, stage]);
  expect(told()).toEqual([['playback:output-window', HELD], ['displays:changed'], ['displays:changed']]);
  expect(await ask('displays:get-all')).toMatchObject([{ id: 3 }, { id: 2, disconnected: true }]);
  // A refused choice leaves the setting as it was. The accepted one below is stored as the number
  // 3, and the display that was waited for then leaves the list.
  expect(await ask('displays:set-output', 1)).toMatchObject({ success: false });
  expect(await ask('displays:set-output', 3)).toEqual({ success: true });
  expect(settingsFile.get('display.outputDisplayId')).toBe(3);
  expect(await ask('displays:get-all')).toMatchObject([{ id: 3 }]);
});

it('opens, and moves, also when nothing can be saved', async () => {
  const { start, stop, ask, outputs, settingsFile, disk } = setUp();
  settingsFile.set('display.outputDisplayId', 2);
  // Fails only from here on, so the choice of display 2 was made while saving still worked.
  disk.replace.mockImplementation(() => {
    throw new Error('The disk is full');
  });
  start();
  // Succeeds although nothing is saved, because the running output has moved. After the session
  // there is no window to move, so the same request has nothing to show for itself and reports
  // failure.
  expect(await ask('displays:set-output', 3)).toEqual({ success: true });
  expect(outputs()[0]?.getBounds()).toEqual(stage.bounds);
  stop();
  await vi.advanceTimersByTimeAsync(2000);
  expect(await ask('displays:set-output', 3)).toMatchObject({ success: false });
});

it('is raised with the application while a service plays, and closes with the controller', async () => {
  const { start, pause, shell, controls, outputs, log } = setUp();
  // Counts how often the output window was raised; the number only grows, so an unchanged 1 means
  // that it wasn't raised again.
  const raised = () => shell.calls.filter(([name]) => name === 'window2.moveTop').length;
  start();
  controls.focus();
  expect(raised()).toBe(1);
  // A paused session leaves the count at 1, so focusing the controls doesn't cover whatever the
  // operator has put in front.
  pause();
  controls.focus();
  expect(raised()).toBe(1);
  start();
  // Replaces the method on the live window, so that raising fails as it would for a window that
  // has just gone. The failure must end in a warning and not break the focus handling.
  Object.assign(outputs()[0] ?? {}, {
    moveTop() {
      throw new Error('No such window');
    },
  });
  controls.focus();
  expect(log.lines.at(-1)).toEqual({
    level: 'warn',
    name: 'shell.focus.raise-failed',
    payload: { reason: 'No such window' },
  });
  controls.close();
  expect(outputs()).toEqual([]);
});

it('leaves the sound to the controller once it has crashed, until the next session', async () => {
  const { start, stop, told, outputs, output } = setUp();
  start();
  told();
  // The page is gone but the session goes on, so the state becomes lost rather than none.
  outputs()[0]?.page.emit('gone', { reason: 'crashed', exitCode: 5 });
  expect(told()).toEqual([['playback:output-window', LOST]]);
  expect(output.state()).toEqual(LOST);
  // A new session gets a new window; the list checked below holds just one, so the crashed window
  // hasn't stayed beside it.
  start();
  await vi.advanceTimersByTimeAsync(0);
  expect(told()[0]).toEqual(['playback:output-window', OPEN]);
  expect(outputs().map(({ page }) => page.shown?.page)).toEqual(['output.html']);
  stop();
  told();
  // A crash after the session's end concerns nobody, so the controller is told nothing.
  outputs()[0]?.page.emit('gone', { reason: 'crashed', exitCode: 5 });
  expect(told()).toEqual([]);
});

it.each([
  ['has crashed', 2],
  ['has crashed', 3],
  ['was closed', 2],
])('comes back where the service stands when it %s and the operator chooses display %i', async (how, picked) => {
  const { start, stop, told, ask, outputs, output, shell } = setUp();
  start();
  const [lost] = outputs();
  // `destroy` takes the window away as a whole, whereas a crash takes only its page.
  if (how === 'was closed') lost?.destroy();
  else lost?.page.emit('gone', { reason: 'crashed', exitCode: 5 });
  told();
  await ask('displays:set-output', picked);
  await vi.advanceTimersByTimeAsync(0);
  expect(told()).toContainEqual(['playback:output-window', OPEN]);
  expect(output.state().open).toBe(true);
  const [window, another] = outputs();
  // The destructuring leaves `another` undefined only if there is at most one window, so the lost
  // one must not stay beside its successor.
  expect([window?.page.shown?.page, another]).toEqual(['output.html', undefined]);
  expect(shell.displays.matching(window?.getBounds() ?? laptop.bounds).id).toBe(picked);

  // One that plays stays the same.
  await ask('displays:set-output', 2);
  // Picking a display for a healthy output may move the window but must not replace it, since a
  // new page would interrupt what plays.
  expect(outputs()).toEqual([window]);
  stop();
  await vi.advanceTimersByTimeAsync(3000);
  // Without a session a choice is just a setting and opens nothing.
  await ask('displays:set-output', 3);
  expect(outputs()).toEqual([]);
});

it('comes back before the controls when the whole browser has crashed, where it was', () => {
  const { start, comeBack, outputs, output, settingsFile } = setUp();
  settingsFile.set('display.outputDisplayId', 3);
  start();
  const [lost] = outputs();
  // The new window is made while the lost one still exists, so it's the second in the list.
  comeBack();
  const [, window] = outputs();
  expect([window?.page.shown?.page, window?.getBounds()]).toEqual(['output.html', stage.bounds]);
  // News of the old window arrives late, when its successor is already there, and must not turn
  // the state to lost or close the new window.
  lost?.page.emit('gone', { reason: 'browser-gone', exitCode: null });
  lost?.destroy();
  expect(output.state()).toEqual(OPEN);
  expect(outputs()).toEqual([window]);
});

it('tells the controller anew once that was moved', async () => {
  const { start, told, controls, ask } = setUp({ displays: [laptop, projector] });
  // With both on the projector there is no display left for the output; moving the controls to the
  // laptop frees it, and the conflict is gone.
  controls.setBounds(projector.bounds);
  start();
  told();
  controls.setBounds(laptop.bounds);
  expect(told()).toEqual([['displays:changed']]);
  expect(await ask('displays:get-conflict')).toMatchObject({ wouldFallBack: false });
});

/**
 * One step of the property. `place` is an index into the three displays: 0 is the laptop, 1 the
 * projector, 2 the stage. `row` is an index into the list that the picker shows, which may be
 * shorter.
 */
type Action =
  | { readonly do: 'start' | 'stop' | 'crash' | 'restart with another buffering' }
  | { readonly do: 'wait'; readonly ms: number }
  | { readonly do: 'unplug' | 'drag the controls to'; readonly place: number }
  | { readonly do: 'plug'; readonly place: number; readonly renumbered: boolean }
  | { readonly do: 'rearrange'; readonly place: number; readonly x: number; readonly size: number }
  | { readonly do: 'pick'; readonly row: number };

/**
 * The laptop is left out, so it can't be unplugged or rearranged and there is a display to fall
 * back on.
 */
const place = fc.constantFrom(1, 2);
/**
 * The weights add up to 13, so about 3 steps in 13 begin, end or crash a session. The waits of 50,
 * 600 and 2500 ms fall before and after the delays with which the system moves windows.
 */
const action: fc.Arbitrary<Action> = fc.oneof(
  {
    weight: 3,
    arbitrary: fc.record({ do: fc.constantFrom('start', 'stop', 'crash', 'restart with another buffering') }),
  },
  { weight: 2, arbitrary: fc.record({ do: fc.constant('wait'), ms: fc.constantFrom(50, 600, 2500) }) },
  { weight: 2, arbitrary: fc.record({ do: fc.constant('unplug'), place }) },
  { weight: 2, arbitrary: fc.record({ do: fc.constant('plug'), place, renumbered: fc.boolean() }) },
  {
    weight: 2,
    arbitrary: fc.record({
      do: fc.constant('rearrange'),
      place,
      x: fc.constantFrom(-5000, 1920, 3840, 5760),
      size: fc.constantFrom(0.5, 1),
    }),
  },
  { weight: 1, arbitrary: fc.record({ do: fc.constant('pick'), row: fc.nat(2) }) },
  { weight: 1, arbitrary: fc.record({ do: fc.constant('drag the controls to'), place: fc.nat(2) }) },
);

/**
 * Out and back in again with no wait between, so a delayed move of windows strikes when the
 * display is already back.
 */
const ofPlace = (place: number, renumbered = false): Action[] => [
  { do: 'unplug', place },
  { do: 'plug', place, renumbered },
];
/**
 * Handed to fast-check as examples, which it runs in addition to drawing random cases. Each entry
 * has the shape of the property's arguments: the system first, then the steps.
 */
const FORMER_FAULTS: [{ isMac: boolean; movesWindowsAfterMs: number }, Action[]][] = [
  // A plug that is loose for a moment, and a display that changes its place.
  [{ isMac: false, movesWindowsAfterMs: 100 }, [{ do: 'start' }, ...ofPlace(1)]],
  [{ isMac: false, movesWindowsAfterMs: 1200 }, [{ do: 'start' }, ...ofPlace(1)]],
  [{ isMac: false, movesWindowsAfterMs: 0 }, [{ do: 'start' }, { do: 'rearrange', place: 1, x: -5000, size: 1 }]],
  [
    { isMac: true, movesWindowsAfterMs: 0 },
    [{ do: 'start' }, ...ofPlace(1), { do: 'rearrange', place: 1, x: -5000, size: 1 }],
  ],
  // The display chosen for the next session isn't the one that gets another id.
  [
    { isMac: false, movesWindowsAfterMs: 0 },
    [{ do: 'start' }, { do: 'drag the controls to', place: 2 }, { do: 'pick', row: 1 }, ...ofPlace(1, true)],
  ],
];

it('whatever happens, it is seen only on its own display, and sounds alone', async () => {
  const system = fc.record({ isMac: fc.boolean(), movesWindowsAfterMs: fc.constantFrom(0, 100, 1200) });
  await fc.assert(
    fc.asyncProperty(system, fc.array(action, { maxLength: 25 }), async ({ isMac, movesWindowsAfterMs }, actions) => {
      // Each run gets its own world, since nothing may pass from one sequence to the next.
      const world = setUp({ isMac });
      const { shell, outputs, output } = world;
      // Has to come before the first step: only windows created afterwards are slowed. The
      // controls exist already and keep closing at once.
      const closing = slowDown(shell);
      // What is plugged in now, with null for a gap, so an index keeps its meaning. `homes` keeps
      // the original displays to plug in again.
      const places: (Display | null)[] = [laptop, projector, stage];
      const homes = [laptop, projector, stage];
      // Each id that a place has ever had. After the projector returns renumbered for the first
      // time, its list is 2 and 11.
      const idsOf = homes.map(({ id }) => [id]);
      let crashed = false;
      // Starts above the ids of the displays, so a new number can't collide with one of them.
      let numbers = 10;
      /** Where the display stands that the operator has chosen. */
      let chosen: number | null = null;
      /** The system is about to move windows, and nobody knows yet where to. */
      let isRearranging = false;

      // Displays are told apart by their x alone, so two must never share one.
      const isFree = (x: number) => !places.some((display) => display?.bounds.x === x);

      /** The system moves a window whose display has gone onto the first one, also where the display is back by then. */
      function showDisplays() {
        shell.displays.set(places.filter((display) => display !== null));
        // A window is lost when its x is that of no display. The list is fixed now, so a late move
        // strikes these windows even if their display has returned meanwhile.
        const lost = shell.windows
          .all()
          .filter((window) => !shell.displays.all().some(({ bounds }) => bounds.x === window.getBounds().x));
        const moveWindows = () => {
          for (const window of lost) window.setBounds(laptop.bounds);
        };
        // A delayed move leaves an interval in which the output can't know where it will end up,
        // so the check of its place is suspended.
        if (movesWindowsAfterMs === 0) moveWindows();
        else {
          isRearranging = true;
          setTimeout(moveWindows, movesWindowsAfterMs);
        }
      }

      async function carryOut(step: Action): Promise<void> {
        if (step.do === 'start') {
          world.start();
          crashed = false;
        } else if (step.do === 'stop') world.stop();
        else if (step.do === 'crash') {
          crashed = true;
          // Strikes also windows that are still closing, whose late news must do no harm.
          for (const window of outputs()) window.page.emit('gone', { reason: 'crashed', exitCode: 1 });
        } else if (step.do === 'restart with another buffering') {
          world.stop();
          // Turned between the sessions, so that the next one starts with another setting than the
          // last. Unset counts as off, so the first turn gives true.
          world.settingsFile.set('audio.extraBuffering', !world.settingsFile.get('audio.extraBuffering'));
          world.start();
          crashed = false;
        } else if (step.do === 'wait') {
          await vi.advanceTimersByTimeAsync(step.ms);
          // Allows 400 ms after the windows have moved. With a delay of 100, a wait of 600 ends
          // the suspension; with 1200 only 2500 does, and 50 never does.
          if (step.ms > movesWindowsAfterMs + 400) isRearranging = false;
        } else if (step.do === 'rearrange') {
          const display = places[step.place];
          // A display also occupies its own x, so moving the projector to 1920 while it stands
          // there is skipped, whatever the size.
          if (!display || !isFree(step.x)) return;
          isRearranging = true;
          // Taken from the original size, so that halving twice doesn't add up: the projector
          // becomes 960 by 540 each time.
          const { width, height } = homes[step.place]?.bounds ?? laptop.bounds;
          const bounds = { x: step.x, y: 0, width: width * step.size, height: height * step.size };
          places[step.place] = { ...display, bounds };
          showDisplays();
        } else if (step.do === 'unplug') {
          places[step.place] = null;
          showDisplays();
        } else if (step.do === 'plug') {
          if (step.renumbered) numbers += 1;
          const home = homes[step.place] ?? laptop;
          // Another display may have been moved to this one's home, and then it can't be plugged
          // in.
          if (!isFree(home.bounds.x)) return;
          // `??=` leaves a display alone that is still plugged in elsewhere, so it keeps its id
          // too.
          places[step.place] ??= step.renumbered ? { ...home, id: numbers } : home;
          idsOf[step.place]?.push(places[step.place]?.id ?? 0);
          showDisplays();
        } else if (step.do === 'drag the controls to') {
          world.controls.setBounds((places[step.place] ?? laptop).bounds);
        } else if (step.do === 'pick') {
          const rows = (await world.ask('displays:get-all')) as { id: number }[];
          // Undefined where the list is shorter than `row`. The request is still made, matches no
          // place and leaves `chosen` as it was.
          const id = rows[step.row]?.id;
          // Asked before the choice is made, since the choice may end the waiting.
          const { outputHeld, selectedId } = (await world.ask('displays:get-conflict')) as Record<string, unknown>;
          await world.ask('displays:set-output', id);
          const picked = places.findIndex((display) => display && display.id === id);
          const isWaitedFor = outputHeld && selectedId === id;
          // Index 0 is the laptop and -1 no display, so neither counts. Nor does picking the
          // display that a held output already waits for.
          if (picked > 0 && !isWaitedFor) chosen = picked;
        }
      }

      // Goes by the last opacity set for the window. One that was never given an opacity counts as
      // seen.
      const isSeen = ({ id }: FakeWindow) =>
        shell.calls.filter(([name]) => name === `window${id}.setOpacity`).at(-1)?.[1] !== 0;
      const standsOn = (window: FakeWindow) => shell.displays.matching(window.getBounds()).id;

      for (const step of actions) {
        await carryOut(step);
        await vi.advanceTimersByTimeAsync(0);
        // Closing windows are left out, as they need another 500 ms to go.
        const overControls = outputs().filter((window) => !closing.has(window) && standsOn(window) === laptop.id);
        if (!isRearranging) expect(overControls.filter(isSeen)).toEqual([]);
        const chosenId = world.settingsFile.get('display.outputDisplayId');
        // The saved id may be an old or a new one, but it must belong to the place that the
        // operator chose, even after renumbering.
        if (chosen !== null) expect(idsOf[chosen]).toContain(chosenId);
      }

      // Far longer than all delays in play, the longest being the 1200 ms of a window move, so
      // everything has settled.
      await vi.advanceTimersByTimeAsync(10_000);
      const [window, another] = outputs();
      expect(another).toBeUndefined();
      const isBlack = window?.page.shown?.page === 'black.html';
      // A window that shows anything but the black page goes together with an open state, and
      // neither occurs without the other.
      expect(window !== undefined && !isBlack).toBe(output.state().open);
      if (!window) return;
      // A window that is left at the end needs a running session, and it may be black only after a
      // crash.
      expect(world.isRunning()).toBe(true);
      expect(isBlack && !crashed).toBe(false);
      const { selectedId, outputHeld } = (await world.ask('displays:get-conflict')) as Record<string, unknown>;
      const isListed = shell.displays.all().some(({ id }) => id === selectedId);
      // If the selected display is missing, the output is held and invisible; if it's there, the
      // output is visible and stands on it.
      expect([outputHeld, isSeen(window)]).toEqual([!isListed, isListed]);
      if (isListed) expect(standsOn(window)).toBe(selectedId);
    }),
    { numRuns: 500, examples: FORMER_FAULTS },
  );
});

/** Has each output window take its time to close and to leave full screen; answers those that close. */
function slowDown({ windows }: ReturnType<typeof createFakeShell>): ReadonlySet<FakeWindow> {
  // Returned while still empty; the caller sees windows appear in it as they begin to close.
  const closing = new Set<FakeWindow>();
  // The original is taken out before it's replaced, or the new `create` would call itself.
  const { create } = windows;
  windows.create = (options) => {
    const window = create(options);
    const { close, setFullScreen } = window;
    window.close = () => {
      closing.add(window);
      // Until this runs, the window stays in the shell's list, and a successor may already stand
      // beside it.
      setTimeout(close, 500);
    };
    // Entering full screen waits for the next timer, leaving it takes 700 ms. The last argument of
    // `setTimeout` is passed on as `on`.
    window.setFullScreen = (on) => void setTimeout(setFullScreen, on ? 0 : 700, on);
    return window;
  };
  return closing;
}
