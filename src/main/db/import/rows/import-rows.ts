import type { Database } from 'better-sqlite3';
import { reasonOf } from '../../../../shared/log';
import type { SlideDocument } from '../../../../shared/slides/document';
import { canonicalLegacy, LEGACY_CONTENT_COLUMNS, type LegacyCells } from '../../../../shared/slides/legacy/columns';
import { lift } from '../../../../shared/slides/legacy/lift';
import { validate } from '../../../../shared/slides/validate';
import { nonEmptyString } from '../../../../shared/values/json';
import { documentCells, type PlayedFile } from '../../slides/document/document-cells';
import { datetimeToUnixSeconds } from '../datetime';
import { importFailed } from '../import-abort';
import { collapseStoredAccess, lapsesUnder } from './access-word';
import { PREVIOUS, type PreviousTable } from './previous-tables';
import { readTable } from './read-table';

export interface ImportCounts {
  readonly slides: number;
  /** Cells that no slot of a slide's document holds, and that it carries along. */
  readonly carriedCells: number;
  readonly invalidDocuments: number;
}

/** Fills a new database with what the previous release held; every row comes after those that it refers to. */
export function importRows(source: Database, target: Database): ImportCounts {
  const copy = (table: PreviousTable) => {
    const insert = inserter(target, table.name, table.columns);
    for (const cells of readRows(source, table)) insert(cells);
  };

  copy(PREVIOUS.playlists);
  const heldFiles = importFiles(source, target);
  const counts = importSlides(source, target, (fileId) => heldFiles.get(fileId) ?? null);
  copy(PREVIOUS.transitions);
  copy(PREVIOUS.stubs);
  importAccess(source, target);
  [PREVIOUS.items, PREVIOUS.syncState, PREVIOUS.images, PREVIOUS.positions, PREVIOUS.events].forEach(copy);
  return counts;
}

/** Answers what is known of each file, for the slides that play it. */
function importFiles(source: Database, target: Database): Map<string, PlayedFile> {
  const read = ['file_id', 'product_id', 'variant_id', 'media_type', 'duration_seconds', 'access_type'];
  const columns = [...read, ...PREVIOUS.files.columns.filter((column) => !read.includes(column))];
  const insertFile = inserter(target, 'files', ['lapses', ...columns]);
  const insertLink = inserter(target, 'product_variant_files', ['product_id', 'variant_id', 'file_id']);
  const held = new Map<string, PlayedFile>();
  for (const cells of readRows(source, { ...PREVIOUS.files, columns })) {
    const [fileId, productId, variantId, mediaType, durationSeconds, accessWord, ...others] = cells;
    const accessType = collapseStoredAccess(accessWord);
    const lapses = lapsesUnder(accessWord);
    insertFile([lapses, fileId, productId, variantId, mediaType, durationSeconds, accessType, ...others]);
    insertLink([productId, variantId ?? '', fileId]);
    held.set(String(fileId), {
      mediaType: typeof mediaType === 'string' ? mediaType : null,
      durationSeconds: typeof durationSeconds === 'number' ? durationSeconds : null,
    });
  }
  return held;
}

function importSlides(source: Database, target: Database, fileOf: (fileId: string) => PlayedFile | null): ImportCounts {
  const { name, from, columns } = PREVIOUS.slides;
  const insert = inserter(target, name, ['layers', 'primary_file_id', 'timing_resolved_seconds', ...columns]);
  const groupAt = LEGACY_CONTENT_COLUMNS.length + columns.indexOf('group_id');
  const counts = { slides: 0, carriedCells: 0, invalidDocuments: 0 };
  for (const cells of readTable(source, from, [...LEGACY_CONTENT_COLUMNS, ...columns])) {
    const row = { ...canonicalLegacy(null), group_id: cells[groupAt] };
    for (const [index, column] of LEGACY_CONTENT_COLUMNS.entries()) row[column] = cells[index];
    const doc = liftRow(row, nonEmptyString(row.file_id) ? fileOf(row.file_id)?.mediaType : null);
    counts.slides += 1;
    counts.carriedCells += Object.keys(doc.legacy ?? {}).length;
    if (!validate(doc).ok) counts.invalidDocuments += 1;
    const { layers, primaryFileId, timingResolvedSeconds } = documentCells(doc, fileOf, row);
    insert([layers, primaryFileId, timingResolvedSeconds, ...cells.slice(LEGACY_CONTENT_COLUMNS.length)]);
  }
  return counts;
}

function liftRow(row: LegacyCells, mediaType: unknown): SlideDocument {
  try {
    return lift(row, row.group_config, mediaType);
  } catch (failure) {
    throw importFailed('playlist_slides', reasonOf(failure));
  }
}

function importAccess(source: Database, target: Database): void {
  const insert = inserter(target, PREVIOUS.access.name, ['lapses', ...PREVIOUS.access.columns]);
  const columns = ['source', ...PREVIOUS.access.columns];
  for (const [word, ...cells] of readRows(source, { ...PREVIOUS.access, columns })) {
    insert([lapsesUnder(word), ...cells]);
  }
}

function* readRows(source: Database, { from, columns, datetimes }: PreviousTable): Generator<unknown[]> {
  const times = datetimes.map((column) => columns.indexOf(column));
  for (const cells of readTable(source, from, columns)) {
    for (const index of times) {
      const time = cells[index];
      if (typeof time === 'string') cells[index] = datetimeToUnixSeconds(time) ?? time;
    }
    yield cells;
  }
}

/** Binds null too: a column that the previous release lacked is null, also where new rows get a default. */
function inserter(target: Database, table: string, columns: readonly string[]) {
  const places = columns.map(() => '?').join(', ');
  const statement = target.prepare(`INSERT INTO ${table} (${columns.join(', ')}) VALUES (${places})`);
  return (cells: readonly unknown[]) => void statement.run(cells.map(storable));
}

const storable = (cell: unknown) => (typeof cell === 'number' && !Number.isFinite(cell) ? null : cell);
