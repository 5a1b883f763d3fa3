import { SET_APART, type SlideDocument } from '../../../../shared/slides/document';
import { canonicalLegacy, LEGACY_CONTENT_COLUMNS, type LegacyCells } from '../../../../shared/slides/legacy/columns';
import { liftWhole } from '../../../../shared/slides/legacy/lift';
import { project } from '../../../../shared/slides/legacy/project';
import { type JsonRecord, nonEmptyString, recordOf } from '../../../../shared/values/json';
import { SLIDE_CONTENT } from './previous-tables';
import { asText } from './table-writer';

const NO_CELLS = canonicalLegacy(null);

export interface ImportedDocument {
  readonly doc: SlideDocument;
  /** What the document projects to. */
  readonly cells: LegacyCells;
}

/** The document of a slide whose content cells come in the order of their columns. */
export function importedDocument(
  stored: readonly unknown[],
  groupId: unknown,
  mediaTypeOf: (fileId: string) => unknown,
): ImportedDocument {
  const row = { ...NO_CELLS, group_id: groupId };
  let unreadable: JsonRecord | null = null;
  for (const [index, column] of LEGACY_CONTENT_COLUMNS.entries()) {
    const cell = stored[index];
    // No document can hold bytes.
    if (Buffer.isBuffer(cell)) unreadable = { ...(unreadable ?? {}), [column]: cell.toString('hex') };
    else row[column] = SLIDE_CONTENT[column] === 'text' ? asText(cell) : asNumber(cell);
  }
  const mediaType = nonEmptyString(row.file_id) ? mediaTypeOf(row.file_id) : null;
  const lifted = liftShallow(row, mediaType);
  const doc = unreadable ? withApart(lifted, unreadable) : lifted;
  return { doc, cells: doc[SET_APART] === undefined ? row : project(doc) };
}

/** Settings that are nested too deep for any program to go through are set apart. */
function liftShallow(row: LegacyCells, mediaType: unknown): SlideDocument {
  try {
    return liftWhole(row, row.group_config, mediaType);
  } catch (failure) {
    if (!(failure instanceof RangeError)) throw failure;
    const { group_config } = row;
    return withApart(liftWhole({ ...row, group_config: null }, null, mediaType), { group_config });
  }
}

const withApart = (doc: SlideDocument, cells: JsonRecord): SlideDocument => ({
  ...doc,
  [SET_APART]: { ...recordOf(doc[SET_APART]), ...cells },
});

/** As a column for numbers stores it. */
function asNumber(cell: unknown): unknown {
  if (typeof cell !== 'string' || cell.trim() === '') return cell;
  const number = Number(cell);
  return Number.isFinite(number) ? number : cell;
}
