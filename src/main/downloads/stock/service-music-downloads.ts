/*
 * Follows service tracks as one group and logs their joint progress, then a single ending:
 * complete, ended or abandoned. Queueing opens the group or adds to it; progress and completion
 * update a track and then decide whether there is something to tell. The group lives in one
 * variable that is cleared at its end, so the next queued track starts a new one. Nothing runs on
 * a timer: a group that gets no more notes isn't looked at again.
 */
import type { FileStatus } from '../../../shared/files/file-status';
import { isServiceMusicFile } from '../../../shared/files/stock-files';
import { attempt } from '../../../shared/values/attempt';
import { megabytes } from '../../../shared/words/file-size';
import { isCohortDeadEnd } from '../policy/row-rules';
import type { DownloadPorts } from '../ports';

/** Tells the field log how the music of a service arrives as a whole. None of it fails. */
export interface ServiceMusicDownloads {
  noteQueued(fileId: string, expectedBytes: number, existingStatus: FileStatus | null): void;
  noteProgress(fileId: string, downloadedBytes: number, totalBytes: number): void;
  noteComplete(fileId: string, totalBytes: number): void;
}

interface Track {
  total: number;
  done: number;
  isFinished: boolean;
}

/** The tracks that were asked for together, or while others were on their way. */
interface Cohort {
  readonly tracks: Map<string, Track>;
  readonly startedAtMs: number;
  /**
   * The highest tenth told so far.
   */
  lastTenth: number;
  lastLookMs: number;
}

const LOOK_EVERY_MS = 5000;
const GIVEN_UP_AFTER_MS = 30 * 60_000;

export function createServiceMusicDownloads({
  files,
  nowMs,
  log,
}: Pick<DownloadPorts, 'files' | 'nowMs' | 'log'>): ServiceMusicDownloads {
  let cohort: Cohort | null = null;

  /** Tracks that nothing fetches any more are left out. Answers whether any of it is still to come. */
  function lookAtRows(current: Cohort): boolean {
    current.lastLookMs = nowMs();
    // Summed before the loop, which removes tracks and their bytes with them.
    const reached = megabytes(sumOf(current, 'done'));
    let isFetching = false;
    for (const [fileId, { isFinished }] of current.tracks) {
      // A finished track counts as completed without asking for its row; a track whose row is gone
      // counts as removed.
      const status: FileStatus | null = isFinished ? 'completed' : (files.getById(fileId)?.status ?? 'removed');
      isFetching ||= status === 'downloading';
      if (isCohortDeadEnd(status)) current.tracks.delete(fileId);
    }
    // No tracks left means that the group has ended. Otherwise it is abandoned only if nothing is
    // downloading and more than 30 minutes have passed since it started, so a slow download keeps
    // it alive.
    if (current.tracks.size === 0) log.event('downloads.service-package.ended', { reached });
    else if (!isFetching && nowMs() - current.startedAtMs > GIVEN_UP_AFTER_MS) {
      log.event('downloads.service-package.abandoned', { reached });
    } else return true;
    return false;
  }

  function tell(current: Cohort): void {
    // Comes before the sums, because dropped tracks must count neither as done nor as expected. It
    // also keeps the rows from being read at each progress note.
    if (nowMs() - current.lastLookMs > LOOK_EVERY_MS && !lookAtRows(current)) {
      cohort = null;
      return;
    }
    const [done, total] = [sumOf(current, 'done'), sumOf(current, 'total')];
    if ([...current.tracks.values()].every(({ isFinished }) => isFinished)) {
      const seconds = Math.round((nowMs() - current.startedAtMs) / 1000);
      log.event('downloads.service-package.complete', { done: megabytes(done), seconds });
      cohort = null;
      return;
    }
    // With 5 of 20 MB done this gives 25 percent, so tenth 2. The cap holds when more arrives than
    // was expected, and an unknown total counts as 0.
    const percent = total > 0 ? Math.min(100, Math.floor((done / total) * 100)) : 0;
    const tenth = Math.floor(percent / 10);
    // Tracks that join later can lower the percentage; tenths already told aren't told again.
    if (tenth <= current.lastTenth) return;
    current.lastTenth = tenth;
    log.event('downloads.service-package.progress', { percent, done: megabytes(done), total: megabytes(total) });
  }

  function note(fileId: string, done: number, total: number, isFinished: boolean): void {
    const track = cohort?.tracks.get(fileId);
    if (!cohort || !track) return;
    // A total of 0 means that the size isn't known, so the expected size stays.
    if (total > 0) track.total = total;
    track.isFinished ||= isFinished;
    // Progress never goes back, even if a transfer starts over, and a finished track counts with
    // its full size.
    track.done = Math.max(track.done, isFinished ? track.total : done);
    tell(cohort);
  }

  return {
    noteQueued(fileId, expectedBytes, existingStatus) {
      if (!isServiceMusicFile(fileId) || existingStatus === 'completed') return;
      // The -1 lets 0 percent be told as the first tenth, and the 0 makes the first look at the
      // rows due at once on a real clock.
      cohort ??= { tracks: new Map(), startedAtMs: nowMs(), lastTenth: -1, lastLookMs: 0 };
      const known = cohort.tracks.get(fileId);
      // A track queued again keeps its progress; only a missing size is filled in.
      if (!known) cohort.tracks.set(fileId, { total: expectedBytes, done: 0, isFinished: false });
      else if (known.total === 0) known.total = expectedBytes;
    },
    // It only writes the log: no download may fail for it.
    noteProgress: (fileId, done, total) => attempt(() => note(fileId, done, total, false), undefined),
    noteComplete: (fileId, total) => attempt(() => note(fileId, total, total, true), undefined),
  };
}

const sumOf = ({ tracks }: Cohort, of: 'done' | 'total'): number =>
  [...tracks.values()].reduce((sum, track) => sum + track[of], 0);
