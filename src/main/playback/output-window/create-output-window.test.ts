/*
 * Checks how the output window is opened, reused, moved, held unseen and closed as sessions,
 * displays and the operator's picks come and go. The shell, the clock and the log are fakes, so a
 * test moves time by hand and reads back the calls made on a window. A first window is opened on
 * the projector before a test begins, and the ports read a state object that the test may change
 * midway. Pushes, saved display ids, lost windows and log lines gather in lists that the tests
 * compare.
 */
import { describe, expect, it } from 'vitest';
import { createFakeShell, fakeDisplay } from '../../../desktop/testing/fake-shell';
import type { Display } from '../../../desktop/types';
import { DEFAULT_SPEAKERS } from '../../../shared/settings/speakers';
import { publicState } from '../../../shared/testing/public-state';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createPushService } from '../../utils/push-service';
import { createFakeTime } from '../testing/fake-time';
import { createOutputWindow } from './create-output-window';
import type { DisplayRecord } from './displays/display';
import { createScreenDisplayResolver } from './displays/display-resolver';
import type { OutputWindowSettings } from './output-window';

const laptop = fakeDisplay();
/**
 * The displays stand side by side without overlap, so a window's bounds tell which one it is on,
 * and plug() can go by x alone.
 */
const projector = fakeDisplay({ id: 2, label: 'Projector', bounds: { x: 1920, y: 0, width: 1920, height: 1080 } });
const stage = fakeDisplay({ id: 3, label: 'Stage', bounds: { x: 3840, y: 0, width: 1280, height: 720 } });

/** A session that runs beside a window on the projector; the test plays the system and the operator. */
async function setUp({ isMac = false, ...first }: { isMac?: boolean } & Partial<OutputWindowSettings> = {}) {
  const shell = createFakeShell({ displays: [laptop, projector, stage] });
  const time = createFakeTime();
  const log = createRecordingLog();
  const pushes: unknown[][] = [];
  const saved: number[] = [];
  const lost: string[] = [];
  // Shared with the ports below, which read it at each call: a test that sets session to false has
  // ended the session as far as the window can tell.
  const state = { session: true, controllerDisplayId: laptop.id, settings: first };
  const { listDisplays } = createScreenDisplayResolver(shell.displays);

  const page = (name: string) => ({
    isDestroyed: () => false,
    push: (channel: string) => void pushes.push([name, channel]),
  });

  const output = createOutputWindow({
    createWindow: (options) => shell.windows.create({ ...options, title: 'Output', role: 'output', bridge: '' }),
    log,
    isMac,
    pageName: 'output.html',
    blackPageName: 'black.html',
    timers: time.timers,
    settings: () => ({
      windowedMode: false,
      forceDualOutput: false,
      extraBuffering: false,
      speakers: DEFAULT_SPEAKERS,
      audioRigs: {},
      ...state.settings,
    }),
    listDisplays,
    // push gives the new length of the list, so this always reports that the choice was stored.
    saveDisplayChoice: ({ id }) => saved.push(id) > 0,
    renumberDisplayChoice: (_, { id }) => void saved.push(id),
    controllerDisplayId: () => state.controllerDisplayId,
    displayIdOf: (bounds) => shell.displays.matching(bounds).id,
    focusController: () => undefined,
    pushTo: createPushService({ controller: () => page('controller'), output: () => page('output') }).pushTo,
    publicState: () => (state.session ? publicState() : null),
    onLost: () => void lost.push('window'),
    onHeldChanged: () => void pushes.push(['held changed']),
  });

  const displayOf = ({ id }: Display): DisplayRecord => {
    const display = listDisplays().find((one) => one.id === id);
    if (!display) throw new Error(`No display ${id}`);
    return display;
  };
  const shown = () => {
    const window = shell.windows.all().at(-1);
    if (!window) throw new Error('No window');
    return window;
  };
  await output.open(displayOf(projector));
  return {
    output,
    shell,
    time,
    state,
    pushes,
    saved,
    lost,
    displayOf,
    shown,
    open: (display = projector) => output.open(displayOf(display)),
    /** Unplugs displays and plugs others in; the system moves a window whose display has gone onto the first one. */
    plug(...displays: Display[]) {
      // First the displays change, then the system moves stranded windows, and only then does the
      // output look: it has to cope with a window that already lies on the laptop.
      shell.displays.set(displays);
      for (const window of shell.windows.all()) {
        const isOnScreen = displays.some(({ bounds }) => bounds.x === window.getBounds().x);
        if (!isOnScreen) window.setBounds(laptop.bounds);
      }
      output.holdIfDisplayGone();
      output.returnToDisplay();
    },
    /** The last value that the window's method was given. */
    last: (method: string) => shell.calls.filter(([name]) => name === `window${shown().id}.${method}`).at(-1)?.[1],
    /** The lines since the last look, without the part of their name that all have. */
    lines: () => log.lines.splice(0).map(({ name, payload }) => [name.replace(/^playback\.(display\.)?/, ''), payload]),
  };
}

describe('a session', () => {
  it('gets a window that fills the display, and whose page is told what it plays by', async () => {
    const { shown, pushes, lines } = await setUp();
    expect(shown().options).toMatchObject({ bounds: projector.bounds, fullscreen: true, focusable: false });
    expect(shown().page.shown).toEqual({ page: 'output.html', query: {} });
    const settings = [
      ['output', 'playback:mono-output-change'],
      ['output', 'playback:audio-rigs-change'],
    ];
    // Once its page has loaded, which is at once here, and before a session tells it more.
    expect(pushes).toEqual([...settings, ['output', 'playback:state-update'], ...settings]);
    expect(lines()).toEqual([
      [
        'output-window',
        {
          targetDisplayId: 2,
          targetBounds: projector.bounds,
          targetAspect: '1.778 (~16:9)',
          outputMode: 'fullscreen',
          extraBuffering: false,
          reusing: false,
        },
      ],
    ]);
  });

  it('takes over the window of the one that has just ended', async () => {
    const { output, state, time, open, shell, lines } = await setUp();
    state.session = false;
    output.scheduleDeferredClose();
    // One millisecond before the close is due. The new session has to call it off, or the window
    // would vanish during the ten seconds that follow.
    time.pass(1999);
    state.session = true;
    await open();
    time.pass(10_000);
    expect(shell.windows.all().map(({ id }) => id)).toEqual([1]);
    expect(lines().at(-1)).toMatchObject(['output-window', { reusing: true }]);
  });

  it('leaves no window behind two seconds after its end', async () => {
    const { output, state, time, shell } = await setUp();
    state.session = false;
    output.scheduleDeferredClose();
    time.pass(1999);
    expect(shell.windows.all()).toHaveLength(1);
    time.pass(1);
    expect(shell.windows.all()).toEqual([]);
  });

  it.each<[string, (rig: Awaited<ReturnType<typeof setUp>>) => void]>([
    ['another buffering', ({ state }) => void Object.assign(state, { settings: { extraBuffering: true } })],
    ['a crashed page', ({ shown }) => shown().page.emit('gone', { reason: 'crashed', exitCode: 1 })],
    ['a page that was killed', ({ shown }) => shown().page.emit('gone', { reason: 'killed', exitCode: 9 })],
  ])('after %s gets a new window', async (_, change) => {
    const rig = await setUp();
    change(rig);
    await rig.open();
    expect(rig.shell.windows.all().map(({ id }) => id)).toEqual([2]);
    // Buffering is set by the query that the page is loaded with, so a window that has loaded
    // already isn't taken over for it.
    const query = rig.state.settings.extraBuffering ? { extraBuffering: '1' } : {};
    expect(rig.shown().page.shown).toEqual({ page: 'output.html', query });
  });

  it.each([
    [true, { fullscreen: false }, true],
    [false, { fullscreen: true }, undefined],
  ])('may cover its display with a plain window only on macOS: %s', async (isMac, options, onTop) => {
    // Windowed mode is asked for in both rows. Off macOS it is passed over: the window is full
    // screen, and as nothing sets it on top, the last value reads as undefined.
    const { shown, last } = await setUp({ isMac, windowedMode: true });
    expect(shown().options).toMatchObject(options);
    expect(last('setAlwaysOnTop')).toBe(onTop);
  });
});

describe('while the window before is closing', () => {
  async function closing() {
    const rig = await setUp();
    const window = rig.shown();
    // The system never says that it has closed.
    window.close = () => undefined;
    // Not awaited, as the word that the window has closed doesn't come by itself; a test sends it
    // by destroying the window, or lets the time run out.
    void rig.output.close();
    return { ...rig, window };
  }

  it('a session waits, at most four seconds', async () => {
    const { open, time, shell } = await closing();
    // Must be under way but not awaited when the clock moves, or the test would wait for a timer
    // that nobody runs.
    const opening = open();
    time.pass(4000);
    await opening;
    expect(shell.windows.all().map(({ id }) => id)).toEqual([2]);
  });

  it('only the newest of several sessions opens one', async () => {
    const { open, window, shown, shell } = await closing();
    // Both wait for the same window. The stage was asked for last, so the earlier opening has to
    // give up when its wait is over.
    const openings = [open(projector), open(stage)];
    window.destroy();
    await Promise.all(openings);
    expect(shell.windows.all()).toHaveLength(1);
    expect(shown().options.bounds).toEqual(stage.bounds);
  });

  it('a session that ends opens none', async () => {
    const { open, window, state, shell } = await closing();
    const opening = open();
    // Whether there is still a session has to be asked after the wait, not just before it.
    state.session = false;
    window.destroy();
    await opening;
    expect(shell.windows.all()).toEqual([]);
  });

  it('a display that goes gets a window that nobody sees', async () => {
    const { open, window, shell, output, last } = await closing();
    // Has the projector's label, but stood beside it when the session began, so it must not pass
    // for the projector under a new id.
    const alike = { ...projector, id: 4, bounds: { ...projector.bounds, x: 5760 } };
    shell.displays.set([laptop, projector, alike]);
    const opening = open();
    shell.displays.set([laptop, alike]);
    window.destroy();
    await opening;
    expect(output.heldDisplay()).toMatchObject({ id: 2 });
    expect([last('setOpacity'), last('setClickThrough')]).toEqual([0, true]);
  });
});

describe('a display that goes', () => {
  it('leaves its window playing unseen, until it is back', async () => {
    const { plug, output, last, shown, pushes, lines } = await setUp();
    lines();
    pushes.length = 0;
    plug(laptop, stage);
    // The second change finds the window held already, so the hold is logged once and pushed once.
    plug(laptop);
    expect(output.heldDisplay()).toMatchObject({ id: 2, label: 'Projector' });
    expect([last('setOpacity'), last('setClickThrough')]).toEqual([0, true]);
    // Unseen means transparent, not hidden: to the system the window is still shown.
    expect(shown().isVisible()).toBe(true);

    plug(laptop, projector);
    expect(output.heldDisplay()).toBeNull();
    expect([last('setOpacity'), last('setClickThrough')]).toEqual([1, false]);
    expect(shown().getBounds()).toEqual(projector.bounds);
    expect(shown().id).toBe(1);
    // The window is moved home before the hold is lifted; the other way round, it could be seen on
    // the laptop for a moment.
    expect(lines()).toEqual([
      ['output-held', { outputDisplayId: 2, held: true }],
      ['output-moved', { fromDisplayId: 2, targetDisplayId: 2, targetBounds: projector.bounds, cause: 'returned' }],
      ['output-held', { outputDisplayId: 2, held: false }],
    ]);
    expect(pushes).toEqual([['held changed'], ['held changed']]);
  });

  // The same label under a new id counts as the same display, and the new id is stored. Not so
  // while the controller is on it, where the output would cover the controls, unless the operator
  // forces dual output.
  it.each([
    ['under another id', { ...projector, id: 9 }, laptop.id, false, 9],
    ['as another display', { ...projector, id: 9, label: 'Other' }, laptop.id, false, null],
    ['under another id, with the controller on it', { ...projector, id: 9 }, 9, false, null],
    ['under another id, with the controller on it, as the operator wants it', { ...projector, id: 9 }, 9, true, 9],
  ])('and comes back %s', async (_, back, controllerDisplayId, forceDualOutput, shownOn) => {
    const { plug, output, state, saved } = await setUp({ forceDualOutput });
    plug(laptop);
    state.controllerDisplayId = controllerDisplayId;
    plug(laptop, back);
    // While the window is held this is the id it waits for, otherwise the one it is on. A row with
    // null thus expects 2, the projector still awaited.
    expect(output.heldDisplay()?.id ?? output.displayId()).toBe(shownOn ?? projector.id);
    expect(saved).toEqual(shownOn ? [shownOn] : []);
  });

  it('is not taken for another of the same make that stood beside it', async () => {
    const { plug, output, saved } = await setUp();
    const twin = { ...projector, id: 4, bounds: { ...projector.bounds, x: 5760 } };
    plug(laptop, projector, twin);
    output.setDisplay(twin.id);
    plug(laptop);
    // The projector returns under its own id and was known beside the twin, so it can't be the
    // twin with a new number.
    plug(laptop, projector);
    plug(laptop, projector, stage);
    output.setDisplay(twin.id);
    expect([output.heldDisplay()?.id, saved]).toEqual([twin.id, [twin.id]]);

    // Now one alike comes with an id not seen before, while the projector is there as itself: it
    // is taken for the twin, and the window goes to 9.
    plug(laptop, projector, stage, { ...twin, id: 9, bounds: { ...projector.bounds, x: 7680 } });
    expect([output.heldDisplay(), output.displayId()]).toEqual([null, 9]);
  });

  it('leaves the window seen on the one that mirrors it, in whatever order they go and come', async () => {
    const { plug, output, saved } = await setUp();
    // Displays that mirror each other share their origin, here x 1920, though their sizes differ.
    const mirror = { ...stage, bounds: { ...stage.bounds, x: projector.bounds.x } };
    // Changes the displays and answers where the window is seen, or null while it is held. The
    // calls run in turn on one window, so each step starts from the one before.
    const shownOn = (displays: Display[]) => {
      plug(laptop, ...displays);
      return output.heldDisplay() ? null : output.displayId();
    };
    const both = [projector, mirror];
    expect([both, [mirror], both, [projector]].map(shownOn)).toEqual([2, 3, 2, 2]);
    expect([[], [mirror], [], [projector]].map(shownOn)).toEqual([null, 3, null, 2]);
    // In the end, they show different things.
    expect([both, [mirror], [projector, stage], [stage]].map(shownOn)).toEqual([2, 3, 2, null]);
    // Going over to a mirror isn't the operator's choice, so nothing is stored.
    expect(saved).toEqual([]);
  });

  it('is not taken for one that moves to its place', async () => {
    const { plug, output } = await setUp();
    // The two were never there together as mirrors, so having the same bounds isn't enough.
    plug(laptop, { ...stage, bounds: projector.bounds });
    expect(output.heldDisplay()?.id).toBe(projector.id);
  });

  it('with a session that ends meanwhile closes its window at once', async () => {
    const { plug, output, state, shell } = await setUp();
    plug(laptop);
    state.session = false;
    output.scheduleDeferredClose();
    // No time has passed: the two seconds for which a seen window is kept don't apply to a held
    // one.
    expect(shell.windows.all()).toEqual([]);
  });
});

describe('a pick', () => {
  it.each<[string, Display, Partial<OutputWindowSettings>, string, number]>([
    ['moves the window', stage, {}, 'moved', 3],
    ['of its own display changes nothing', projector, {}, 'already-there', 2],
    ["of the controller's display is for later", laptop, {}, 'declined-controller-display', 2],
    ['of one that mirrors it is for later', { ...stage, bounds: laptop.bounds }, {}, 'declined-controller-display', 2],
    ["of the controller's display counts when the operator wants it", laptop, { forceDualOutput: true }, 'moved', 1],
  ])('%s', async (_, picked, settings, outcome, shownOn) => {
    const { output, shown, saved, shell, lines } = await setUp(settings);
    shell.displays.set([laptop, projector, stage].map((display) => (display.id === picked.id ? picked : display)));
    expect(output.setDisplay(picked.id)).toEqual({ success: true });
    // The choice is stored and reported as a success even when the window stays where it is, since
    // a declined pick is kept for later.
    expect(saved).toEqual([picked.id]);
    expect(lines()[1]).toEqual(['output-picked', { pickedDisplayId: picked.id, outputDisplayId: 2, outcome }]);
    expect(shell.displays.matching(shown().getBounds()).id).toBe(shownOn);
    expect(shown().isFullScreen()).toBe(true);
  });

  it('without a window is for the next session', async () => {
    const { output, saved, shell, lines } = await setUp();
    await output.close();
    lines();
    output.setDisplay(3);
    expect([saved, shell.windows.all()]).toEqual([[3], []]);
    const outcome = 'saved-for-next-play';
    expect(lines()).toEqual([['output-picked', { pickedDisplayId: 3, outputDisplayId: null, outcome }]]);
  });

  it('of a display that has gone is refused', async () => {
    const { output, saved } = await setUp();
    expect(output.setDisplay(7)).toEqual({ success: false, error: 'Display not found' });
    expect(saved).toEqual([]);
  });

  it('of the display that the window waits for changes nothing', async () => {
    const { plug, output, saved, lines } = await setUp();
    plug(laptop);
    lines();
    // The projector isn't plugged in, yet the pick isn't refused like that of an unknown display,
    // because it is the one being waited for.
    expect(output.setDisplay(2)).toEqual({ success: true });
    expect([saved, lines()]).toEqual([[], []]);
  });
});

describe('on macOS a full-screen window', () => {
  async function slowToLeave() {
    const rig = await setUp({ isMac: true });
    const window = rig.shown();
    const { setFullScreen } = window;
    // Leaving full screen takes effect after 700 ms, entering it at the next turn of the clock.
    window.setFullScreen = (on) => void rig.time.timers.after(on ? 0 : 700, () => setFullScreen(on));
    return rig;
  }

  it('moves unseen, once it has left full screen', async () => {
    const { output, shown, last, time } = await slowToLeave();
    const window = shown();
    output.setDisplay(3);
    time.pass(699);
    expect([last('setOpacity'), window.getBounds()]).toEqual([0, projector.bounds]);
    time.pass(1);
    expect([last('setOpacity'), window.getBounds(), window.isFullScreen()]).toEqual([1, stage.bounds, true]);
  });

  it('follows a display that gets another id on the way there', async () => {
    const { output, plug, time } = await slowToLeave();
    output.setDisplay(3);
    // The window is still on its way when the stage goes and returns as 9; the move has to end
    // there and not at the id it began with.
    plug(laptop, projector);
    plug(laptop, projector, { ...stage, id: 9 });
    time.pass(5000);
    expect([output.displayId(), output.heldDisplay()]).toEqual([9, null]);
  });

  it('that cannot be moved home stays unseen, and is sent again when the operator picks its display', async () => {
    const { plug, output, shown, last, time, lines } = await setUp({ isMac: true });
    plug(laptop);
    const window = shown();
    const { setBounds } = window;
    window.setBounds = () => undefined;
    plug(laptop, projector);
    time.pass(1399);
    lines();
    // The last of 15 tries comes at 1400 ms, which fits one at once and 14 more, 100 ms apart.
    time.pass(1);
    expect(lines()).toEqual([['output-move-failed', { targetDisplayId: 2, tries: 15 }]]);
    expect([output.heldDisplay()?.id, last('setOpacity')]).toEqual([2, 0]);

    window.setBounds = setBounds;
    // The projector is plugged in now, so picking it starts the move again, unlike a pick made
    // while it is gone.
    output.setDisplay(2);
    expect([output.heldDisplay(), last('setOpacity'), window.getBounds()]).toEqual([null, 1, projector.bounds]);
  });
});

it("is never raised over the operator's controls, and says so once a window", async () => {
  const { output, shell, state, lines } = await setUp();
  const raised = () => shell.calls.filter(([name]) => name === 'window1.moveTop').length;
  output.raise();
  expect(raised()).toBe(1);
  lines();
  state.controllerDisplayId = projector.id;
  output.raise();
  // Two raises are skipped here, but the window gets a single line in the log.
  output.raise();
  expect(raised()).toBe(1);
  expect(lines()).toEqual([['raise-skipped-shared-display', { controllerDisplayId: 2, outputDisplayId: 2 }]]);
  state.settings = { forceDualOutput: true };
  output.raise();
  expect(raised()).toBe(2);
});

it.each([
  [true, projector, { x: 1920, y: 0, width: 800, height: 600 }],
  [true, stage, projector.bounds],
  [false, projector, projector.bounds],
])('fits a plain window to its own display alone: %s', async (windowedMode, changed, bounds) => {
  const { output, displayOf, shown } = await setUp({ isMac: true, windowedMode });
  // The new size is handed in with the record alone; the system's list stays as it was. A
  // full-screen window keeps its bounds, and so does one that is on another display.
  output.refitToDisplay({ ...displayOf(changed), bounds: { ...changed.bounds, width: 800, height: 600 } });
  expect(shown().getBounds()).toEqual(bounds);
});

// The reason decides only whether the failure is logged; the black page and the report of the loss
// come in all three cases.
it.each([
  ['crashed', [['output.renderer-crashed', { outputDisplayId: 2, reason: 'crashed', exitCode: 5 }]]],
  ['killed', []],
  ['clean-exit', []],
])('is black, and tells of it, once its page has %s', async (reason, told) => {
  const { shown, output, lines, lost } = await setUp();
  lines();
  shown().page.emit('gone', { reason, exitCode: 5 });
  expect([lines(), output.page(), lost]).toEqual([told, null, ['window']]);
  expect(shown().page.shown?.page).toBe('black.html');
  // The black page may fail as well.
  shown().page.emit('gone', { reason, exitCode: 5 });
  shown().close();
  expect(lost).toHaveLength(1);
});

it('tells of a window that somebody else has closed', async () => {
  const { shown, open, output, lost } = await setUp();
  // A close from outside counts as a loss; the one that the output itself is asked for below
  // doesn't.
  shown().close();
  expect(lost).toEqual(['window']);
  await open();
  await output.close();
  expect(lost).toHaveLength(1);
});
