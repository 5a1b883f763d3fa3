import type { SlideDocument } from '../../../../shared/slides/document';
import { primaryFileId, project } from '../../../../shared/slides/legacy/project';
import { normalise } from '../../../../shared/slides/normalise';
import { validate } from '../../../../shared/slides/validate';
import type { FileRow, SlideRow } from '../../schema';
import { resolveTimingSeconds, type TimingColumn } from './timing-cell';

/** What `files` says of a file that a slide plays. */
export type PlayedFile = Pick<FileRow, 'mediaType' | 'durationSeconds'>;

/** The cells that a slide's document decides: they are always written together. */
export type DocumentCells = Pick<SlideRow, 'layers' | 'primaryFileId' | 'timingResolvedSeconds'>;

/**
 * The cells of a normalised document. `fileOf` answers null for a file without a row: the document keeps naming it, but
 * `primaryFileId` can't, as a foreign key. `cells` is what the document projects to, for a caller that has it.
 */
export function documentCells(
  doc: SlideDocument,
  fileOf: (fileId: string) => PlayedFile | null,
  cells: Readonly<Record<TimingColumn, unknown>> = project(doc),
): DocumentCells {
  const fileId = primaryFileId(doc);
  const file = fileId === null ? null : fileOf(fileId);
  return {
    layers: JSON.stringify(doc),
    primaryFileId: file && fileId,
    timingResolvedSeconds: resolveTimingSeconds(cells, file?.mediaType ?? null, file?.durationSeconds ?? null),
  };
}

/** The document as it is stored; fails when it is none. */
export function storableDocument(input: unknown): SlideDocument {
  const doc = normalise(input);
  const { ok, errors } = validate(doc);
  if (ok) return doc;
  const faults = errors.map(({ field, message }) => `${field}: ${message}`).join('; ');
  throw new Error(`Invalid slide layers document — ${faults}`);
}
