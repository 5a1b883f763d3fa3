/*
 * Turns log records into cleaned JSON lines and appends them to a file named after the current UTC
 * day. A write first makes sure of the folder, then finds the day's file, then checks the cap and
 * appends. The folder's state and the current file's size are kept in memory between calls. Disk
 * operations run through attempt, so a failing disk costs lines and not the caller's work. The
 * sink turns named events into records, and the facade's log is built on that sink.
 */
import { join } from 'node:path';
import type { Log } from '../../shared/log';
import { attempt } from '../../shared/values/attempt';
import { type LogSink, withSink } from './facade';
import { redactDeep, redactText } from './redact';

export interface LogRecord {
  readonly level?: string | undefined;
  /** The process that wrote it. */
  readonly src?: string | undefined;
  readonly tag?: string | undefined;
  readonly msg: unknown;
  readonly extra?: unknown;
}

/** The field log: one file of JSON lines a UTC day, cleaned of tokens, places and addresses. It never fails its caller. */
export interface LogWriter {
  write(record: LogRecord): void;
  getLogsPath(): string;
  currentFile(): string;
  pruneOldLogs(): void;
  readonly sink: LogSink;
  readonly log: Log;
}

/** Any operation may throw. */
export interface LogFiles {
  mkdir(path: string): void;
  append(path: string, text: string): void;
  /**
   * Null counts as an empty file.
   */
  sizeOf(path: string): number | null;
  /**
   * Bare file names: pruning joins each to the folder itself.
   */
  list(dir: string): readonly string[];
  remove(path: string): void;
}

export interface LogWriterDeps {
  readonly logsDir: string;
  readonly filePrefix: string;
  readonly now: () => number;
  readonly fs: LogFiles;
}

/**
 * The cap is checked before a line is written, so a file may end past it by that line and the
 * warnings.
 */
export const MAX_DAILY_BYTES = 10_485_760;
const RETENTION_MS = 10 * 24 * 60 * 60 * 1000;
/**
 * Reads the date just before the ending and ignores what precedes it, so a file with another
 * prefix is pruned too.
 */
const DAY_FILE = /-([0-9]{4}-[0-9]{2}-[0-9]{2})\.log$/;

export function createLogWriter({ logsDir, filePrefix, now, fs }: LogWriterDeps): LogWriter {
  let folderReady = false;
  let file = { day: '', path: '', bytes: 0, capWarned: false };

  const timestamp = () => new Date(now()).toISOString();

  function makeFolder(): boolean {
    // Only success is remembered. After a failure the next call tries again, so logging resumes
    // once the folder can be made.
    folderReady ||= attempt(() => {
      fs.mkdir(logsDir);
      return true;
    }, false);
    return folderReady;
  }

  // Asks the disk for the size only when the day changes, so a restarted run goes on counting from
  // what the file holds. From then on `bytes` is the writer's own count, and what others append
  // meanwhile isn't in it. A size that can't be read counts as 0.
  function todaysFile() {
    const day = timestamp().slice(0, 10);
    if (day !== file.day) {
      const path = join(logsDir, `${filePrefix}${day}.log`);
      file = { day, path, bytes: attempt(() => fs.sizeOf(path), null) ?? 0, capWarned: false };
    }
    return file;
  }

  function append(record: LogRecord): void {
    const today = todaysFile();
    if (today.bytes < MAX_DAILY_BYTES) {
      const line = lineOf(record, timestamp());
      fs.append(today.path, line);
      // Counted only once the append has returned, so a line that failed takes up none of the cap.
      // The count is in UTF-8 bytes, where "é" is two.
      today.bytes += Buffer.byteLength(line);
    } else if (!today.capWarned) {
      // Set before the append, so a warning that can't be written isn't tried again at every later
      // record of the day.
      today.capWarned = true;
      const msg = `Daily cap of ${MAX_DAILY_BYTES} bytes exceeded; further entries dropped until rollover.`;
      fs.append(today.path, lineOf({ level: 'warn', tag: 'log-writer', msg }, timestamp()));
    }
  }

  function write(record: LogRecord): void {
    if (makeFolder()) attempt(() => append(record), undefined);
  }

  // A payload's `level` becomes the level of the line and is taken out of the facts. With no facts
  // left `extra` is null, which lineOf leaves out.
  function sink(name: string, payload: Readonly<Record<string, unknown>> = {}): void {
    const { level, ...facts } = payload;
    write({
      level: typeof level === 'string' ? level : 'event',
      msg: name,
      extra: Object.keys(facts).length > 0 ? facts : null,
    });
  }

  function pruneOldLogs(): void {
    if (!makeFolder()) return;
    const cutoff = now() - RETENTION_MS;
    for (const name of attempt(() => fs.list(logsDir), [])) {
      const day = DAY_FILE.exec(name)?.[1];
      // Each removal has its own attempt, so one file that can't be removed doesn't keep the rest.
      if (day && midnightOf(day) < cutoff) attempt(() => fs.remove(join(logsDir, name)), undefined);
    }
  }

  return {
    write,
    getLogsPath: () => logsDir,
    currentFile: () => todaysFile().path,
    pruneOldLogs,
    sink,
    log: withSink(sink),
  };
}

/** NaN, which is never before the cutoff, for what is no calendar date: 30 February would else read as a day in March. */
function midnightOf(day: string): number {
  const midnight = new Date(day);
  return midnight.getUTCDate() === Number(day.slice(-2)) ? midnight.getTime() : Number.NaN;
}

/**
 * Cleans the texts before they become JSON, so that a replaced path can't take the line's own
 * quotes with it. The members are written in the order given here.
 */
function lineOf({ level = 'info', src = 'main', tag, msg, extra }: LogRecord, t: string): string {
  const line = {
    t,
    // These two are a window's own words as well.
    level: redactText(level),
    src,
    ...(tag === undefined ? {} : { tag: redactText(tag) }),
    msg: redactText(textOf(msg)),
    ...(extra === undefined || extra === null ? {} : { extra: redactDeep(extra) }),
  };
  // JSON.stringify escapes line breaks within texts, so one record is always one line.
  return `${JSON.stringify(line)}\n`;
}

function textOf(msg: unknown): string {
  if (msg === undefined || msg === null) return '';
  if (typeof msg === 'string') return msg;
  if (typeof msg === 'number' || typeof msg === 'boolean' || typeof msg === 'bigint') return String(msg);
  return attempt(() => JSON.stringify(msg) ?? '', '[unserialisable]');
}
