import type { KeepCopyState } from '../../../shared/ipc/user-media';
import { type Log, reasonOf } from '../../../shared/log';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileRow } from '../../db/schema';
import type { MyMediaCopies } from '../copies/my-media-copies';
import type { Sizing } from './sizing';

/**
 * Copies all that My Media plays from elsewhere, one file after the other, and never while a service is on air. What was
 * asked for and isn't done stays owed over a restart.
 */
export interface CopyRuns {
  /** Comes after the run that is ending. */
  start(): void;
  /** The file that is being copied is finished. */
  cancel(): void;
  isGoing(): boolean;
  progress(): Pick<KeepCopyState, 'copying' | 'stopped'>;
  /** There is no room for so many files; they stay owed. */
  tellNoRoom(left: number): void;
  /** Settles when no run is left. */
  idle(): Promise<void>;
  /** For a quit: nothing more is copied, and what is owed stays so. */
  leave(): void;
}

export interface CopyRunPorts {
  readonly media: Pick<UserMediaRepository, 'getItem'>;
  readonly sizing: Sizing;
  readonly copies: Pick<MyMediaCopies, 'keepCopy' | 'holdingOf'>;
  readonly settings: KeepCopySettings;
  isServiceActive(): boolean;
  wait(ms: number): Promise<void>;
  /** Tells the window how far it has come. */
  push(): void;
  readonly log: Log;
}

export interface KeepCopySettings {
  get(key: KeepCopySetting): boolean;
  set(key: KeepCopySetting, value: boolean): void;
}

/** Whether copies are kept, and whether a run that was asked for hasn't ended. */
type KeepCopySetting = 'myMedia.keepCopy' | 'myMedia.copyOwed';

interface Job {
  done: number;
  total: number;
  paused: boolean;
  ended: 'cancelled' | 'left' | null;
}

const LOOK_AGAIN_MS = 2000;

export function createCopyRuns(ports: CopyRunPorts): CopyRuns {
  const { media, sizing, copies, settings, isServiceActive, wait, push, log } = ports;
  const jobs = new Set<Job>();
  let current: Job | null = null;
  let stopped: KeepCopyState['stopped'] = null;
  let chain = Promise.resolve();

  function setPaused(job: Job, paused: boolean): void {
    if (job.paused === paused) return;
    job.paused = paused;
    push();
  }

  /** Answers whether the job still goes on. */
  async function mayTouchDisk(job: Job): Promise<boolean> {
    while (isServiceActive() && !job.ended) {
      setPaused(job, true);
      await wait(LOOK_AGAIN_MS);
    }
    if (job.ended) return false;
    setPaused(job, false);
    return true;
  }

  /** Answers whether the item has failed; "no-room" ends the run. */
  async function copyOne({ fileId }: FileRow): Promise<boolean | 'no-room'> {
    const copied = await copies.keepCopy({ fileId });
    if (copied.kept || copied.reason === 'item-gone') return false;
    if (copied.reason === 'no-room') return 'no-room';
    const now = media.getItem(fileId);
    return now !== null && copies.holdingOf(now) === 'original';
  }

  async function copyAll(job: Job): Promise<void> {
    current = job;
    job.total = sizing.candidates().length;
    const uncopied = (await mayTouchDisk(job)) ? await sizing.uncopied() : [];
    job.total = uncopied.length;
    push();
    log.event('user-media.copy-all.started', { total: job.total });

    let failed = 0;
    let hasRoom = true;
    for (const { row } of uncopied) {
      if (!(await mayTouchDisk(job))) break;
      const outcome = await copyOne(row);
      hasRoom = outcome !== 'no-room';
      if (!hasRoom) break;
      if (outcome === true) failed += 1;
      job.done += 1;
      push();
    }
    if (job.ended !== 'left') finish(job, failed, hasRoom);
  }

  function finish(job: Job, failed: number, hasRoom: boolean): void {
    const { done, total } = job;
    const cancelled = job.ended === 'cancelled';
    // A file that can't be copied isn't tried again at every start.
    if (!cancelled && hasRoom) settings.set('myMedia.copyOwed', false);
    const left = total - done + failed;
    if (!cancelled && left > 0) stopped = { reason: hasRoom ? 'some-failed' : 'no-room', left };
    if (!hasRoom) log.warn('user-media.copy-all.out-of-space', { done, total });
    log.event('user-media.copy-all.finished', { done, total, failed, cancelled });
  }

  async function run(job: Job): Promise<void> {
    try {
      if (!job.ended) await copyAll(job);
    } catch (failure) {
      if (!job.ended) stopped = { reason: 'some-failed', left: Math.max(1, job.total - job.done) };
      log.error('user-media.copy-all.failed', { message: reasonOf(failure) });
    }
    jobs.delete(job);
    if (current !== job) return;
    current = null;
    push();
  }

  return {
    start() {
      settings.set('myMedia.copyOwed', true);
      stopped = null;
      const job: Job = { done: 0, total: 0, paused: false, ended: null };
      jobs.add(job);
      chain = chain.then(() => run(job));
    },
    cancel() {
      for (const job of jobs) job.ended = 'cancelled';
      stopped = null;
      settings.set('myMedia.copyOwed', false);
    },
    isGoing: () => [...jobs].some(({ ended }) => !ended),
    progress() {
      const copying = current && !current.ended ? current : null;
      return {
        copying: copying && { done: copying.done, total: copying.total, paused: copying.paused },
        stopped,
      };
    },
    tellNoRoom(left) {
      stopped = { reason: 'no-room', left };
      log.warn('user-media.copy-all.out-of-space', { done: 0, total: left });
      push();
    },
    idle: () => chain,
    leave() {
      for (const job of jobs) job.ended = 'left';
    },
  };
}
