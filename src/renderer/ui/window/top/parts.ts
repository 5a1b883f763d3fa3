declare module 'react' {
  interface AriaAttributes {
    readonly 'data-part'?: WindowPart | undefined;
  }
}

/** What a part of the window is to the keyboard. It says so itself, whatever it looks like. */
export type WindowPart =
  | 'screen'
  /** What was opened beside the rest. */
  | 'panel'
  /** Stands in a list among others like it. */
  | 'row'
  | 'window-buttons'
  | 'presenter'
  | 'mini-player'
  /** Takes the whole window, and the keys with it. */
  | 'own-keys'
  /** Leaves a running service its keys, though it lies over everything. */
  | 'service-keys';

/** The selector of these parts. */
export const parts = (...names: readonly WindowPart[]): string =>
  names.map((name) => `[data-part="${name}"]`).join(', ');

/** Whether keys write words there. */
export const isTypedInto = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && target.closest(':read-write') !== null;
