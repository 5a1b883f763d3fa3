import type { Database } from 'better-sqlite3';
import { nonEmptyString } from '../../../../shared/json';
import { canonicalLegacy, LEGACY_CONTENT_COLUMNS } from '../../../../shared/legacy-slides/columns';
import { lift } from '../../../../shared/legacy-slides/lift';
import { reasonOf } from '../../../../shared/log';
import type { SlideDocument } from '../../../../shared/slides/document';
import { validate } from '../../../../shared/slides/validate';
import { documentCells, type PlayedFile } from '../../slides/document/document-cells';
import { datetimeToUnixSeconds } from '../datetime';
import { importFailed } from '../import-abort';
import { collapseStoredAccess, lapsesUnder } from './access-word';
import {
  type PreviousTable,
  previousAccess,
  previousEvents,
  previousFiles,
  previousImages,
  previousItems,
  previousPlaylists,
  previousPositions,
  previousSlides,
  previousStubs,
  previousSyncState,
  previousTransitions,
} from './previous-tables';
import { type Cells, readTable } from './read-table';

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
    for (const row of readRows(source, table)) insert(row);
  };

  copy(previousPlaylists);
  const heldFiles = importFiles(source, target);
  const counts = importSlides(source, target, (fileId) => heldFiles.get(fileId) ?? null);
  copy(previousTransitions);
  copy(previousStubs);
  importAccess(source, target);
  for (const table of [previousItems, previousSyncState, previousImages, previousPositions, previousEvents])
    copy(table);
  return counts;
}

/** Answers what is known of each file, for the slides that play it. */
function importFiles(source: Database, target: Database): Map<string, PlayedFile> {
  const insertFile = inserter(target, 'files', [...previousFiles.columns, 'lapses']);
  const insertLink = inserter(target, 'product_variant_files', ['product_id', 'variant_id', 'file_id']);
  const held = new Map<string, PlayedFile>();
  for (const row of readRows(source, previousFiles)) {
    const { file_id, product_id, variant_id, media_type, duration_seconds, access_type } = row;
    insertFile({ ...row, access_type: collapseStoredAccess(access_type), lapses: lapsesUnder(access_type) });
    insertLink({ file_id, product_id, variant_id: variant_id ?? '' });
    held.set(String(file_id), {
      mediaType: typeof media_type === 'string' ? media_type : null,
      durationSeconds: typeof duration_seconds === 'number' ? duration_seconds : null,
    });
  }
  return held;
}

function importSlides(source: Database, target: Database, fileOf: (fileId: string) => PlayedFile | null): ImportCounts {
  const decided = ['layers', 'primary_file_id', 'timing_resolved_seconds'];
  const insert = inserter(target, previousSlides.name, [...previousSlides.columns, ...decided]);
  const rows = readTable(source, previousSlides.from, [...previousSlides.columns, ...LEGACY_CONTENT_COLUMNS]);
  const counts = { slides: 0, carriedCells: 0, invalidDocuments: 0 };
  for (const row of rows) {
    const mediaType = nonEmptyString(row.file_id) ? fileOf(row.file_id)?.mediaType : null;
    const doc = liftRow(row, mediaType);
    counts.slides += 1;
    if (!validate(doc).ok) counts.invalidDocuments += 1;
    counts.carriedCells += Object.keys(doc.legacy ?? {}).length;
    const cells = documentCells(doc, fileOf, canonicalLegacy(row));
    insert({
      ...row,
      layers: cells.layers,
      primary_file_id: cells.primaryFileId,
      timing_resolved_seconds: cells.timingResolvedSeconds,
    });
  }
  return counts;
}

function liftRow(row: Cells, mediaType: unknown): SlideDocument {
  try {
    return lift(row, row.group_config, mediaType);
  } catch (failure) {
    throw importFailed('playlist_slides', reasonOf(failure));
  }
}

function importAccess(source: Database, target: Database): void {
  const insert = inserter(target, previousAccess.name, [...previousAccess.columns, 'lapses']);
  const columns = [...previousAccess.columns, 'source'];
  for (const row of readRows(source, { ...previousAccess, columns })) {
    insert({ ...row, lapses: lapsesUnder(row.source) });
  }
}

function* readRows(source: Database, { from, columns, datetimes }: PreviousTable): Generator<Cells> {
  for (const row of readTable(source, from, columns)) {
    for (const column of datetimes) {
      const time = row[column];
      if (typeof time === 'string') row[column] = datetimeToUnixSeconds(time) ?? time;
    }
    yield row;
  }
}

/** Binds null too: a column that the previous release lacked is null, also where new rows get a default. */
function inserter(target: Database, table: string, columns: readonly string[]) {
  const places = columns.map(() => '?').join(', ');
  const statement = target.prepare(`INSERT INTO ${table} (${columns.join(', ')}) VALUES (${places})`);
  return (row: Cells) => void statement.run(columns.map((column) => storable(row[column])));
}

const storable = (cell: unknown) => (typeof cell === 'number' && !Number.isFinite(cell) ? null : cell);
