/*
 * Checks the rules for choosing, naming, listing and logging output displays, from plain records
 * up to a whole session. The first tables feed hand-made records to the functions under test, with
 * options spread over a default in which nothing is saved; later tests drive the screen resolver
 * and the session display through a fake desktop shell and a recording log. The shared scene is a
 * primary laptop and two projectors that differ in id and place alone.
 */
import { describe, expect, it, vi } from 'vitest';
import { createFakeShell, fakeDisplay } from '../../../../desktop/testing/fake-shell';
import { createRecordingLog } from '../../../../shared/testing/recording-log';
import { aspectLabel } from './aspect-label';
import { type DisplayOptions, resolveOutputDisplay } from './choose-display';
import type { DisplayRecord } from './display';
import { resolveDisplayConflict } from './display-conflict';
import { createDisplayLog, createPlayStartTopologyLogger } from './display-log';
import { createScreenDisplayResolver } from './display-resolver';
import { checkOutputDisplayChoice, heldPickerRow, pickerRowsFrom } from './picker-rows';
import { readSavedFacts, savedFactsOf } from './saved-facts';
import { createSessionDisplay } from './session-display';

/**
 * Id 1 makes a display the primary one. All share `y` and size, so two with the same `x` count as
 * mirrors of each other, and an equal label makes them alike.
 */
const displayAt = (id: number, x: number, label = 'Projector'): DisplayRecord => ({
  id,
  isPrimary: id === 1,
  label,
  bounds: { x, y: 0, width: 1920, height: 1080 },
});
const laptop = displayAt(1, 0, 'Laptop');
const left = displayAt(2, 1920);
const right = displayAt(3, 3840);
const nothingSaved: DisplayOptions = {
  savedDisplayId: null,
  savedDisplayFacts: null,
  controllerDisplayId: 1,
  forceDualOutput: false,
};
/**
 * Id 0 belongs to none of the displays, so a match can only come from label and bounds.
 */
const factsAt = (x: number, label?: string) => savedFactsOf(displayAt(0, x, label));

describe('the output opens on', () => {
  const single = 'controller-display-fallback-single';
  // Each row gives the displays, what differs from `nothingSaved`, and the id and reason expected.
  // Id 3 at x 1920 mirrors id 2, so controls on 2 rule out both. Facts at x 0 with the label
  // Projector still find id 3 when id 2 is called Stage, as one display alone fits. With two alike
  // the place decides: 3840 gives id 3, while 7 fits neither and the first external display is
  // taken.
  it.each<[string, DisplayRecord[], Partial<DisplayOptions>, number | null, string]>([
    ['nothing but an external display', [laptop], { savedDisplayId: 1 }, null, 'no-external'],
    ['the first without a choice', [laptop, left, right], {}, 2, 'first-external-fallback'],
    ['the chosen one', [laptop, left, right], { savedDisplayId: 3 }, 3, 'saved-choice'],
    ['never the primary one', [laptop, left], { savedDisplayId: 1 }, 2, 'first-external-fallback'],
    [
      'another than the controls',
      [laptop, left, right],
      { controllerDisplayId: 2 },
      3,
      'controller-display-avoided-default',
    ],
    ['none but the controls', [laptop, left], { controllerDisplayId: 2 }, null, single],
    ['none that mirrors the controls', [laptop, left, displayAt(3, 1920)], { controllerDisplayId: 2 }, null, single],
    [
      'none where the choice has the controls',
      [laptop, left, right],
      { controllerDisplayId: 2, savedDisplayId: 2 },
      null,
      single,
    ],
    [
      'the controls if it must',
      [laptop, left],
      { controllerDisplayId: 2, forceDualOutput: true },
      2,
      'first-external-fallback',
    ],
    [
      'a renumbered one',
      [laptop, displayAt(2, 1920, 'Stage'), right],
      { savedDisplayId: 9, savedDisplayFacts: factsAt(0) },
      3,
      'saved-choice-by-facts',
    ],
    [
      'the one of two alike that stands there',
      [laptop, left, right],
      { savedDisplayFacts: factsAt(3840) },
      3,
      'saved-choice-by-facts',
    ],
    [
      'the first of two alike that both moved',
      [laptop, left, right],
      { savedDisplayFacts: factsAt(7) },
      2,
      'first-external-fallback',
    ],
    [
      'no renumbered one with the controls',
      [laptop, left, displayAt(3, 3840, 'Stage')],
      { savedDisplayFacts: factsAt(1920), controllerDisplayId: 2 },
      3,
      'controller-display-avoided-default',
    ],
  ])('%s', (_, displays, options, id, reason) => {
    const resolution = resolveOutputDisplay(displays, { ...nothingSaved, ...options });
    expect([resolution.display?.id ?? null, resolution.reason]).toEqual([id, reason]);
  });
});

// Only label and bounds are kept, so `more` is dropped. An empty label and a negative `y` are
// valid, but a missing label, a missing height or a height given as text makes the whole result
// null.
it.each([
  [
    { label: '', bounds: { x: 0, y: -5, width: 1, height: 2 }, more: 1 },
    { label: '', bounds: { x: 0, y: -5, width: 1, height: 2 } },
  ],
  [{ label: 'A', bounds: { x: 0, y: 0, width: 1 } }, null],
  [{ label: 'A', bounds: { x: 0, y: 0, width: 1, height: '2' } }, null],
  [{ bounds: { x: 0, y: 0, width: 1, height: 2 } }, null],
  ['Projector', null],
  [null, null],
])('reads the saved facts %j', (stored, facts) => expect(readSavedFacts(stored)).toEqual(facts));

// A live output counts only while its display is in the list, so 7 gives way to 2, the display of
// the next session. A held output counts also without it, so 7 stays selected. An output in place
// on the controls keeps `wouldFallBack` false although the next session would be single.
it.each([
  ['nothing there yet', {}, {}, { selectedId: 2, nextPlayMode: 'dual' }],
  ['the controls in the way', { controllerDisplayId: 2 }, {}, { wouldFallBack: true, nextPlayMode: 'single' }],
  [
    'an output that stays all the same',
    { controllerDisplayId: 2 },
    { liveOutputDisplayId: 2 },
    { selectedId: 2, nextPlayMode: 'single' },
  ],
  [
    'an output that waits',
    { controllerDisplayId: 2 },
    { liveOutputDisplayId: 7, heldOutputDisplayId: 7 },
    { selectedId: 7, outputHeld: true, nextPlayMode: 'single' },
  ],
  ['an output whose display has just gone', {}, { liveOutputDisplayId: 7 }, { selectedId: 2, nextPlayMode: 'dual' }],
])('warns the operator of %s', (_, options, inPlace, conflict) => {
  const nowhere = { liveOutputDisplayId: null, heldOutputDisplayId: null };
  expect(resolveDisplayConflict([laptop, left], { ...nothingSaved, ...options }, { ...nowhere, ...inPlace })).toEqual({
    count: 2,
    wouldFallBack: false,
    forceDualOutput: false,
    selectedId: null,
    outputHeld: false,
    ...conflict,
  });
});

it('passes on each change of the displays once', () => {
  const { displays } = createFakeShell();
  const resolver = createScreenDisplayResolver(displays);
  const heard: string[] = [];
  const stop = resolver.onChange((event) => void heard.push(event));
  resolver.onMetricsChanged(({ id }) => void heard.push(`metrics of ${id}`));
  // The resolver has no metrics of this display yet, so the first change is passed on whatever it
  // was.
  displays.set([fakeDisplay({ label: 'Named' })]);
  // The label isn't part of the fingerprint: `onChange` stays silent and only `onMetricsChanged`
  // hears this.
  displays.set([fakeDisplay({ label: 'Named again' })]);
  displays.set([fakeDisplay({ scaleFactor: 2 })]);
  displays.set([fakeDisplay({ scaleFactor: 2 }), fakeDisplay({ id: 2 })]);
  expect([resolver.hasExternalDisplay(), resolver.listDisplays().map(({ isPrimary }) => isPrimary)]).toEqual([
    true,
    [true, false],
  ]);
  displays.set([fakeDisplay({ scaleFactor: 2 })]);
  // Only `onChange` is stopped. A second `display-removed` in the list would show that its
  // subscription was left.
  stop();
  displays.set([]);
  const metrics = ['display-metrics-changed', 'metrics of 1'];
  expect(heard).toEqual([...metrics, 'metrics of 1', ...metrics, 'display-added', 'display-removed']);
});

// 2560 by 1080 is 2.370, which is 0.037 from 21:9 and so beyond the tolerance of 0.02: the label
// has the number alone.
it.each([
  [1920, 1080, '1.778 (~16:9)'],
  [1024, 768, '1.333 (~4:3)'],
  [1280, 1024, '1.250 (~5:4)'],
  [2560, 1080, '2.370'],
  [0, 1080, null],
])('names the shape of %i by %i', (width, height, label) => expect(aspectLabel({ width, height })).toBe(label));

describe('the picker', () => {
  const bounds = { x: 0, y: 0, width: 1920, height: 1080 };
  // Bounds times scale give the size in the label: 1920×1080 at 2 becomes 3840×2160, and a scale
  // of 0 leaves it unscaled. Generic or empty names give way to a number, which starts at 2 as the
  // primary display comes first in the list.
  const offered = [
    { id: 9, label: ' Generic PnP Monitor' },
    { id: 4, label: 'Default   Monitor' },
    { id: 5, label: '', scaleFactor: 2 },
    { id: 6, label: 'Epson ', scaleFactor: 0, internal: true },
  ].map((display) => fakeDisplay({ internal: false, bounds, ...display }));
  const rows = pickerRowsFrom({ all: () => [fakeDisplay(), ...offered], primary: () => fakeDisplay() });

  it('tells the external displays apart', () => {
    expect(rows.map(({ id, label }) => [id, label])).toEqual([
      [9, 'Display 2 — 1920×1080'],
      [4, 'Display 3 — 1920×1080'],
      [5, 'Display 4 — 3840×2160'],
      [6, 'Epson (built-in) — 1920×1080'],
    ]);
  });

  it.each([
    ['Epson', 'Epson (disconnected)'],
    ['Generic Monitor', 'Display (disconnected)'],
    ['', 'Display (disconnected)'],
  ])('keeps the row of a missing display: %s', (label, shown) =>
    expect(heldPickerRow(displayAt(2, 0, label))).toEqual({ id: 2, label: shown, disconnected: true }),
  );

  it('takes only what it offers', () => {
    const refused = { success: false, error: 'That display is not available for output' };
    // The primary display 1 isn't among the rows, and the text '9' isn't turned into a number.
    expect([9, 1, '9', undefined].map((id) => checkOutputDisplayChoice(rows, id))).toEqual([
      { success: true, displayId: 9 },
      refused,
      refused,
      refused,
    ]);
  });
});

describe('a session', () => {
  // `options` is a function so that a test can make it throw. `onBattery` throws at every call,
  // and the log lines are still written, with null in its place.
  function setUp(options: () => DisplayOptions) {
    const shell = createFakeShell();
    const log = createRecordingLog();
    const resolver = createScreenDisplayResolver(shell.displays);
    const onBattery = () => {
      throw new Error('No power supply');
    };
    const displayLog = createDisplayLog({ log, listDisplays: () => [], onBattery });
    const display = createSessionDisplay({
      blocker: shell.power.sleepBlocker,
      resolver,
      log: displayLog,
      logPlayStartTopology: createPlayStartTopologyLogger(displayLog, () => ({
        displays: [laptop, left],
        options: options(),
      })),
    });
    return { shell, log, display };
  }
  const always = { onBattery: null, displays: [] };

  it('keeps the displays awake and follows them', () => {
    const { shell, log, display } = setUp(() => nothingSaved);
    const onTopologyChanged = vi.fn();
    display.hold();
    // Holding or releasing twice leaves one line each in the log, so the second call must do
    // nothing new.
    display.hold();
    display.watch({ context: 'playlist-start', mode: 'dual', onTopologyChanged });
    shell.displays.set([]);
    display.release();
    display.release();
    // After the release a change is no longer heard, which keeps the count at one.
    shell.displays.set([fakeDisplay()]);
    expect(onTopologyChanged).toHaveBeenCalledOnce();
    expect(shell.power.sleepBlocker.isStarted(1)).toBe(false);
    const chosen = { selectedId: 2, savedId: null, forcedDual: false, reason: 'first-external-fallback' };
    expect(log.lines.map(({ name, payload }) => [name, payload])).toEqual([
      ['playback.display.sleep-blocked', { ...always, blockerId: 1 }],
      ['playback.display.topology', { ...always, context: 'playlist-start', mode: 'dual', ...chosen }],
      ['playback.display.sleep-released', { ...always, blockerId: 1 }],
    ]);
  });

  it('starts also when its choice of a display cannot be told', () => {
    const { log, display } = setUp(() => {
      // The error arises inside `inputs()`, where `attempt` catches it, so the line is written
      // with the choice left empty.
      throw new Error('No settings');
    });
    display.watch({ context: 'single-media-start', mode: 'single', onTopologyChanged: () => undefined });
    const unknown = { selectedId: null, savedId: null, forcedDual: false, reason: null };
    expect(log.lines[0]?.payload).toEqual({ ...always, context: 'single-media-start', mode: 'single', ...unknown });
  });
});
