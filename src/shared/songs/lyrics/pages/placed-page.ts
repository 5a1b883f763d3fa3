import { type SectionTimes, sectionTimes } from '../../beats/section-times';
import type { SongPackage, SongSection } from '../../package/manifest';
import type { Entry, PlannedItem, Position } from '../../plan/song-plan';
import type { PageSize } from '../lyric-choices';
import { BLANK_GAP_SEC, HOLD_AFTER_END_SEC, type LyricPage, lastSungEndSec, pages, sectionPage } from './section-pages';

/** The page on the stage, and the item that it belongs to: the one playing, or a neighbour. */
export interface PlacedPage {
  readonly page: LyricPage;
  readonly itemIndex: number;
}

/** The music leading back from a Talk pad into the next item, in plan seconds. */
export interface PadReturn {
  readonly fromSec: number;
  readonly toSec: number;
}

/** The section playing, where in the recording, and its neighbours in the order. */
export interface Pick {
  readonly sectionId: string;
  readonly recordingSec: number;
  readonly previousId: string | null;
  readonly nextId: string | null;
}

/** A pad soon stands alone: nobody knows which section follows it. */
const PAD_WORDS_MAX_SEC = 2;
/** So far past its time, a page is sure to be up. */
const REST_OFFSET_SEC = 0.01;

/** The page up at a moment of the order, or of the song as recorded; null while none is. */
export function placedPageAt(
  song: SongPackage,
  items: readonly PlannedItem[] | null,
  position: Position,
  linesPerPage: PageSize,
  recordingEndSec: number | null,
  padReturn: PadReturn | null,
): PlacedPage | null {
  const times = sectionTimes(song, recordingEndSec);
  const pick = pickAt(song, items, position);
  // The voices on the way back from a pad weren't heard: none of their notes is held.
  const previousId = ledBackInto(times, position, padReturn) ? null : pick.previousId;
  const placed = place(song, times, { ...pick, previousId }, linesPerPage, isLeadingBack(position, padReturn));
  return placed && { page: placed.page, itemIndex: position.itemIndex + placed.offset };
}

export function pageAt(...moment: Parameters<typeof placedPageAt>): LyricPage | null {
  return placedPageAt(...moment)?.page ?? null;
}

/** The page still up so long after a pad has taken over from a section; null once the pad stands alone. */
export function padHoldPage(
  song: SongPackage,
  sectionId: string,
  heldSec: number,
  linesPerPage: PageSize,
  recordingEndSec: number | null,
): LyricPage | null {
  const times = sectionTimes(song, recordingEndSec);
  const time = times.get(sectionId);
  if (heldSec > PAD_WORDS_MAX_SEC || !time) return null;
  const barLineSec = time.startSec + time.durationSec;
  const pick = { sectionId, recordingSec: barLineSec, previousId: null, nextId: null };
  const page = place(song, times, pick, linesPerPage, false)?.page;
  if (!page || page.isInstrumental) return null;
  const sungEnd = lastSungEndSec(sectionOf(song, sectionId)?.lines ?? [], page.lineIndices);
  return sungEnd === null || barLineSec + heldSec <= sungEnd + HOLD_AFTER_END_SEC ? page : null;
}

/** Where a song rests to show a page of an item: the item's start when it has no such page. */
export function planSecOfPage(song: SongPackage, entry: Entry, index: number, linesPerPage: PageSize): number {
  const section = sectionOf(song, entry.sectionId);
  const page = section && sectionPage(section, index, linesPerPage);
  if (!page) return entry.planStartSec;
  const comesUpSec = page.isInstrumental ? 0 : comeUpSec(song, section, page.lineIndices) - entry.recordingStartSec;
  return entry.planStartSec + Math.min(entry.durationSec, Math.max(0, comesUpSec) + REST_OFFSET_SEC);
}

/** The items as a position counts them: those that the song has a section for. */
export function playedItems<Item extends PlannedItem>(song: SongPackage, items: readonly Item[]): readonly Item[] {
  return items.filter(({ sectionId }) => sectionOf(song, sectionId));
}

/** The section at a position and those beside it; without an order, beside it in the recording. */
function pickAt(
  song: SongPackage,
  items: readonly PlannedItem[] | null,
  { itemIndex, sectionId, recordingSec }: Position,
): Pick {
  if (items) {
    const played = playedItems(song, items);
    const idAt = (index: number) => played[index]?.sectionId ?? null;
    return { sectionId, recordingSec, previousId: idAt(itemIndex - 1), nextId: idAt(itemIndex + 1) };
  }
  const { sections } = song;
  const index = sections.findIndex(({ id }) => id === sectionId);
  const previous = sections[index - 1];
  const next = sections.slice(index + 1).find(({ type }) => type !== 'end');
  return {
    sectionId,
    recordingSec,
    previousId: previous && previous.type !== 'start' ? previous.id : null,
    nextId: next?.id ?? null,
  };
}

export function isLeadingBack({ planSec }: Position, padReturn: PadReturn | null): boolean {
  return padReturn !== null && planSec < padReturn.toSec;
}

/** Whether the item playing is the one that the pad was let go into. */
function ledBackInto(times: SectionTimes, position: Position, padReturn: PadReturn | null): boolean {
  const startSec = times.get(position.sectionId)?.startSec ?? 0;
  const planStartSec = position.planSec - (position.recordingSec - startSec);
  return padReturn !== null && Math.abs(planStartSec - padReturn.toSec) <= 1e-6;
}

/** The page at a moment of the recording, and whether it is the item's own (0), the previous one's or the next one's. */
function place(
  song: SongPackage,
  times: SectionTimes,
  { sectionId, recordingSec, previousId, nextId }: Pick,
  linesPerPage: PageSize,
  leadingBack: boolean,
): { page: LyricPage; offset: -1 | 0 | 1 } | null {
  const section = sectionOf(song, sectionId);
  const time = times.get(sectionId);
  if (!section || !time) return null;

  const next = nextId === null ? null : firstPage(song, nextId, linesPerPage);
  const nextTime = times.get(nextId ?? '');
  const leftSec = time.durationSec - (recordingSec - time.startSec);
  const nextInSec = next && nextTime ? leftSec + next.comeUpSec - nextTime.startSec : null;
  // A line sung before its section's bar line is up before that section plays.
  if (next && nextInSec !== null && nextInSec <= 0) return { page: next.page, offset: 1 };
  if (leadingBack) return null;

  const held = () => {
    const page = heldOver(song, times, previousId, sectionId, recordingSec, linesPerPage);
    return page && ({ page, offset: -1 } as const);
  };
  if (section.lines.length === 0) {
    const chords = sectionPage(section, 0, linesPerPage);
    return held() ?? (chords && { page: chords, offset: 0 });
  }

  const comeUps = pages(section, linesPerPage).map((indices) => comeUpSec(song, section, indices));
  const index = comeUps.findLastIndex((sec) => sec <= recordingSec);
  const page = sectionPage(section, index, linesPerPage);
  if (!page) return comeUps.length > 0 ? held() : null;
  const nextComeUpSec = comeUps[index + 1] ?? (nextInSec === null ? null : recordingSec + nextInSec);
  const isUp = holds(lastSungEndSec(section.lines, page.lineIndices), recordingSec, nextComeUpSec);
  return isUp ? { page, offset: 0 } : null;
}

/** Whether a page is still up. Its gap to the next one is counted from its own end: once cleared, it stays cleared. */
function holds(sungEnd: number | null, atSec: number, nextComeUpSec: number | null): boolean {
  if (sungEnd === null) return true;
  const holdEndSec = sungEnd + HOLD_AFTER_END_SEC;
  return atSec <= holdEndSec || (nextComeUpSec !== null && nextComeUpSec - holdEndSec <= BLANK_GAP_SEC);
}

/** The previous section's last page while its last note rings on, which only the recording itself can let it do. */
function heldOver(
  song: SongPackage,
  times: SectionTimes,
  previousId: string | null,
  sectionId: string,
  atSec: number,
  linesPerPage: PageSize,
): LyricPage | null {
  const previous = previousId === null ? undefined : sectionOf(song, previousId);
  const before = times.get(previousId ?? '');
  const time = times.get(sectionId);
  if (!previous || !before || !time) return null;
  const isRecordedBefore = Math.abs(before.startSec + before.durationSec - time.startSec) <= 1e-9;
  if (!isRecordedBefore || atSec < time.startSec) return null;
  const last = pages(previous, linesPerPage).length - 1;
  const page = previous.lines.length > 0 ? sectionPage(previous, last, linesPerPage) : null;
  const sungEnd = page && lastSungEndSec(previous.lines, page.lineIndices);
  return sungEnd !== null && atSec <= sungEnd + HOLD_AFTER_END_SEC ? page : null;
}

/** The first words of a section, and when they come up in the recording; null for a section without any. */
function firstPage(song: SongPackage, sectionId: string, linesPerPage: PageSize) {
  const section = sectionOf(song, sectionId);
  const page = section && section.lines.length > 0 ? sectionPage(section, 0, linesPerPage) : null;
  return section && page && { section, page, comeUpSec: comeUpSec(song, section, page.lineIndices) };
}

/** The recording second at which a page of these lines comes up. */
export function comeUpSec(song: SongPackage, { lines }: SongSection, [first = -1]: readonly number[]): number {
  return (lines[first]?.tSec ?? 0) - song.display.pageLeadSec;
}

export function sectionOf(song: SongPackage, sectionId: string): SongSection | undefined {
  return song.sections.find(({ id }) => id === sectionId);
}
