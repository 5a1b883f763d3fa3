import type { StoreFile } from '../ipc/catalogue';
import { isObject, numberOrNull, recordOf, textOrNull } from '../values/json';
import { grantAllowsDownload } from './item-access';

/** What a listed file says of itself, each null where it doesn't. */
export interface ItemFileFacts {
  readonly id: string | null;
  readonly filename: string | null;
  readonly extension: string | null;
  readonly mediaType: string | null;
  readonly bytes: number | null;
  readonly durationSeconds: number | null;
  readonly durationFormatted: string | null;
  readonly resolution: string | null;
  /** The customer may keep it on this computer. */
  readonly mayDownload: boolean;
}

/** A file as the service lists it, with its size in one place. */
function itemFileFromWire({ size, size_formatted, ...file }: Readonly<Record<string, unknown>>): StoreFile {
  const bytes = numberOrNull(size);
  const formatted = typeof size_formatted === 'string' ? size_formatted : null;
  return { ...file, size: bytes === null && formatted === null ? null : { bytes, formatted } };
}

/** Anything but a list holds no files. */
export function itemFilesFromWire(files: unknown): StoreFile[] {
  return Array.isArray(files) ? files.filter(isObject).map(itemFileFromWire) : [];
}

export function itemFileFacts(file: unknown): ItemFileFacts {
  const { id, filename, extension, size, media, access } = recordOf(file);
  const { type, duration, resolution } = recordOf(media);
  const { seconds, formatted } = recordOf(duration);
  return {
    id: textOrNull(id),
    filename: textOrNull(filename),
    extension: textOrNull(extension),
    mediaType: textOrNull(type),
    bytes: numberOrNull(recordOf(size).bytes),
    durationSeconds: numberOrNull(seconds),
    durationFormatted: textOrNull(formatted),
    resolution: textOrNull(resolution),
    mayDownload: grantAllowsDownload(access),
  };
}
