import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { basename } from 'node:path';
import { codeOf, type Log } from '../../../shared/log';
import { STRIKES_SIDECAR_SUFFIX } from '../../../shared/profile-names';
import { attempt } from '../../../shared/values/attempt';
import { isObject, type JsonRecord, parseJson, textOrNull } from '../../../shared/values/json';

/**
 * The failed imports of one database of the previous release. They are counted beside the profile's database, since every
 * failed import deletes that one.
 */
export interface StrikeRecord {
  /** Those of the version in `appVersion`. */
  readonly strikes: number;
  /** The log has been told that this version gave up. */
  readonly limitLogged: boolean;
  /** Never taken back: the previous database may hold what an import couldn't carry. */
  readonly everAborted: boolean;
  readonly appVersion: string | null;
  /** That of the database that failed: one that was mended since gets its tries anew. */
  readonly fingerprint: string | null;
}

export function recordOf(targetPath: string, legacyPath: string): StrikeRecord {
  const stored = readRecords(targetPath)[legacyPath];
  const record = isObject(stored) ? stored : {};
  return {
    strikes: typeof record.strikes === 'number' ? record.strikes : 0,
    limitLogged: record.limitLogged === true,
    everAborted: record.everAborted === true,
    appVersion: textOrNull(record.appVersion),
    fingerprint: textOrNull(record.fingerprint),
  };
}

/**
 * The record that this version goes by with the database as it is now. Another version's importer
 * may carry what an earlier one couldn't, and a database that has changed may have been mended.
 */
export function recordForBuild(
  targetPath: string,
  legacyPath: string,
  { appVersion, fingerprint }: Pick<StrikeRecord, 'fingerprint'> & { readonly appVersion: string },
  log: Log,
): StrikeRecord {
  const record = recordOf(targetPath, legacyPath);
  const isSameBuild = appVersion === '' || appVersion === record.appVersion;
  if (isSameBuild && fingerprint === record.fingerprint) return record;
  const now = { appVersion: appVersion || record.appVersion, fingerprint };
  if (record.strikes === 0) return { ...record, ...now };
  log.event('db.migration.strikes-reset', {
    source: basename(legacyPath),
    strikes: record.strikes,
    recordedBy: record.appVersion,
    appVersion,
  });
  const anew = { ...record, ...now, strikes: 0, limitLogged: false };
  saveRecord(targetPath, legacyPath, anew);
  return anew;
}

export function saveRecord(targetPath: string, legacyPath: string, record: StrikeRecord): void {
  writeRecords(targetPath, { ...readRecords(targetPath), [legacyPath]: record });
}

/** After an import that succeeded. */
export function clearRecord(targetPath: string, legacyPath: string): void {
  const { [legacyPath]: cleared, ...others } = readRecords(targetPath);
  if (cleared === undefined) return;
  const { everAborted } = recordOf(targetPath, legacyPath);
  const history = everAborted ? { [legacyPath]: { strikes: 0, limitLogged: false, everAborted } } : {};
  writeRecords(targetPath, { ...others, ...history });
}

/** Whether an import has ever failed here. A file that can't be read in full may say so. */
export function abortHistory(targetPath: string): 'none' | 'aborted' | 'unreadable' {
  let text: string;
  try {
    text = readFileSync(targetPath + STRIKES_SIDECAR_SUFFIX, 'utf8');
  } catch (failure) {
    return codeOf(failure) === 'ENOENT' ? 'none' : 'unreadable';
  }
  const content = parseJson(text);
  const records = isObject(content) ? Object.values(content) : [null];
  if (!records.every(isObject)) return 'unreadable';
  const isAbort = ({ everAborted, strikes }: JsonRecord) =>
    everAborted === true || (typeof strikes === 'number' && strikes > 0);
  return records.some(isAbort) ? 'aborted' : 'none';
}

function readRecords(targetPath: string): JsonRecord {
  const text = attempt(() => readFileSync(targetPath + STRIKES_SIDECAR_SUFFIX, 'utf8'), '');
  const content = parseJson(text);
  return isObject(content) ? content : {};
}

/** A count that can't be stored stays as it was. */
function writeRecords(targetPath: string, records: JsonRecord): void {
  const file = targetPath + STRIKES_SIDECAR_SUFFIX;
  attempt(() => {
    // A full disk would leave nothing of a file that is written over.
    writeFileSync(`${file}.tmp`, `${JSON.stringify(records, null, '\t')}\n`);
    renameSync(`${file}.tmp`, file);
  }, undefined);
}
