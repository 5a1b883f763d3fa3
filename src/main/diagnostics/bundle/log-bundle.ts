/*
 * Packs the written report and the recent logs into one archive that stays within `MOST_BYTES`.
 * The report goes in first, then the logs from the newest to the oldest, until one would take the
 * archive over the limit. That log and all older ones are dropped and logged. When not even the
 * newest fits, the caller gets an error code instead of an archive with only the report.
 */
import type { DiagnosticsReport } from '../../../shared/ipc/shell';
import type { Log } from '../../../shared/log';
import { type Archive, type ArchiveEntry, archiveOf, compressEntry } from './archive';
import { type LogFile, type LogFolder, recentLogs } from './recent-logs';
import { reportText } from './report-text';

/** The recent logs in one file, with what the customer wrote. */
export interface LogBundle {
  readonly archive: Archive;
  readonly daysIncluded: readonly string[];
  /** The oldest ones, for which there was no room. */
  readonly daysDropped: readonly string[];
}

export type NoBundle = { readonly errorCode: 'no_logs' | 'bundle_too_large'; readonly error: string };

export interface LogBundlePorts extends LogFolder {
  readonly disk: LogFolder['disk'] & { read(path: string): Promise<Uint8Array> };
  readonly log: Log;
}

/** What the service takes. */
export const MOST_BYTES = 10 * 1024 * 1024;

export async function bundleLogs(
  { log, ...logs }: LogBundlePorts,
  report: DiagnosticsReport | null,
): Promise<LogBundle | NoBundle> {
  const files = await recentLogs(logs);
  if (files.length === 0) return { errorCode: 'no_logs', error: 'No logs to send' };
  const entries: ArchiveEntry[] = [];
  if (report) entries.push(await compressEntry('report.txt', Buffer.from(reportText(report))));

  let archive = archiveOf(entries);
  let included = 0;
  let bytes = 0;
  for (const { name, path } of files) {
    const entry = await compressEntry(name, await logs.disk.read(path));
    // Measures the whole archive with the new entry, as its headers count too. The entry joins
    // `entries` only once it fits, so `archive` always matches them.
    const grown = archiveOf([...entries, entry]);
    // Set before the check: after a break, the log lines tell the size that was too large.
    bytes = grown.bytes;
    if (bytes > MOST_BYTES) break;
    entries.push(entry);
    archive = grown;
    included += 1;
  }
  if (included === 0) {
    log.error('diag.bundle.too-large', { bytes });
    return { errorCode: 'bundle_too_large', error: 'Logs too large to send' };
  }
  // The loop stops at the first log that doesn't fit, so `included` also marks where the dropped
  // ones begin.
  const daysDropped = daysOf(files.slice(included));
  for (const dropped of daysDropped) log.warn('diag.bundle.day-dropped', { bytes, dropped });
  return { archive, daysIncluded: daysOf(files.slice(0, included)), daysDropped };
}

const daysOf = (files: readonly LogFile[]) => files.map(({ day }) => day);
