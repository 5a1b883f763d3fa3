/*
 * Reads the previous release's tables as arrays of cells, reshapes them where the new tables
 * differ and hands them to table writers, which store or refuse each row. `importRows` sets the
 * order and passes on what the files step learns, because a slide's document depends on the file
 * it plays. Each step closes its writer through one shared `finish`, which collects the
 * fingerprints and the refusals by table. Cells go by position alone, so the list of columns read
 * and the code that takes the cells apart must change together.
 */
import type { Database } from 'better-sqlite3';
import { SET_APART } from '../../../../shared/slides/document';
import { LEGACY_CONTENT_COLUMNS } from '../../../../shared/slides/legacy/columns';
import { validate } from '../../../../shared/slides/validate';
import { num } from '../../../../shared/values/json';
import { isDamaged } from '../../on-disk/failures';
import { documentCells, type PlayedFile } from '../../slides/document/document-cells';
import type { Fingerprint } from '../equivalence/canonical-rows';
import { collapseStoredAccess, lapsesUnder } from './access-word';
import { importedDocument } from './imported-document';
import { positionsAnew } from './positions-anew';
import { PREVIOUS, type PreviousTable, SPARABLE } from './previous-tables';
import { readTable } from './read-table';
import { asText, createTableWriter, type TableWriter } from './table-writer';

export interface ImportedRows {
  readonly counts: ImportCounts;
  /** What the stored rows held in the previous release, by table. */
  readonly held: ReadonlyMap<string, Fingerprint>;
  /** How many rows have no place here, by table. */
  readonly leftOut: Readonly<Record<string, number>>;
  /** Slides with a cell that nothing can read. */
  readonly setApart: number;
}

export interface ImportCounts {
  /**
   * Only slides that were stored; a refused one enters none of the counts.
   */
  readonly slides: number;
  /** Cells that no slot of a slide's document holds, and that it carries along. */
  readonly carriedCells: number;
  /**
   * These are stored all the same: validation here only counts.
   */
  readonly invalidDocuments: number;
}

/**
 * Fills a new database with what the previous release held; every row comes after those that it refers to. No single row
 * ends the import: one that its table refuses is left out and counted.
 */
export function importRows(source: Database, target: Database): ImportedRows {
  const held = new Map<string, Fingerprint>();
  const leftOut: Record<string, number> = {};
  // Each table gets a fingerprint, but only one with refusals gets an entry in `leftOut`, so an
  // import that loses nothing answers `{}`.
  const finish = ({ name }: PreviousTable, writer: TableWriter) => {
    const { stored, refused } = writer.finish();
    held.set(name, stored);
    if (refused > 0) leftOut[name] = refused;
  };
  const copy = (table: PreviousTable) => {
    const writer = createTableWriter(target, table);
    for (const cells of readRows(source, table)) writer.store(cells);
    finish(table, writer);
  };

  copy(PREVIOUS.playlists);
  // Must run before the slides: besides storing the files, it gathers the media types and
  // durations that their documents are built with.
  const playedFiles = importFiles(source, target, finish);
  const { setApart, ...counts } = importSlides(source, target, finish, (fileId) => playedFiles.get(fileId) ?? null);
  copy(PREVIOUS.transitions);
  copy(PREVIOUS.stubs);
  importAccess(source, target, finish);
  // Last, as the import can do without these: damage in one ends only the reading of that table,
  // and the rows read until then are kept.
  SPARABLE.forEach(copy);
  return { counts, held, leftOut, setApart };
}

type Finish = (table: PreviousTable, writer: TableWriter) => void;

/** Answers what is known of each file, for the slides that play it. */
function importFiles(source: Database, target: Database, finish: Finish): Map<string, PlayedFile> {
  // The order matches how the cells are taken apart below: the access word first, then the five
  // that the link and the played file need. The remaining columns follow, none twice.
  const first = ['access_type', 'file_id', 'product_id', 'variant_id', 'media_type', 'duration_seconds'];
  const read = [...first, ...PREVIOUS.files.columns.filter((column) => !first.includes(column))];
  const files = createTableWriter(target, PREVIOUS.files, { stored: ['lapses', ...read], read });
  const links = createTableWriter(target, PREVIOUS.links);
  const played = new Map<string, PlayedFile>();
  for (const [word, ...others] of readRows(source, PREVIOUS.files, read)) {
    const cells = [collapseStoredAccess(word), ...others];
    // `lapses` comes from the word as it was stored. 'subscription' gives 1 and is then collapsed
    // to 'store', which alone would give null. A refused file gets no link, and no slide learns
    // anything of it.
    if (!files.store([lapsesUnder(word), ...cells], cells)) continue;
    const [fileId, productId, variantId, mediaType, durationSeconds] = others;
    links.store([productId, asText(variantId) ?? '', fileId]);
    // Keyed by text, so that a file whose id was stored as the number 7 is found by a slide that
    // names '7'.
    played.set(String(fileId), {
      mediaType: typeof mediaType === 'string' ? mediaType : null,
      durationSeconds: num(durationSeconds),
    });
  }
  finish(PREVIOUS.files, files);
  finish(PREVIOUS.links, links);
  return played;
}

function importSlides(
  source: Database,
  target: Database,
  finish: Finish,
  fileOf: (fileId: string) => PlayedFile | null,
): ImportCounts & { setApart: number } {
  const { columns } = PREVIOUS.slides;
  // Content columns come first: `importedDocument` reads them by index from the front, and the
  // slice below cuts them off to leave the slide's own columns.
  const read = [...LEGACY_CONTENT_COLUMNS, ...columns];
  const stored = ['layers', 'primary_file_id', 'timing_resolved_seconds', ...columns];
  const writer = createTableWriter(target, PREVIOUS.slides, { stored, read });
  const [idAt, positionAt, groupAt] = [read.indexOf('id'), read.indexOf('position'), read.indexOf('group_id')];
  // Worked out for the whole table beforehand, since a single row can't show that another slide
  // has the same place.
  const anew = positionsAnew(source);
  const counts = { slides: 0, carriedCells: 0, invalidDocuments: 0, setApart: 0 };
  for (const cells of readRows(source, PREVIOUS.slides, read)) {
    // Changed in place, so that both arrays given to the writer carry the new position. A slide
    // without a new one keeps its own.
    cells[positionAt] = anew.get(String(cells[idAt])) ?? cells[positionAt];
    const { doc, cells: projected } = importedDocument(cells, cells[groupAt], (fileId) => fileOf(fileId)?.mediaType);
    const { layers, primaryFileId, timingResolvedSeconds } = documentCells(doc, fileOf, projected);
    const own = cells.slice(LEGACY_CONTENT_COLUMNS.length);
    if (!writer.store([layers, primaryFileId, timingResolvedSeconds, ...own], cells)) continue;
    counts.slides += 1;
    counts.carriedCells += Object.keys(doc.legacy ?? {}).length;
    if (!validate(doc).ok) counts.invalidDocuments += 1;
    // Counts slides, not cells: one with two unreadable cells adds 1.
    if (doc[SET_APART] !== undefined) counts.setApart += 1;
  }
  finish(PREVIOUS.slides, writer);
  return counts;
}

function importAccess(source: Database, target: Database, finish: Finish): void {
  const { columns } = PREVIOUS.access;
  const writer = createTableWriter(target, PREVIOUS.access, { stored: ['lapses', ...columns], read: columns });
  // `source` is read in front of the table's columns just to work out `lapses`; the destructuring
  // takes it off again, so that `cells` lines up with `columns`.
  for (const [word, ...cells] of readRows(source, PREVIOUS.access, ['source', ...columns])) {
    writer.store([lapsesUnder(word), ...cells], cells);
  }
  finish(PREVIOUS.access, writer);
}

function* readRows(source: Database, table: PreviousTable, read = table.columns): Generator<unknown[]> {
  const filled = Object.entries(table.filled).map(([column, value]) => [read.indexOf(column), value] as const);
  try {
    for (const cells of readTable(source, table.from, read)) {
      // Only null gives way to the table's fill value; an empty text or a 0 stays.
      for (const [index, value] of filled) cells[index] ??= value;
      yield cells;
    }
  } catch (failure) {
    // Damage in a table that can be spared ends its rows here as if it had no more. Any other
    // failure, or damage in a table that is needed, goes on to the caller and ends the import.
    // Errors from the loop that consumes the rows don't pass through here.
    if (!isDamaged(failure) || !SPARABLE.includes(table)) throw failure;
  }
}
