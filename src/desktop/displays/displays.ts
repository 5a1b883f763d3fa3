import { isDeepStrictEqual } from 'node:util';
import { createEvents } from '../events';
import type { DesktopDisplays, Display, DisplayEvents, Rect } from '../types';

export interface Displays extends DesktopDisplays {
  /** Replaces the list, then tells what has changed since the first one. The primary display comes first. */
  update(displays: readonly Display[]): void;
}

/** What stands in while the computer shows its picture nowhere, for example with a closed lid. */
const noDisplay: Display = {
  id: 0,
  label: '',
  bounds: { x: 0, y: 0, width: 1280, height: 720 },
  scaleFactor: 1,
  rotation: 0,
  internal: false,
};

export function createDisplays(report: (error: unknown) => void): Displays {
  const events = createEvents<DisplayEvents>(report);
  let displays: readonly Display[] = [];
  let isKnown = false;
  const primary = () => displays[0] ?? noDisplay;

  return {
    on: events.on,
    all: () => displays,
    primary,
    matching(rect) {
      const covered = displays.map((display) => overlap(display.bounds, rect));
      const most = Math.max(...covered);
      return displays[covered.indexOf(most)] ?? primary();
    },
    update(next) {
      const before = new Map(displays.map((display) => [display.id, display]));
      displays = next;
      if (!isKnown) {
        isKnown = true;
        return;
      }
      for (const gone of before.values()) {
        if (!next.some(({ id }) => id === gone.id)) events.emit('removed', gone);
      }
      for (const display of next) {
        const old = before.get(display.id);
        if (!old) events.emit('added', display);
        else if (!isDeepStrictEqual(old, display)) events.emit('metrics-changed', display);
      }
    },
  };
}

/** The common area; for rectangles apart, their distance as a negative number, so that the nearest wins. */
export function overlap(one: Rect, other: Rect): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x);
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y);
  return width > 0 && height > 0 ? width * height : Math.min(width, 0) + Math.min(height, 0);
}
