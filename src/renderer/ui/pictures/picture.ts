import type { ReactNode } from 'react';
import type { ViewFrameOptions } from '../testing/view-frame';

/** One state of a screen, as `npm run pictures` draws it. */
export interface Picture extends ViewFrameOptions {
  readonly view: ReactNode;
  /** What a person does before it is taken. */
  readonly act?: (page: HTMLElement) => void | Promise<void>;
  /** Other than the window's usual and its smallest size. */
  readonly sizes?: readonly (readonly [width: number, height: number])[];
}

/**
 * Pictures by name. A screen keeps its own beside its views in `NAME.pictures.tsx`, as the default export; each is made anew
 * when it is drawn.
 */
export type Pictures = Readonly<Record<string, () => Picture>>;
