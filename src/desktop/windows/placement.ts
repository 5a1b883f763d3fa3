import type { BrowserWindow } from '../browser/browser';
import type { WindowBounds } from '../browser/commands';
import type { Rect } from '../types';

export type WindowState = WindowBounds['windowState'];

/**
 * Where a window is and how much room it takes. The application is answered at once with what it asked for; the real
 * window follows in its time, and what the operator does to it is read back.
 */
export interface Placement {
  bounds(): Rect;
  /** The place that the window has when it isn't maximised, minimised or full-screen. */
  normalBounds(): Rect;
  state(): WindowState;
  setBounds(bounds: Rect): void;
  setState(state: WindowState): void;
  /** Back from being minimised to what it was before. */
  restore(): void;
  /** Back from filling its display, as large as it was before. */
  leaveFullScreen(): void;
  /** Gives the real window, just opened somewhere, its place. */
  attach(window: BrowserWindow): Promise<void>;
  /** Settles when the real window has been put where it was last wanted. */
  settled(): Promise<unknown>;
  /** The real window has changed. */
  readSoon(): void;
  end(): void;
}

export interface PlacementOptions {
  readonly bounds: Rect;
  readonly state: WindowState;
  readonly onStateChange: (state: WindowState, before: WindowState) => void;
  readonly onMoved: () => void;
  readonly report: (error: unknown) => void;
}

/** A window manager takes several steps to a new state, and the browser hears of them later than we do. */
const SETTLED_AFTER_MS = 60;
/** A busy browser would tell where its window was before, and nobody would ask again. */
const SETTLED_AT_LATEST_MS = 1000;

export function createPlacement(first: PlacementOptions): Placement {
  const { onStateChange, onMoved, report } = first;
  let window: BrowserWindow | null = null;
  let { bounds, state } = first;
  let normalBounds = first.bounds;
  let beforeMinimized: WindowState = 'normal';
  let beforeFullScreen: WindowState = 'normal';
  /** What the real window was last seen in. */
  let seenState: WindowState = 'normal';
  let seenBounds = bounds;
  let steps: Promise<unknown> = Promise.resolve();
  let waitingSteps = 0;
  let reading: NodeJS.Timeout | undefined;

  /** The browser takes one change of a window at a time, and of several only the last counts. */
  function apply(): void {
    waitingSteps += 1;
    steps = steps
      .then(() => (window && waitingSteps === 1 ? place(window) : undefined))
      .catch((error) => window && report(error))
      .then(() => {
        waitingSteps -= 1;
        readSoon();
      });
  }

  async function place(opened: BrowserWindow): Promise<void> {
    // The browser goes from one special state to another only through the normal one, where it can be moved.
    await opened.setBounds({ windowState: 'normal' });
    const { x, y, width, height } = normalBounds;
    await opened.setBounds({ left: x, top: y, width, height });
    if (state !== 'normal') await opened.setBounds({ windowState: state });
  }

  function readSoon(): void {
    const readNow = () => void read().catch((error) => window && report(error));
    clearTimeout(reading);
    reading = setTimeout(() => {
      readNow();
      reading = setTimeout(readNow, SETTLED_AT_LATEST_MS);
    }, SETTLED_AFTER_MS);
  }

  async function read(): Promise<void> {
    const found = await window?.getBounds();
    if (!found || !window || waitingSteps > 0) return;
    state = found.windowState;
    if (state !== 'minimized') bounds = { x: found.left, y: found.top, width: found.width, height: found.height };
    if (state === 'normal') normalBounds = bounds;
    const before = seenState;
    seenState = state;
    if (state !== before) onStateChange(state, before);
    const isMoved = (['x', 'y', 'width', 'height'] as const).some((side) => seenBounds[side] !== bounds[side]);
    seenBounds = bounds;
    if (isMoved) onMoved();
  }

  function setState(next: WindowState): void {
    if (state === next) return;
    if (next === 'minimized') beforeMinimized = state;
    if (next === 'fullscreen' && state !== 'minimized') beforeFullScreen = state;
    if (next === 'normal') bounds = normalBounds;
    state = next;
    apply();
  }

  return {
    bounds: () => bounds,
    normalBounds: () => normalBounds,
    state: () => state,
    setState,
    setBounds(next) {
      normalBounds = next;
      bounds = next;
      if (state !== 'minimized') state = 'normal';
      apply();
    },
    restore() {
      if (state === 'minimized') setState(beforeMinimized);
    },
    leaveFullScreen() {
      if (state === 'fullscreen') setState(beforeFullScreen);
    },
    async attach(opened) {
      window = opened;
      apply();
      await steps;
    },
    settled: () => steps,
    readSoon,
    end() {
      window = null;
      clearTimeout(reading);
    },
  };
}
