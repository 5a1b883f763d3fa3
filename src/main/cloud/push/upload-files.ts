/*
 * Gets a playlist's own files into the account before the playlist itself is saved there. One
 * question sorts the files into those the account holds and those still to be sent, and the held
 * ones are recorded first, in one transaction. Each of the rest goes through a request, a transfer
 * in one piece or in parts, and a confirmation; its rows are marked only after that. The visit
 * carries the requests and is checked before each attempt at a transfer, while progress is summed
 * over the missing files.
 */
import type { Log } from '../../../shared/log';
import { FOREIGN_ANSWER, strangerFailure } from '../../../shared/network/failure-codes';
import { isObject, type JsonRecord, nonEmptyString, num, recordOf, textOrNull } from '../../../shared/values/json';
import type { Db } from '../../db/db';
import type { FileRepository } from '../../db/files/file-repository';
import type { AccountVisit } from '../account/account-term';
import { lacksPermission, problemDetailOf } from '../account/describe-failure';
import type { ThrottledProgress } from '../account/progress';
import type { OwnFile } from './own-files';
import { type UploadRetryPorts, withUploadRetry } from './upload-retry';

export interface UploadPorts extends UploadRetryPorts {
  readonly files: Pick<FileRepository, 'update'>;
  /** Stores many files at once: each write by itself waits for the disk, and the whole process with it. */
  readonly transact: Db['transaction'];
  readonly storage: {
    putFile(url: string, path: string, onBytes?: (sent: number) => void): Promise<void>;
    /** Sends the bytes from `start` to `end`, both included; answers the part's tag. */
    putPart(url: string, path: string, start: number, end: number, onBytes?: (sent: number) => void): Promise<string>;
  };
  readonly log: Log;
}

/** Brings files into the account, one after the other; one that it holds already is only kept alive there. */
export async function uploadFiles(
  files: readonly OwnFile[],
  ports: UploadPorts,
  visit: AccountVisit,
  { tick, flush }: ThrottledProgress,
): Promise<void> {
  if (files.length === 0) return;
  // Several rows can share one content, so the hash goes on each of them as its key in the
  // account.
  const holds = ({ fileIds, hash }: OwnFile) => {
    for (const fileId of fileIds) ports.files.update(fileId, { r2Key: hash });
  };
  const held = await askWhatIsHeld(files, visit);
  // Recorded ahead of the uploads, so a transfer that fails later doesn't undo what is known of
  // these files.
  ports.transact(() => files.filter(({ hash }) => held.has(hash)).forEach(holds));
  const missing = files.filter(({ hash }) => !held.has(hash));
  const totalBytes = missing.reduce((total, { size }) => total + size, 0);
  // Bytes of the files already finished, so the count runs on across files: with 10 and 30 bytes
  // to send, the second file starts at 10 of 40. A file that turns out to be there already adds 0,
  // so the sum can end below the total.
  let done = 0;
  for (const [index, file] of missing.entries()) {
    const progress = (sent: number) => ({
      stage: 'uploading_media' as const,
      current: index + 1,
      total: missing.length,
      filename: file.filename,
      uploadedBytes: Math.min(done + sent, totalBytes),
      totalBytes,
    });
    flush(progress(0));
    done += await uploadFile(file, ports, visit, (sent) => tick(progress(sent)));
    holds(file);
    // With `done` already raised, the same call now tells the end of the file and not its start.
    flush(progress(0));
  }
}

async function askWhatIsHeld(files: readonly OwnFile[], visit: AccountVisit): Promise<ReadonlySet<unknown>> {
  const body = { hashes: files.map(({ hash }) => hash) };
  const { existing } = recordOf(await visit.request('/files/check', { method: 'POST', body }));
  // An answer without a list gives an empty set: every file then counts as missing and is asked
  // about again by its own upload request.
  return new Set(Array.isArray(existing) ? existing.map((file) => recordOf(file).hash) : []);
}

/** Answers how many bytes were sent. */
async function uploadFile(
  file: OwnFile,
  ports: UploadPorts,
  visit: AccountVisit,
  onBytes: (sent: number) => void,
): Promise<number> {
  const { hash, filename, path, size } = file;
  const answer = await requestUpload(file, visit);
  // The account may have gained the content since the check. Nothing is sent or confirmed then,
  // and the caller still marks the rows.
  if (answer.exists === true) return 0;

  // Checks the visit inside the repeated step, because a retry follows a pause of seconds in which
  // the visit may have ended; a single check up front would miss that.
  function transfer<Answer>(label: 'put' | 'part', run: () => Promise<Answer>): Promise<Answer> {
    return withUploadRetry({ label, hash, fileId: file.fileIds[0] }, ports, () => {
      visit.assertCurrent();
      return run();
    });
  }
  // Never repeated: the service puts the parts together at the first one.
  const confirm = (more: object = {}) =>
    visit.request('/files/upload-confirm', { method: 'POST', body: { hash, ...more } });

  if (answer.upload_method === 'put') {
    await transfer('put', () => ports.storage.putFile(textOrNull(answer.upload_url) ?? '', path, onBytes));
    await confirm();
    return size;
  }
  if (answer.upload_method !== 'multipart') {
    if (!nonEmptyString(answer.upload_method)) throw strangerFailure(FOREIGN_ANSWER);
    throw new Error(`${filename}: unsupported upload method "${answer.upload_method}"`);
  }
  const facts = { fileId: file.fileIds[0], hash };
  const parts = readParts(answer.parts, file);
  ports.log.event('cloud.push.multipart-start', { ...facts, size, parts: parts.length });
  const tags: { PartNumber: number; ETag: string }[] = [];
  // Raised only once a part is through, so a part that is sent again counts from the same base as
  // its first attempt.
  let sentBefore = 0;
  for (const { number, url, start, end } of parts) {
    const ETag = await transfer('part', () =>
      ports.storage.putPart(url, path, start, end, (sent) => onBytes(sentBefore + sent)),
    );
    tags.push({ PartNumber: number, ETag });
    sentBefore += end - start + 1;
  }
  await confirm({ upload_id: answer.upload_id, parts: tags });
  ports.log.event('cloud.push.multipart-complete', { ...facts, parts: parts.length });
  return size;
}

async function requestUpload({ hash, filename, size, extension }: OwnFile, visit: AccountVisit): Promise<JsonRecord> {
  const mime_type = MIME_TYPES[extension?.toLowerCase() ?? ''] ?? 'application/octet-stream';
  const body = { hash, filename, size, mime_type };
  try {
    return recordOf(await visit.request('/files/upload-request', { method: 'POST', body }));
  } catch (failure) {
    const detail = problemDetailOf(failure);
    // What a new sign-in cures is known by its status.
    throw detail && !lacksPermission(failure) ? new Error(`${filename}: ${detail}`, { cause: failure }) : failure;
  }
}

interface UploadPart {
  readonly number: number;
  readonly url: string;
  /** Bytes, both included. */
  readonly start: number;
  readonly end: number;
}

/**
 * Works out the byte ranges here, since the answer is read only for numbers and addresses. Ten
 * bytes in three parts make 4 bytes a part: 0 to 3, 4 to 7 and 8 to 9. Part numbers count from 1,
 * so a missing number becomes 0, starts below zero and is refused. Five bytes in four parts are
 * refused too: part 4 would start at 6 and end at 4.
 */
function readParts(given: unknown, { filename, size }: OwnFile): UploadPart[] {
  const parts = Array.isArray(given) ? given.filter(isObject) : [];
  if (parts.length === 0) throw new Error(`${filename}: multipart upload returned no parts`);
  const partBytes = Math.ceil(size / parts.length);
  return parts.map(({ part_number, url }) => {
    const number = num(part_number) ?? 0;
    const start = (number - 1) * partBytes;
    const end = Math.min(start + partBytes, size) - 1;
    if (!nonEmptyString(url) || start < 0 || end < start) {
      throw new Error(`${filename}: multipart upload returned a part that has no bytes`);
    }
    return { number, url, start, end };
  });
}

/** What the service takes. */
const MIME_TYPES: Readonly<Record<string, string>> = {
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  wav: 'audio/wav',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
  gif: 'image/gif',
};
