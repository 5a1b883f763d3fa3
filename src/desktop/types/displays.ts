import type { Subscribable } from './events';

export interface Rect {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface Display {
  readonly id: number;
  readonly label: string;
  readonly bounds: Rect;
  readonly scaleFactor: number;
  readonly rotation: number;
  readonly internal: boolean;
}

export type DisplayEvents = {
  added: [display: Display];
  removed: [display: Display];
  'metrics-changed': [display: Display];
};

/** The list is already updated when an event fires. */
export interface DesktopDisplays extends Subscribable<DisplayEvents> {
  all(): readonly Display[];
  primary(): Display;
  /** The display that holds most of the rectangle. */
  matching(rect: Rect): Display;
}
