import { attempt } from '../../../../../shared/values/attempt';
import { parseJson } from '../../../../../shared/values/json';

/**
 * What was written for a slide that hasn't been made, or for what lies behind one. It outlives the picker, and the window: a
 * stray press beside it costs nothing.
 */
type Draft = 'text-slide' | 'text-background' | 'slideshow-title';

const keyOf = (draft: Draft) => `draft:${draft}`;

export const readDraft = (draft: Draft): unknown =>
  attempt(() => parseJson(localStorage.getItem(keyOf(draft)) ?? ''), null);

export const keepDraft = (draft: Draft, written: unknown): void =>
  attempt(() => localStorage.setItem(keyOf(draft), JSON.stringify(written)), undefined);

/** It has become what it was written for. */
export const endDraft = (draft: Draft): void => attempt(() => localStorage.removeItem(keyOf(draft)), undefined);
