import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { type Log, reasonOf } from '../../shared/log';

/** A file without a length still plays; a probe that hangs must not hold its download. */
const PROBE_TIMEOUT_MS = 30_000;
const SHOW_DURATION = ['-v', 'error', '-show_entries', 'format=duration', '-of', 'default=noprint_wrappers=1:nokey=1'];

/** Measures media files with the system's ffprobe. */
export function createFfprobePort(log: Log, program = 'ffprobe') {
  return {
    /** The length in seconds, or null when it can't be told. */
    async duration(path: string): Promise<number | null> {
      try {
        const { stdout } = await promisify(execFile)(program, [...SHOW_DURATION, path], {
          timeout: PROBE_TIMEOUT_MS,
          killSignal: 'SIGKILL',
        });
        const seconds = Number.parseFloat(stdout);
        return Number.isFinite(seconds) && seconds > 0 ? seconds : null;
      } catch (failure) {
        log.warn('probe.duration.failed', { reason: reasonOf(failure) });
        return null;
      }
    },
  };
}
