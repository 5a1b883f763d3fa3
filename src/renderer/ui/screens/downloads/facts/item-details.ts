import { itemFileFacts } from '../../../../../shared/store/item-file';
import { type Specification, toSpecifications } from '../../../../../shared/store/specifications';
import { type JsonRecord, recordOf, textOrNull } from '../../../../../shared/values/json';
import { formatFileSize } from '../../../../../shared/words/file-size';

/** What the seller says of an item. */
export interface ItemDetails {
  readonly specifications: readonly Specification[];
  readonly description: string | null;
}

/** From the document that is kept of it, and from what the service answers; each is empty where there is none. */
export function detailsOf(kept: JsonRecord, answer: JsonRecord): ItemDetails {
  const product = recordOf(answer.product);
  const lists = [kept, answer, product].map(({ specifications }) => toSpecifications(specifications));
  const descriptions = [answer, product, kept].map(({ description }) => textOrNull(description));
  return {
    specifications: lists.find(({ length }) => length > 0) ?? [],
    description: descriptions.find((text) => text !== null) ?? null,
  };
}

/** What the seller has put in a file's place, under the file's own id. */
export interface Replacement {
  readonly filename: string | null;
  /** "countdown-2.mp4 · 120.1 MB · 5:00"; empty where the service says nothing of it. */
  readonly line: string;
}

export function replacementOf(answer: JsonRecord, fileId: string): Replacement {
  const files: readonly unknown[] = Array.isArray(answer.files) ? answer.files : [];
  const listed = recordOf(files.find((file) => recordOf(file).id === fileId));
  const { filename, bytes, durationFormatted } = itemFileFacts(listed);
  const size = textOrNull(recordOf(listed.size).formatted) ?? (bytes === null ? null : formatFileSize(bytes));
  return { filename, line: [filename, size, durationFormatted].filter(Boolean).join(' · ') };
}
