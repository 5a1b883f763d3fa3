import { nonEmptyString, recordOf } from '../values/json';

const DEFAULT_TITLE_PRE = 'Pre-Service Music';
const DEFAULT_TITLE_POST = 'Post-Service Music';

/** Where a service-music entry stands in the running order; slides inside a slideshow don't count. */
export interface EntryPlace {
  /** "pre" or "post" as stored; anything else is no role. */
  readonly role?: string | null;
  readonly isFirst?: boolean;
  readonly isLast?: boolean;
  readonly current?: string | null;
}

/** Whether a title is one that the application gave, and may therefore change. */
export function isDefaultEntryTitle(title: unknown): boolean {
  if (typeof title !== 'string') return false;
  const trimmed = title.trim();
  return trimmed === DEFAULT_TITLE_PRE || trimmed === DEFAULT_TITLE_POST;
}

/** The title an entry gets by its role, else by its place. In the middle it keeps the default it has. */
export function defaultEntryTitle({ role, isFirst, isLast, current }: EntryPlace = {}): string {
  if (role === 'pre') return DEFAULT_TITLE_PRE;
  if (role === 'post') return DEFAULT_TITLE_POST;
  if (isFirst) return DEFAULT_TITLE_PRE;
  if (isLast) return DEFAULT_TITLE_POST;
  return current && isDefaultEntryTitle(current) ? current.trim() : DEFAULT_TITLE_PRE;
}

/** Whether a slideshow's settings hold a picture, video or colour of its own, by which the entry is then named. */
export function hasGroupVisual(groupConfig: unknown): boolean {
  const visual = recordOf(recordOf(recordOf(groupConfig).background).visual);
  return (
    nonEmptyString(visual.type) &&
    visual.type !== 'none' &&
    (nonEmptyString(visual.file_id) || nonEmptyString(visual.color))
  );
}
