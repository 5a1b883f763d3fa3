/*
 * Turns a headless browser's screens into `Display` records, either from the text of its switch or
 * from the screen list that the browser reports.
 */
import type { ScreenInfo } from '../browser/commands';
import type { Display } from '../types';

export const twoScreens = '{1920x1080}{1920,0 1280x720}';

/** The number that a headless browser gives its first display. */
const FIRST_ID = 2_300_000_000;

/** Reads virtual displays as the browser's switch writes them: `{1920x1080}{1920,0 1280x720 devicePixelRatio=2}`. */
export function readScreens(screens: string): Display[] {
  return [...screens.matchAll(/\{\s*(?:(-?\d+),(-?\d+)\s+)?(\d+)x(\d+)([^}]*)\}/g)].map(
    ([, x = '0', y = '0', width = '0', height = '0', more = ''], index) => {
      const scaleFactor = Number(/devicePixelRatio=([\d.]+)/.exec(more)?.[1] ?? 1);
      // Size is divided by the pixel ratio and position is not: `{1920,0 1280x720
      // devicePixelRatio=2}` becomes 640x360 at x 1920.
      const bounds = {
        x: Number(x),
        y: Number(y),
        width: Math.floor(Number(width) / scaleFactor),
        height: Math.floor(Number(height) / scaleFactor),
      };
      const label = /label='([^']*)'/.exec(more)?.[1] ?? '';
      return { id: FIRST_ID + index, label, bounds, scaleFactor, rotation: 0, internal: false };
    },
  );
}

export function displaysOfScreens(screens: readonly ScreenInfo[]): Display[] {
  // `sort` works in place, so the copy leaves the caller's list as it was. The sort is stable: the
  // primary screen comes first and the others keep their order.
  return [...screens]
    .sort((one, other) => Number(other.isPrimary) - Number(one.isPrimary))
    .map((screen) => ({
      id: Number(screen.id),
      label: screen.label,
      bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
      scaleFactor: screen.devicePixelRatio,
      rotation: screen.orientation.angle,
      internal: screen.isInternal,
    }));
}
