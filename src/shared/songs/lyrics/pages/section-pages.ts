import { rememberLast } from '../../../values/remember-last';
import type { SongSection, SungLine } from '../../package/manifest';
import type { PageSize } from '../lyric-choices';
import { isResponseLine } from '../lyric-pages';

/** What of a section is on the stage at once. */
export interface LyricPage {
  readonly id: string;
  readonly sectionId: string;
  /** Into the section's lines; empty for a page of chords alone. */
  readonly lineIndices: readonly number[];
  /** The chords of a section without words. */
  readonly isInstrumental: boolean;
}

export type PagedSection = Pick<SongSection, 'id' | 'lines' | 'pages' | 'instrumentalChords'>;

/** A page stays up this long after its singing has ended. */
export const HOLD_AFTER_END_SEC = 1;
/** It stays until the next one when that comes up no later than this after the hold. */
export const BLANK_GAP_SEC = 3;

const SUNG_LINES_A_PAGE = 4;

/** The section's pages, each the indexes of its lines. Pages of four stand as the song was prepared: some have three or five. */
export const pages = rememberLast(pagesOf);

function pagesOf({ lines, pages: baked }: PagedSection, linesPerPage: PageSize): readonly (readonly number[])[] {
  const prepared = baked.length > 0 ? baked : chunk(lines, [...lines.keys()], SUNG_LINES_A_PAGE);
  const known = prepared.map((page) => page.filter((index) => lines[index])).filter((page) => page.length > 0);
  return linesPerPage < SUNG_LINES_A_PAGE ? known.flatMap((page) => splitTowards(lines, page, linesPerPage)) : known;
}

/** Null past the section's last page. */
export function sectionPage(section: PagedSection, index: number, linesPerPage: PageSize): LyricPage | null {
  const { id: sectionId, lines } = section;
  if (lines.length === 0) {
    const hasPage = index === 0 && hasInstrumentalChords(section);
    return hasPage ? { id: `${sectionId}-instrumental`, sectionId, lineIndices: [], isInstrumental: true } : null;
  }
  const lineIndices = pages(section, linesPerPage)[index];
  return lineIndices ? { id: `${sectionId}-${lineIndices[0]}`, sectionId, lineIndices, isInstrumental: false } : null;
}

export function pageCount(section: PagedSection, linesPerPage: PageSize): number {
  return section.lines.length > 0 ? pages(section, linesPerPage).length : Number(hasInstrumentalChords(section));
}

/** Where a page stands among its section's; null when none begins with its line. */
export function pageIndex(page: LyricPage, section: PagedSection, linesPerPage: PageSize): number | null {
  if (page.isInstrumental) return 0;
  const index = pages(section, linesPerPage).findIndex(([first]) => first === page.lineIndices[0]);
  return index === -1 ? null : index;
}

/** A section without words that can still be shown: by its chords. */
export function hasInstrumentalChords({ instrumentalChords = [] }: PagedSection): boolean {
  return instrumentalChords.length > 0;
}

/** When the last note of a line ends, which may outlast its word; null when it was never heard ending. */
function sungEndSec({ tEndSec, tEndVoicedSec = 0 }: SungLine): number | null {
  return tEndSec === undefined ? null : Math.max(tEndSec, tEndVoicedSec);
}

/** Pages of `size` sung lines; a response is sung along with the line before it and stays with it. */
function chunk(lines: readonly SungLine[], indices: readonly number[], size: number): number[][] {
  const chunks: number[][] = [];
  let sung = 0;
  for (const index of indices) {
    const page = chunks.at(-1);
    if (page && isResponse(lines, index)) {
      page.push(index);
    } else if (page && sung < size) {
      page.push(index);
      sung += 1;
    } else {
      chunks.push([index]);
      sung = 1;
    }
  }
  return chunks;
}

/** A page in smaller ones. A line left over joins those before it, unless they would stand on through a long gap. */
function splitTowards(lines: readonly SungLine[], page: readonly number[], size: number): number[][] {
  const pieces = chunk(lines, page, size);
  const [before, last] = pieces.slice(-2);
  if (!before || !last || last.slice(1).some((index) => !isResponse(lines, index))) return pieces;
  const sungEnd = lastSungEndSec(lines, before);
  const startSec = lines[last[0] ?? -1]?.tSec ?? 0;
  const isSungOn = sungEnd === null || startSec <= sungEnd + HOLD_AFTER_END_SEC + BLANK_GAP_SEC;
  return isSungOn ? [...pieces.slice(0, -2), [...before, ...last]] : pieces;
}

/** When the singing of a page ends; null when its last line was never heard ending. */
export function lastSungEndSec(lines: readonly SungLine[], indices: readonly number[]): number | null {
  const last = lines[indices.at(-1) ?? -1];
  return last ? sungEndSec(last) : null;
}

function isResponse(lines: readonly SungLine[], index: number): boolean {
  const line = lines[index];
  return line !== undefined && isResponseLine(line);
}
