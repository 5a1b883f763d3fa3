import type { AwaitedSlot, IncomingReference } from '../../../shared/slides/awaited-files';

/** A reference whose file isn't on this computer. */
export interface PendingReference {
  readonly ref: IncomingReference;
  readonly slot: AwaitedSlot;
  /** For a slot of a song's document: the id by which the document names the file. */
  readonly documentFileId?: string;
}

/** A reference whose file is to be fetched, and where the file goes then. */
export interface DownloadReference extends IncomingReference {
  readonly slot: AwaitedSlot;
  /** Of the slide as the account has it. */
  readonly position: unknown;
  /** The slide on this computer, which may have moved when the file is here. Without it, the position finds the slide. */
  readonly slideId?: string;
  /** For a slot of a song's document: the id that it holds until then. */
  readonly documentFileId?: string;
}

export function toDownloadRef(
  { ref, ...place }: PendingReference,
  position: unknown,
  slideId?: string,
): DownloadReference {
  return { ...ref, ...place, position, ...(slideId !== undefined && { slideId }) };
}

/** Whether the file is what the slide itself plays. */
export function isMainFile({ slot }: Pick<DownloadReference, 'slot'>): boolean {
  return slot === 'primary';
}
