import { join } from 'node:path';
import { type MediaKind, mediaKindOf } from '../../../shared/files/media-kinds';
import { extensionOf } from '../../../shared/files/names/path-names';
import type { Log } from '../../../shared/log';
import { choiceOf } from '../../../shared/values/choice';
import { isObject, nonEmptyString, recordOf, textOrNull } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileRow } from '../../db/schema';
import { isFollowableMediaLink } from '../../utils/media-link';
import { holdingOf, type OwnMediaFolders } from '../../utils/own-media';
import { unfinishedPath } from '../../utils/unfinished-file';
import type { AccountVisit } from '../account/account-term';
import { describeError } from '../account/describe-failure';
import type { OwnFileReference } from '../references/own-file-references';
import { cloudUserMediaFilename } from './landing-name';

export interface FetchPorts {
  readonly files: Pick<FileRepository, 'update' | 'isPathHeld'>;
  readonly userMedia: Pick<
    UserMediaRepository,
    'add' | 'getItem' | 'findByContentHash' | 'findByLocalPath' | 'keepCopy' | 'moveCopy'
  >;
  readonly storage: { downloadToFile(url: string, path: string): Promise<void> };
  readonly disk: {
    /** Null for a file that can't be reached. */
    sizeOf(path: string): Promise<number | null>;
    /** SHA-256, in lower-case hexadecimal. */
    hash(path: string): Promise<string>;
    rename(from: string, to: string): void;
    /** Whether or not it is there. */
    removeFile(path: string): void;
  };
  readonly folders: OwnMediaFolders;
  readonly log: Log;
}

/** What is here now of the files that were asked for. */
export interface FetchedFiles {
  /** By hash. */
  readonly items: ReadonlyMap<string, FileRow>;
  /** The hashes that the account holds no longer. */
  readonly expired: ReadonlySet<string>;
  /** The files that a link of the brand's named: the operator's account has never held them. */
  readonly linked: ReadonlySet<string>;
}

/**
 * Brings files of the operator's own to this computer, by what they hold: one that is here under any name isn't fetched.
 * Rejects when the account can't be asked; a file that can't be fetched alone keeps none from the others.
 */
export async function fetchFiles(
  wanted: ReadonlyMap<string, OwnFileReference>,
  ports: FetchPorts,
  visit: AccountVisit,
): Promise<FetchedFiles> {
  const { userMedia, disk, log } = ports;
  const items = new Map<string, FileRow>();
  const linked = new Set<string>();
  const toAsk: string[] = [];

  async function fetch(ref: OwnFileReference, file: Omit<Landing, 'ref'>): Promise<void> {
    visit.assertCurrent();
    const { hash } = ref;
    try {
      items.set(hash, await land({ ...file, ref }, ports, visit));
    } catch (failure) {
      log.warn('cloud.pull.user-media-download-failed', { hash, error: describeError(failure) });
    }
  }

  for (const [hash, ref] of wanted) {
    const held = userMedia.findByContentHash(hash);
    const { url } = ref;
    if (isFollowableMediaLink(url)) linked.add(hash);
    if (held?.localPath && (await disk.sizeOf(held.localPath)) !== null) items.set(hash, held);
    else if (isFollowableMediaLink(url)) await fetch(ref, { url, filename: null, isServed: false });
    else toAsk.push(hash);
  }
  if (toAsk.length === 0) return { items, linked, expired: new Set() };

  const { served, expired } = await askForAddresses(toAsk, visit);
  const unanswered = toAsk.filter((hash) => !served.has(hash) && !expired.has(hash)).length;
  if (expired.size > 0) log.warn('cloud.pull.user-media-expired', { count: expired.size });
  if (unanswered > 0) log.warn('cloud.pull.user-media-unanswered', { count: unanswered });
  for (const [hash, { url, filename }] of served) {
    const ref = wanted.get(hash);
    if (ref) await fetch(ref, { url: textOrNull(url) ?? '', filename: textOrNull(filename), isServed: true });
  }
  visit.assertCurrent();
  return { items, linked, expired };
}

async function askForAddresses(hashes: readonly string[], visit: AccountVisit) {
  const answer = await visit.request('/files/download-urls', { method: 'POST', body: { hashes } });
  if (!isObject(answer)) throw new Error('The answer carried no files');
  const files = Array.isArray(answer.files) ? answer.files.map(recordOf) : [];
  const asked = (hash: unknown): hash is string => nonEmptyString(hash) && hashes.includes(hash);
  return {
    served: new Map(files.flatMap((file) => (asked(file.hash) ? [[file.hash, file] as const] : []))),
    expired: new Set(Array.isArray(answer.expired) ? answer.expired.filter(asked) : []),
  };
}

interface Landing {
  readonly ref: OwnFileReference;
  readonly url: string;
  /** As the account names it. */
  readonly filename: string | null;
  /** By the account, and not by a link. */
  readonly isServed: boolean;
}

async function land(
  { ref, url, filename, isServed }: Landing,
  ports: FetchPorts,
  visit: AccountVisit,
): Promise<FileRow> {
  const { files, userMedia, disk, folders } = ports;
  const { hash } = ref;
  const name = filename ?? textOrNull(ref.filename) ?? `${hash}.bin`;
  const pathFor = (leaf: string) => join(folders.pulled, cloudUserMediaFilename(leaf, name));
  const isEdited = (userMedia.findByLocalPath(pathFor(hash))?.contentHash ?? hash) !== hash;
  const path = pathFor(isEdited ? `${hash}-unedited` : hash);
  await bring(url, path, hash, ports);
  try {
    const fileSize = await disk.sizeOf(path);
    visit.assertCurrent();
    const { fileId } = itemAt(path, hash, ports) ?? addItem({ ref, name, path, fileSize }, userMedia);
    if (isServed) files.update(fileId, { r2Key: hash });
    const item = userMedia.getItem(fileId);
    if (!item) throw new Error('The file was removed meanwhile');
    return item;
  } catch (failure) {
    if (!files.isPathHeld(path)) disk.removeFile(path);
    throw failure;
  }
}

/** Only the file itself takes its place: a link may lead elsewhere by now, and a web filter answers with a page of its own. */
async function bring(url: string, path: string, hash: string, { storage, disk }: FetchPorts): Promise<void> {
  const arrived = unfinishedPath(path);
  await storage.downloadToFile(url, arrived);
  try {
    if ((await disk.hash(arrived)) !== hash) throw new Error('What came is not the file that was asked for');
    disk.rename(arrived, path);
  } finally {
    disk.removeFile(arrived);
  }
}

/** An original that can't be reached now is remembered, as that of any copy is. */
export function playFrom(path: string, item: FileRow, { userMedia, folders }: FetchPorts): void {
  if (holdingOf(item, folders) === 'original') userMedia.keepCopy(item.fileId, path);
  else userMedia.moveCopy(item.fileId, path);
}

/**
 * The item that lost these bytes has them again, wherever slides name it. A second one for them would have each deleted
 * with the other.
 */
function itemAt(path: string, hash: string, ports: FetchPorts): FileRow | null {
  const { userMedia } = ports;
  const item = userMedia.findByLocalPath(path) ?? userMedia.findByContentHash(hash);
  if (item && item.localPath !== path) playFrom(path, item, ports);
  return item;
}

function addItem(
  {
    ref,
    name,
    path,
    fileSize,
  }: { readonly ref: OwnFileReference; readonly name: string; readonly path: string; readonly fileSize: number | null },
  userMedia: FetchPorts['userMedia'],
): FileRow {
  const extension = extensionOf(name);
  const mediaType: MediaKind = mediaKindOf(extension) ?? mediaTypeIn(ref.media_type);
  return userMedia.add({ filename: name, extension, mediaType, fileSize, localPath: path, contentHash: ref.hash });
}

const mediaTypeIn = choiceOf(['audio', 'image', 'video'], 'video');
