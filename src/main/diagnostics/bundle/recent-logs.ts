import { join } from 'node:path';
import { fewAtATime } from '../../../shared/values/lists/few-at-a-time';

/** A day of the field log. */
export interface LogFile {
  readonly name: string;
  readonly path: string;
  /** UTC, such as "2027-01-31". */
  readonly day: string;
}

export interface LogFolder {
  readonly folder: string;
  now(): number;
  readonly disk: {
    /** Null for a folder that can't be read. */
    list(folder: string): Promise<readonly string[] | null>;
    /** Null for what is no file. */
    sizeOf(path: string): Promise<number | null>;
  };
}

const DAYS = 10;
const DAY_MS = 86_400_000;
/** Whatever the log was called under another brand or release. */
const LOG_NAME = /-(\d{4}-\d{2}-\d{2})\.log$/;

export const utcDay = (ms: number): string => new Date(ms).toISOString().slice(0, 10);

/** The last ten days that have a log, today's first. */
export async function recentLogs({ folder, now, disk }: LogFolder): Promise<readonly LogFile[]> {
  const days = Array.from({ length: DAYS }, (_, ago) => utcDay(now() - ago * DAY_MS));
  const found: LogFile[] = [];
  await fewAtATime((await disk.list(folder)) ?? [], 1, async (name) => {
    const day = LOG_NAME.exec(name)?.[1] ?? '';
    const path = join(folder, name);
    if (days.includes(day) && (await disk.sizeOf(path))) found.push({ name, path, day });
  });
  return found.sort((a, b) => days.indexOf(a.day) - days.indexOf(b.day));
}
