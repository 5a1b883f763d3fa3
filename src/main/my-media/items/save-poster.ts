import type { UserMediaPosterReport } from '../../../shared/ipc/user-media';
import { type Log, reasonOf } from '../../../shared/log';
import { clockTime } from '../../../shared/words/clock-time';
import type { FileRepository } from '../../db/files/file-repository';
import type { FileRow } from '../../db/schema';
import { diskSafe } from '../../utils/disk-safe';
import { POSTER_DATA_URL } from '../formats';

/** What a window has taken of a file; nothing of it is trusted. */
export interface Capture {
  readonly dataUrl: unknown;
  /** Seconds. */
  readonly duration: unknown;
}

export interface PosterPorts {
  readonly files: Pick<FileRepository, 'getById' | 'update'>;
  readonly disk: {
    /** Makes the folder first. */
    writePoster(dir: string, path: string, bytes: Uint8Array): void;
    removeFile(path: string): void;
    join(dir: string, leaf: string): string;
  };
  posterCacheDir(): string;
  readonly log: Log;
}

export interface Posters {
  /** Keeps what the file lacks of a poster and a length; neither is ever replaced. */
  savePoster(fileId: string, capture: Capture): UserMediaPosterReport;
  /** For a file that is removed. */
  removePoster(fileId: string): void;
}

/** A smaller picture shows nothing. */
const SMALLEST_BYTES = 2000;

export function createPosters({ files, disk, posterCacheDir, log }: PosterPorts): Posters {
  const pathOf = (fileId: string) => disk.join(posterCacheDir(), `${diskSafe(fileId)}_poster.jpg`);

  function keepPicture(row: FileRow, dataUrl: unknown): Pick<UserMediaPosterReport, 'posterPath' | 'reason'> {
    const { fileId } = row;
    if (row.status === 'removed') return { reason: 'file_removed' };
    if (row.previewImagePath) return { reason: 'already_has_poster' };
    const [, encoded] = (typeof dataUrl === 'string' && POSTER_DATA_URL.exec(dataUrl)) || [];
    if (encoded === undefined) return { reason: 'invalid_data_url' };
    const picture = Buffer.from(encoded, 'base64');
    const bytes = picture.length;
    if (bytes < SMALLEST_BYTES) {
      log.event('user-media.poster.too-small', { fileId, bytes });
      return { reason: 'capture_too_small' };
    }
    const posterPath = pathOf(fileId);
    try {
      disk.writePoster(posterCacheDir(), posterPath, picture);
      files.update(fileId, { previewImagePath: posterPath });
    } catch (failure) {
      log.error('user-media.poster.write-failed', { fileId, message: reasonOf(failure) });
      return { reason: 'write_failed' };
    }
    log.event('user-media.poster.saved', { fileId, bytes });
    return { posterPath };
  }

  function keepLength({ fileId, durationSeconds }: FileRow, duration: unknown): boolean {
    const isLength = typeof duration === 'number' && Number.isFinite(duration) && duration > 0;
    if (!isLength || durationSeconds) return false;
    files.update(fileId, { durationSeconds: duration, durationFormatted: clockTime(duration) });
    return true;
  }

  return {
    savePoster(fileId, { dataUrl, duration }) {
      const row = files.getById(fileId);
      if (!row) {
        log.warn('user-media.poster.file-missing', { fileId });
        return { posterSaved: false, durationSaved: false, reason: 'file_not_found' };
      }
      const picture = keepPicture(row, dataUrl);
      return { posterSaved: picture.posterPath !== undefined, durationSaved: keepLength(row, duration), ...picture };
    },
    removePoster(fileId) {
      try {
        disk.removeFile(pathOf(fileId));
      } catch (failure) {
        log.warn('user-media.poster.remove-failed', { fileId, message: reasonOf(failure) });
      }
    },
  };
}
