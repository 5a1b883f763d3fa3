import { basename, extname } from 'node:path';
import { createFfprobePort } from '../../../src/main/host/ffprobe';
import type { Repositories } from '../../../src/main/shell/compose/application/repositories';
import { mediaTypeOf } from '../../../src/main/shell/media-route/media-types';
import { silentLog } from '../../../src/shared/log';

/** A file as an import into the operator's own media leaves it. */
export interface OwnMedia {
  readonly path: string;
  readonly mediaType: 'image' | 'video' | 'audio';
  /** Null for a picture. Without a length, a slide stays until the operator goes on. */
  readonly durationSeconds: number | null;
}

const { duration } = createFfprobePort(silentLog);

/** Null for a file that its name says nothing playable of. */
export async function readOwnMedia(path: string): Promise<OwnMedia | null> {
  const [mediaType] = mediaTypeOf(extname(path).slice(1))?.split('/') ?? [];
  if (mediaType === 'image') return { path, mediaType, durationSeconds: null };
  if (mediaType !== 'video' && mediaType !== 'audio') return null;
  return { path, mediaType, durationSeconds: await duration(path) };
}

/** Answers the file's id. */
export function addOwnMedia({ userMedia, files }: Repositories, media: OwnMedia): string {
  const { path, mediaType, durationSeconds } = media;
  const extension = extname(path).slice(1);
  const { fileId } = userMedia.add({ filename: basename(path), extension, mediaType, localPath: path });
  files.update(fileId, { durationSeconds, ...(mediaType === 'image' && { previewImagePath: path }) });
  return fileId;
}
