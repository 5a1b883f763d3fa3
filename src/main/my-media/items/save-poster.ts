import { isUserMedia } from '../../../shared/files/access-type';
import { basenameOf } from '../../../shared/files/names/path-names';
import type { PlaybackFault } from '../../../shared/files/playback-fault';
import type { UserMediaPosterReport } from '../../../shared/ipc/user-media';
import { type Log, reasonOf } from '../../../shared/log';
import { isObject } from '../../../shared/values/json';
import { clockTime } from '../../../shared/words/clock-time';
import type { FileRepository } from '../../db/files/file-repository';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileRow } from '../../db/schema';
import { diskSafe } from '../../utils/disk-safe';
import { POSTER_DATA_URL } from '../formats';
import type { MediaDisk } from './inspect-file';
import { findPlaybackFault } from './playback-fault';

/** What a window has taken of a file; nothing of it is trusted. */
export interface Capture {
  readonly dataUrl: unknown;
  /** Seconds. */
  readonly duration: unknown;
  readonly played: unknown;
}

export interface PosterPorts {
  readonly media: Pick<UserMediaRepository, 'getAll'>;
  readonly files: Pick<FileRepository, 'getById' | 'update'>;
  readonly disk: Pick<MediaDisk, 'withBytes'> & {
    /** Makes the folder first. */
    writePoster(dir: string, path: string, bytes: Uint8Array): void;
    removeFile(path: string): void;
    join(dir: string, leaf: string): string;
  };
  posterCacheDir(): string;
  /** A running service shows posters, and knows by lengths when to go on. */
  takeChanged(fileIds: readonly string[]): void;
  wait(ms: number): Promise<void>;
  readonly log: Log;
}

export interface Posters {
  /** Keeps what the file lacks of a poster and a length, neither ever replaced, and what of it can't be played here. */
  savePoster(fileId: string, capture: Capture): Promise<UserMediaPosterReport>;
  /** Finds them where the profile is now. */
  restorePosters(): void;
  /** For a file that is removed, or holds something else now. */
  removePoster(file: Pick<FileRow, 'fileId' | 'previewImagePath'>): void;
}

const folderOf = (path: string) => path.slice(0, -basenameOf(path).length - 1);

/** Of a film, a smaller one shows nothing. */
const SMALLEST_BYTES = 2000;
/** Hundreds may be brought in at once, and a service hears of each with its whole queue. */
const TOGETHER_MS = 1000;

export function createPosters({ media, files, disk, posterCacheDir, takeChanged, wait, log }: PosterPorts): Posters {
  const untold = new Set<string>();
  function tellService(fileId: string): void {
    if (untold.size === 0) {
      void wait(TOGETHER_MS).then(() => {
        takeChanged([...untold]);
        untold.clear();
      });
    }
    untold.add(fileId);
  }

  /** A page goes on drawing what an address held: what the file holds next has a poster of another name. */
  function nameOf({ fileId, contentHash }: FileRow, kind: string): string {
    const edition = contentHash ? `_${contentHash.slice(0, 12)}` : '';
    return `${diskSafe(`${fileId}${edition}`)}_poster.${kind === 'jpeg' ? 'jpg' : kind}`;
  }

  function keepPicture(row: FileRow, dataUrl: unknown): Pick<UserMediaPosterReport, 'posterPath' | 'reason'> {
    const { fileId } = row;
    if (row.status === 'removed') return { reason: 'file_removed' };
    // Earlier versions had each picture as its own.
    if (row.previewImagePath && row.previewImagePath !== row.localPath) return { reason: 'already_has_poster' };
    const [, kind, encoded] = (typeof dataUrl === 'string' && POSTER_DATA_URL.exec(dataUrl)) || [];
    if (kind === undefined || encoded === undefined) return { reason: 'invalid_data_url' };
    const picture = Buffer.from(encoded, 'base64');
    const bytes = picture.length;
    if (bytes < SMALLEST_BYTES && row.mediaType !== 'image') {
      log.event('user-media.poster.too-small', { fileId, bytes });
      return { reason: 'capture_too_small' };
    }
    const posterPath = disk.join(posterCacheDir(), nameOf(row, kind));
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

  async function keepFault(row: FileRow, played: unknown): Promise<PlaybackFault | null> {
    const { fileId, extension, playbackFault } = row;
    // What is sold plays.
    if (!isObject(played) || !isUserMedia(row.accessType)) return playbackFault;
    const tried = { picture: played.picture === true, sound: played.sound === true };
    // One that has gone meanwhile is told of as missing.
    const fault = await findPlaybackFault(disk, row, tried).catch(() => playbackFault);
    if (fault !== playbackFault) files.update(fileId, { playbackFault: fault });
    if (fault) log.event('user-media.playback-fault', { fileId, fault, extension });
    return fault;
  }

  return {
    async savePoster(fileId, { dataUrl, duration, played }) {
      const row = files.getById(fileId);
      if (!row) {
        log.warn('user-media.poster.file-missing', { fileId });
        return { posterSaved: false, durationSaved: false, fault: null, reason: 'file_not_found' };
      }
      const picture = keepPicture(row, dataUrl);
      const durationSaved = keepLength(row, duration);
      const fault = await keepFault(row, played);
      if (picture.posterPath || durationSaved) tellService(fileId);
      return { posterSaved: picture.posterPath !== undefined, durationSaved, fault, ...picture };
    },
    restorePosters() {
      for (const { fileId, previewImagePath: path } of media.getAll()) {
        const isPoster = path !== null && basenameOf(folderOf(path)) === basenameOf(posterCacheDir());
        const todaysPath = isPoster && disk.join(posterCacheDir(), basenameOf(path));
        if (todaysPath && todaysPath !== path) files.update(fileId, { previewImagePath: todaysPath });
      }
    },
    removePoster({ fileId, previewImagePath: path }) {
      if (!path || path !== disk.join(posterCacheDir(), basenameOf(path))) return;
      try {
        disk.removeFile(path);
      } catch (failure) {
        log.warn('user-media.poster.remove-failed', { fileId, message: reasonOf(failure) });
      }
    },
  };
}
