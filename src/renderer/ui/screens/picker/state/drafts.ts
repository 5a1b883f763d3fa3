import { textOverlayOf } from '../../../../../shared/slides/look/text-overlay';
import { attempt } from '../../../../../shared/values/attempt';
import { parseJson } from '../../../../../shared/values/json';

/**
 * What was written for a slide that hasn't been made, or for what lies behind one. It outlives the picker, and the window: a
 * stray press beside it costs nothing.
 */
type Draft = WordsDraft | 'slideshow-title';
export type WordsDraft = `${'text' | 'colour'}-${'slide' | 'background'}`;

const keyOf = (draft: Draft) => `draft:${draft}`;

export const readDraft = (draft: Draft): unknown =>
  attempt(() => parseJson(localStorage.getItem(keyOf(draft)) ?? ''), null);

export const keepDraft = (draft: Draft, written: unknown): void =>
  attempt(() => localStorage.setItem(keyOf(draft), JSON.stringify(written)), undefined);

/** Words on a colour leave those alone that wait for a text slide. Whoever makes one finds either. */
export function wordsDraft(makes: 'slide' | 'background', withText: boolean): WordsDraft {
  const isWaiting = (draft: WordsDraft) => textOverlayOf(readDraft(draft)) !== null;
  const [text, colour] = [`text-${makes}`, `colour-${makes}`] as const;
  const isApart = withText ? isWaiting(colour) && !isWaiting(text) : isWaiting(text);
  return isApart ? colour : text;
}

/** It has become what it was written for. */
export const endDraft = (draft: Draft): void => attempt(() => localStorage.removeItem(keyOf(draft)), undefined);
