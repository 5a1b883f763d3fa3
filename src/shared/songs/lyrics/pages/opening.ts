import type { Position } from '../../plan/song-plan';
import type { LyricPage } from './section-pages';

const TITLE_SEC = 5;

/** Whether the song's title is up: in its first seconds, unless it begins with singing. */
export function showsTitle({ planSec }: Position, page: LyricPage | null): boolean {
  return planSec < TITLE_SEC && (page === null || page.isInstrumental);
}

/** Whether a page's chords stand along the top, clear of the title: those of a song's first item. */
export function chordsAtTop(position: Position, page: LyricPage | null): boolean {
  return page?.isInstrumental === true && (position.itemIndex === 0 || showsTitle(position, page));
}
