import type { SongOrder, SongPadState } from '../../../../../../shared/playback/song-on-air';
import type { PageSize } from '../../../../../../shared/songs/lyrics/lyric-choices';
import { showsTitle } from '../../../../../../shared/songs/lyrics/pages/opening';
import { placedPageAt, planSecOfPage, playedItems } from '../../../../../../shared/songs/lyrics/pages/placed-page';
import {
  type LyricPage,
  pageCount,
  pageIndex,
  sectionPage,
} from '../../../../../../shared/songs/lyrics/pages/section-pages';
import type { SongPackage } from '../../../../../../shared/songs/package/manifest';
import { itemStartPlanSec } from '../../../../../../shared/songs/plan/pickups';
import { plan, position } from '../../../../../../shared/songs/plan/song-plan';
import { originalOf } from '../../../../../../shared/songs/strip/strip-order';

/** The song as the preview has it: what plays, and how its words are cut into pages. */
export interface PagedSong {
  readonly song: SongPackage;
  readonly recordingEndSec: number | null;
  readonly order: SongOrder;
  readonly linesPerPage: PageSize;
}

/** The two lists that a section can be picked from. */
export type SectionList = 'sections' | 'arrangement';

export interface PickedRow {
  readonly from: SectionList;
  readonly sectionId: string;
  /** Its row in the order, where it has one. */
  readonly itemId: string | null;
}

/** A page that the operator has picked. */
export interface PickedPage extends PickedRow {
  /** Within the section, from 0. */
  readonly index: number;
  /** Where the song rests on it. */
  readonly restingPlanSec: number;
}

export interface ShownPage {
  readonly sectionId: string;
  readonly itemId: string | null;
  /** Null between two pages. */
  readonly index: number | null;
  readonly count: number;
  /** The operator has picked it, and the song rests on it. */
  readonly isPinned: boolean;
  readonly isOnPad: boolean;
}

export interface PreviewMoment {
  readonly planSec: number;
  readonly isPlaying: boolean;
  readonly pad: Pick<SongPadState, 'holding' | 'returning'> | null;
  readonly pick: PickedPage | null;
}

/** Apart by no more than this, the song still rests where it was put. */
const SAME_PLACE_SEC = 0.001;

/** What the preview shows; null while the song's title is up. */
export function shownPage(paged: PagedSong, moment: PreviewMoment): ShownPage | null {
  const { song, order, recordingEndSec, linesPerPage } = paged;
  const { planSec, isPlaying, pad, pick } = moment;
  const sectionOf = (id: string) => song.sections.find((section) => section.id === id);

  const picked = pick && !isPlaying && isAt(planSec, pick) && sectionOf(pick.sectionId);
  if (pick && picked) {
    const { sectionId, itemId, index } = pick;
    return { sectionId, itemId, index, count: pageCount(picked, linesPerPage), isPinned: true, isOnPad: false };
  }

  const at = position(plan(song, order.items, recordingEndSec), planSec);
  const placed = placedPageAt(song, order.items, at, linesPerPage, recordingEndSec, pad?.returning ?? null);
  const page = placed?.page ?? null;
  if (!isPlaying && showsTitle(at, page)) return null;
  const section = sectionOf(page?.sectionId ?? at.sectionId);
  if (!section) return null;
  const isOnPad = pad?.holding ?? false;
  const item = playedItems(song, order.items)[isOnPad || !placed ? at.itemIndex : placed.itemIndex];
  return {
    sectionId: section.id,
    itemId: item ? originalOf(order.origins, item.id) : null,
    index: page && pageIndex(page, section, linesPerPage),
    count: pageCount(section, linesPerPage),
    isPinned: false,
    isOnPad,
  };
}

const isAt = (planSec: number, { restingPlanSec }: PickedPage): boolean =>
  Math.abs(planSec - restingPlanSec) <= SAME_PLACE_SEC;

/** Where the song rests to show a page; `otherwise` for a section that the order doesn't hold. Null without such a page. */
export function pageToRestOn(
  { song, order, recordingEndSec, linesPerPage }: PagedSong,
  { sectionId, itemId, index }: Pick<PickedPage, 'sectionId' | 'itemId' | 'index'>,
  otherwise: number,
): { readonly page: LyricPage; readonly planSec: number } | null {
  const section = song.sections.find(({ id }) => id === sectionId);
  const page = section && sectionPage(section, index, linesPerPage);
  if (!page) return null;
  const entry = plan(song, order.items, recordingEndSec).entries.find((candidate) => candidate.itemId === itemId);
  return { page, planSec: entry ? planSecOfPage(song, entry, index, linesPerPage) : otherwise };
}

/** Where a jump to a row plays from; null for a row that the song can't play. */
export const rowStartSec = ({ song, order, recordingEndSec }: PagedSong, itemId: string): number | null =>
  itemStartPlanSec(song, plan(song, order.items, recordingEndSec), itemId);

/** What the two lists mark of the page shown. */
export interface ShownRow extends PickedRow {
  readonly isOnPad: boolean;
}

export type RowMark = 'picked' | 'lifted' | null;

/** The row that is shown, in the list that it was picked from; and in the other list, its section wherever it stands. */
export function rowMark(shown: ShownRow | null, row: PickedRow, isDragging: boolean): RowMark {
  if (!shown || shown.isOnPad) return null;
  if (row.from !== shown.from) return row.sectionId === shown.sectionId && !isDragging ? 'lifted' : null;
  const isShown = row.from === 'sections' ? row.sectionId === shown.sectionId : row.itemId === shown.itemId;
  return isShown ? 'picked' : null;
}

export const padMark = (shown: ShownRow | null, itemId: string): RowMark =>
  shown?.isOnPad && shown.itemId === itemId ? 'picked' : null;
