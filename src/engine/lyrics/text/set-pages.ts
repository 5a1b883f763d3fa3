import type { PageSize } from '../../../shared/songs/lyrics/lyric-choices';
import { pageCount, sectionPage } from '../../../shared/songs/lyrics/pages/section-pages';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import { breakRows, type Room, sizeIn } from './break-rows';
import { rowOf, type WordRow } from './columns';

/** A page of words as it is set. */
export interface SetPage {
  readonly rows: readonly WordRow[];
  /** In the words' sizes. */
  readonly widest: number;
  /** Of the words, in stage heights. */
  readonly size: number;
}

/** Pages whose words differ by less are set in the size of the smaller: the eye rests when letters stay as they are. */
const MUCH_THE_SAME = 0.85;

/** Every page of a song's words, by its id. `widthsOf` measures rows, all at once. */
export function setPages(
  song: SongPackage,
  linesPerPage: PageSize,
  room: Room,
  widthsOf: (rows: readonly WordRow[]) => readonly number[],
): ReadonlyMap<string, SetPage> {
  const pages = song.sections.flatMap((section) =>
    Array.from({ length: pageCount(section, linesPerPage) }, (_, index) => {
      const page = sectionPage(section, index, linesPerPage);
      return {
        id: page?.id ?? '',
        rows: page?.lineIndices.flatMap((line) => section.lines[line] ?? []).map(rowOf) ?? [],
      };
    }).filter(({ rows }) => rows.length > 0),
  );
  const broken = measured(pages, widthsOf).map(({ id, rows, widths }) => ({ id, rows: breakRows(rows, widths, room) }));
  const set = measured(broken, widthsOf).map(({ id, rows, widths }) => {
    return { id, rows, widest: Math.max(...widths), size: sizeIn(room, widths) };
  });
  const sizes = set.map(({ size }) => size);
  const evenSize = (own: number) => Math.min(...sizes.filter((size) => size >= own * MUCH_THE_SAME));
  return new Map(set.map(({ id, rows, widest, size }) => [id, { rows, widest, size: evenSize(size) }]));
}

/** Pages with the widths of their rows; measuring lays the page out, so it is done once for them all. */
function measured<Page extends { readonly rows: readonly WordRow[] }>(
  pages: readonly Page[],
  widthsOf: (rows: readonly WordRow[]) => readonly number[],
) {
  const widths = widthsOf(pages.flatMap(({ rows }) => rows));
  let first = 0;
  return pages.map((page) => {
    const from = first;
    first += page.rows.length;
    return { ...page, widths: widths.slice(from, first) };
  });
}
