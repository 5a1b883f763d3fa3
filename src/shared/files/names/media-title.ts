import { type JsonRecord, nonEmptyString } from '../../values/json';

/** Characters; one counts once however many bytes it takes. */
const MAX_TITLE_LENGTH = 200;
const CONTROL_RUN = /\p{Cc}+/gu;

/** Whether the operator has given a file of their own a title. */
export const hasMediaTitle = nonEmptyString;

/** What a typed title is stored as; null gives the file its filename back. */
export function storedMediaTitle(typed: string, filename: string | null): string | null {
  const onOneLine = typed.replace(CONTROL_RUN, ' ').trim();
  const title = [...onOneLine].slice(0, MAX_TITLE_LENGTH).join('').trim();
  return title === '' || title === filename ? null : title;
}

/** A file's title once a playlist of the account has brought one: what the operator has set on this computer stays. */
export function adoptedMediaTitle(
  { title, setHere }: { readonly title: string | null; readonly setHere: boolean },
  pulled: unknown,
  filename: string | null,
): string | null {
  return setHere || typeof pulled !== 'string' ? title : storedMediaTitle(pulled, filename);
}

/** The name to print: the title that the operator gave a file of their own, else its filename; null with neither. */
export function shownMediaName(title: string | null, filename: string | null): string | null {
  return title || filename || null;
}

/**
 * A slide's own name, or null where its file's title shows instead: a slide pulled while its file was away is named by
 * the filename, which gives way once the file has a title.
 */
export function slideOwnName(
  slideTitle: string | null,
  file: { readonly isOwnMedia: boolean; readonly title: string | null; readonly filename: string | null },
): string | null {
  return file.isOwnMedia && file.title && slideTitle === file.filename ? null : slideTitle;
}

/**
 * Whether a slide is called after one of the operator's own files, whose name stands for it while that is away. Such a
 * name leaves with the file.
 */
export function bearsNameOf(slideTitle: string | null, { title, filename }: JsonRecord): boolean {
  return slideTitle !== null && (slideTitle === filename || slideTitle === title);
}
