/**
 * Ids of song slides that play without a stored row, so that nothing done while they play lands on one. The start of the
 * id tells what plays; an editor's preview may be of a slide that has such an id itself.
 */
const STANDALONE = 'arrangement_';
const NEW_ARRANGEMENT = 'new_';
const EDIT_PREVIEW = 'preview_';

/** A saved arrangement played on its own. */
export function standaloneSongSlideId(arrangementId: string): string {
  return STANDALONE + arrangementId;
}

export function isStandaloneSongSlideId(slideId: string): boolean {
  return slideId.startsWith(STANDALONE);
}

export function standaloneArrangementId(slideId: string): string | null {
  return isStandaloneSongSlideId(slideId) ? slideId.slice(STANDALONE.length) : null;
}

/** A new arrangement, heard before it is saved. */
export function newArrangementSlideId(songId: string): string {
  return NEW_ARRANGEMENT + songId;
}

export function isNewArrangementSlideId(slideId: string): boolean {
  return slideId.startsWith(NEW_ARRANGEMENT);
}

/** The Song Editor's preview of an unsaved edit. */
export function songEditPreviewSlideId(slideId: string): string {
  return isSongEditPreviewSlideId(slideId) ? slideId : EDIT_PREVIEW + slideId;
}

export function isSongEditPreviewSlideId(slideId: string): boolean {
  return slideId.startsWith(EDIT_PREVIEW);
}
