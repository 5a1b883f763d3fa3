import { editionUrl, toFileUrl } from '../../../shared/files/file-url';
import { mediaUrlFor } from '../../../shared/files/media-address';
import { shownMediaName } from '../../../shared/files/names/media-title';
import type { FileProduct } from '../../../shared/files/names/product-name';
import type { AccessType } from '../../../shared/playback/prepared-slide';

/** What reports and licences ask of a file, the same for one that a slide plays and one that it names. */
export interface FileFacts extends FileProduct {
  readonly accessType: AccessType | null;
  readonly localPath: string | null;
  /** Of the operator's own files alone. */
  readonly contentHash: string | null;
  readonly serveId: string | null;
  readonly reportPlayback: 0 | 1 | null;
  readonly durationSeconds: number | null;
}

/** A file of this computer's library. */
export interface HeldFile extends FileFacts {
  readonly fileId: string;
  readonly filename: string | null;
  readonly customTitle: string | null;
  readonly previewImagePath: string | null;
  readonly status: string | null;
  readonly stockKey: string | null;
}

/** A file that a slide names beside its own: a backdrop or a bed. */
export interface NamedFile extends HeldFile {
  /** The picture of the file's item on this computer. */
  readonly thumbnailPath: string | null;
}

/** The path of a file's previous version, while a newer one is fetched; null without one. */
export type KeptCopy = (fileId: string) => string | null;

/**
 * Where a file plays from; null while nothing of it is here. A copy that is about to be replaced goes by the file's own
 * address, which also finds what takes its place.
 */
export function playedFrom(
  {
    fileId,
    status,
    localPath,
    contentHash,
  }: { fileId: string | null } & Pick<HeldFile, 'status' | 'localPath' | 'contentHash'>,
  keptCopy: KeptCopy,
): string | null {
  if (status === 'completed') return editionUrl(localPath, contentHash) || null;
  return fileId !== null && keptCopy(fileId) !== null ? mediaUrlFor(fileId) : null;
}

export interface NamedMedia {
  readonly fileId: string;
  readonly mediaUrl: string;
  readonly title?: string;
  readonly thumbnailUrl?: string;
}

/** Answers also for a file that isn't here yet: its address works once it is. */
export function namedMedia(fileId: string, file: NamedFile | null): NamedMedia {
  const title = file && shownMediaName(file.customTitle, file.filename);
  // Never the store's own address of the picture: the windows work offline.
  const still = file && (file.previewImagePath || file.thumbnailPath);
  return {
    fileId,
    mediaUrl: editionUrl(mediaUrlFor(fileId), file?.contentHash),
    ...(title && { title }),
    ...(still && { thumbnailUrl: toFileUrl(still) }),
  };
}
