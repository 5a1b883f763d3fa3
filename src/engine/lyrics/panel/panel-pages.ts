/*
 * Chooses which pages the musicians' panel shows at a position, and under which titles. A placed
 * page comes first, joined by its successor once its last line has begun; with none placed, the
 * search looks ahead through the current section and then the later items. Both searches end in
 * `firstPageAfter`, so an empty list means that nothing is left to show.
 */
import type { PageSize } from '../../../shared/songs/lyrics/lyric-choices';
import {
  comeUpSec,
  type PadReturn,
  type PlacedPage,
  placedPageAt,
  playedItems,
  sectionOf,
} from '../../../shared/songs/lyrics/pages/placed-page';
import { type LyricPage, pageCount, pageIndex, sectionPage } from '../../../shared/songs/lyrics/pages/section-pages';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import type { PlannedItem, Position } from '../../../shared/songs/plan/song-plan';

/** A page in the musicians' panel, under its title. */
export interface TitledPage {
  readonly page: LyricPage;
  readonly title: string;
}

export interface PanelOptions {
  readonly linesPerPage: PageSize;
  /** Whether the page after the one being sung waits beneath it. */
  readonly withNext: boolean;
  readonly recordingEndSec: number | null;
  readonly padReturn: PadReturn | null;
}

/** The pages in the panel: the one up now, or while none is, the one to come. */
export function panelPages(
  song: SongPackage,
  items: readonly PlannedItem[],
  position: Position,
  options: PanelOptions,
): TitledPage[] {
  const { linesPerPage, withNext, recordingEndSec, padReturn } = options;
  const placed = placedPageAt(song, items, position, linesPerPage, recordingEndSec, padReturn);
  if (!placed) {
    const upcoming = upcomingPage(song, items, position, linesPerPage);
    // The title alone tells the band that this page isn't being sung yet.
    return upcoming ? [{ page: upcoming, title: `next · ${labelOf(song, upcoming)}` }] : [];
  }
  const main = { page: placed.page, title: labelOf(song, placed.page) };
  // The successor is looked for only during the last line, so until then the panel holds a single
  // page.
  const next = withNext && isOnLastLine(song, placed, position) ? pageAfter(song, items, placed, linesPerPage) : null;
  if (!next) return [main];
  // A section that follows itself also counts as the same one, so its first page is headed just
  // "next".
  return [main, { page: next, title: next.sectionId === placed.page.sectionId ? 'next' : labelOf(song, next) }];
}

export function labelOf(song: SongPackage, { sectionId }: LyricPage): string {
  return sectionOf(song, sectionId)?.label ?? '';
}

/** Whether a page of the item playing is about to be finished. */
function isOnLastLine(song: SongPackage, { page, itemIndex }: PlacedPage, position: Position): boolean {
  // A page without lines looks up index -1, finds no line and so never counts as being on its
  // last.
  const lastLine = sectionOf(song, page.sectionId)?.lines[page.lineIndices.at(-1) ?? -1];
  // The placed page can belong to another item than the one playing; its line times then say
  // nothing about the current recording second.
  return itemIndex === position.itemIndex && lastLine !== undefined && position.recordingSec >= lastLine.tSec;
}

function pageAfter(
  song: SongPackage,
  items: readonly PlannedItem[],
  { page, itemIndex }: PlacedPage,
  linesPerPage: PageSize,
): LyricPage | null {
  const section = sectionOf(song, page.sectionId);
  // Null where the page has no index in its section at this page size; the search then goes
  // straight to the later items.
  const index = section ? pageIndex(page, section, linesPerPage) : null;
  const next = section && index !== null ? sectionPage(section, index + 1, linesPerPage) : null;
  return next ?? firstPageAfter(song, items, itemIndex, linesPerPage);
}

function upcomingPage(
  song: SongPackage,
  items: readonly PlannedItem[],
  { itemIndex, sectionId, recordingSec }: Position,
  linesPerPage: PageSize,
): LyricPage | null {
  // With an unknown section the loop is skipped and only later items are searched.
  const section = sectionOf(song, sectionId);
  for (let index = 0; section && index < pageCount(section, linesPerPage); index += 1) {
    const page = sectionPage(section, index, linesPerPage);
    if (page && !page.isInstrumental && comeUpSec(song, section, page.lineIndices) > recordingSec) return page;
  }
  return firstPageAfter(song, items, itemIndex, linesPerPage);
}

/** The first page of the nearest later item that has any, be it of chords alone. */
function firstPageAfter(
  song: SongPackage,
  items: readonly PlannedItem[],
  itemIndex: number,
  linesPerPage: PageSize,
): LyricPage | null {
  // `itemIndex` counts within the played items, so the slice has to be taken from that list. Items
  // whose section is unknown or has no page are passed over.
  for (const { sectionId } of playedItems(song, items).slice(itemIndex + 1)) {
    const section = sectionOf(song, sectionId);
    const page = section && sectionPage(section, 0, linesPerPage);
    if (page) return page;
  }
  return null;
}
