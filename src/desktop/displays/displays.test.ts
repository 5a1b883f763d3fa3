/*
 * Checks the list of displays and the two sources that fill it: virtual screens, and the outputs
 * of an X11 desktop. The list is tested for its events and for finding the display under a
 * rectangle, with two virtual screens as data. The sources are tested as plain conversions, from
 * text or outputs to displays, so neither a browser nor an X server has to run.
 */
import { expect, test } from 'vitest';
import type { Display } from '../types';
import { createDisplays } from './displays';
import { displaysOfScreens, readScreens, twoScreens } from './headless-displays';
import { displaysOf } from './x11-displays';

const [first, second] = readScreens(twoScreens) as [Display, Display];

test('tells what changed once the list is up to date', () => {
  const displays = createDisplays((error) => {
    throw error;
  });
  const heard: string[] = [];
  for (const event of ['added', 'removed', 'metrics-changed'] as const) {
    // The count is read inside the listener, which shows that the new list is in place before
    // anyone hears of it.
    displays.on(event, ({ id }) => heard.push(`${event} ${id - first.id} of ${displays.all().length}`));
  }
  // The first update only makes the list known and emits nothing, hence no `added 0`.
  displays.update([first]);
  displays.update([first, second]);
  // One call, two events: the second display is missing, and the first keeps its id with another
  // rotation. Removals are told first.
  displays.update([{ ...first, rotation: 90 }]);
  expect(heard).toEqual(['added 1 of 2', 'removed 1 of 1', 'metrics-changed 0 of 1']);
});

// The last two rectangles touch no display. Their overlap is a negative distance, and the largest,
// the one closest to zero, wins.
test.each([
  [{ x: 10, y: 10, width: 100, height: 100 }, 0],
  [{ x: 1800, y: 0, width: 1000, height: 700 }, 1],
  [{ x: 5000, y: 100, width: 10, height: 10 }, 1],
  [{ x: -500, y: 100, width: 10, height: 10 }, 0],
])('finds the display with most of %o', (rect, index) => {
  const displays = createDisplays(() => undefined);
  displays.update([first, second]);
  // `toBe` asks for the very object that was passed to `update`, not a copy.
  expect(displays.matching(rect)).toBe([first, second][index]);
});

test('has a display to measure by while there is none', () => {
  const displays = createDisplays(() => undefined);
  expect(displays.matching({ x: 0, y: 0, width: 1, height: 1 }).bounds.width).toBeGreaterThan(0);
});

test('reads virtual displays as the browser does', () => {
  const screens = [
    { width: 1280, height: 720, left: 0, top: 0, devicePixelRatio: 1, id: '2300000000', isPrimary: true },
    { width: 960, height: 540, left: 1280, top: 0, devicePixelRatio: 2, id: '2300000001', isPrimary: false },
  ].map((screen) => ({ ...screen, label: '', orientation: { angle: 0 }, isInternal: false }));
  expect(readScreens('{1280x720}{1280,0 1920x1080 devicePixelRatio=2}')).toEqual(displaysOfScreens(screens));
});

const output = {
  name: 'HDMI-1',
  label: 'Projector',
  bounds: { x: 3840, y: 0, width: 1920, height: 1080 },
  rotation: 0,
  internal: false,
  primary: false,
} as const;
const panel = {
  ...output,
  name: 'eDP-1',
  label: 'eDP-1',
  bounds: { ...output.bounds, x: 0 },
  internal: true,
  primary: true,
} as const;

test('keeps a display its number, wherever it stands', () => {
  const [, projector] = displaysOf([output, panel], 2);
  // Pixels divided by the scale of 2: 3840 becomes 1920, and 1920x1080 becomes 960x540.
  expect(projector?.bounds).toEqual({ x: 1920, y: 0, width: 960, height: 540 });
  expect(displaysOf([{ ...output, bounds: panel.bounds }], 1)[0]?.id).toBe(projector?.id);
});

// The panel covers 0 to 1920. From 1800 on, the projector shares only 120 pixels with it and stays
// a display.
test.each([
  ['mirrored', { x: 0, width: 1920 }, ['eDP-1']],
  ['mirrored in its own size', { x: 0, width: 1280 }, ['eDP-1']],
  ['beside the panel', { x: 1920, width: 1920 }, ['eDP-1', 'Projector']],
  ['a little over its edge', { x: 1800, width: 1920 }, ['eDP-1', 'Projector']],
])('a projector %s is a display of its own only where it shows something else', (_where, place, labels) => {
  const projector = { ...output, bounds: { ...output.bounds, ...place } };
  // The projector is given first, yet the panel must remain even when neither is primary.
  for (const primary of [true, false]) {
    expect(displaysOf([projector, { ...panel, primary }], 1).map(({ label }) => label)).toEqual(labels);
  }
});

test('projectors that mirror each other are a display each: one may be switched off alone', () => {
  const other = { ...output, name: 'HDMI-2', label: 'Other projector' };
  expect(displaysOf([output, other, panel], 1).map(({ label }) => label)).toEqual([
    'eDP-1',
    'Projector',
    'Other projector',
  ]);
});
