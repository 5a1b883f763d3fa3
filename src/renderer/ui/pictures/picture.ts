import type { ReactNode } from 'react';
import type { FramedView, ViewFrameOptions } from '../testing/view-frame';

/** One state of a screen, as `npm run pictures` draws it. */
export interface Picture extends ViewFrameOptions {
  readonly view: ReactNode;
  /** What a person does, or the main process tells, before it is taken. */
  readonly act?: (page: HTMLElement, frame: Pick<FramedView, 'bridge' | 'store'>) => void | Promise<void>;
  /** Other than the window's usual and its smallest size. */
  readonly sizes?: readonly (readonly [width: number, height: number])[];
}

/**
 * Pictures by name. A screen keeps its own beside its views in `NAME.pictures.tsx`, as the default export; each is made anew
 * when it is drawn.
 */
export type Pictures = Readonly<Record<string, () => Picture>>;
