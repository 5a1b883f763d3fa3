/*
 * Keeps customers' files on disk under their SHA-256, with a record beside each that tells its
 * name, its size and when it was last asked after. An upload takes three calls in order: the
 * request hands out addresses, a PUT to each address stores bytes beside the final place, and the
 * confirm joins the parts, checks the hash and only then moves the file into place. Ticketed
 * addresses carry the owner and the file name, so the PUT and GET routes work without a sign-in.
 * Old files are cleared away during lookups.
 */
import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, rename, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { Account, Accounts } from '../accounts';
import { done, json, notFound, problem } from '../http/answer';
import { type Asked, membersOf, part, readMembers, textOf, textsOf } from '../http/asked';
import type { Routes } from '../http/routes';
import { orNothing, type Records } from '../records';
import type { Tickets } from '../tickets';
import { playlistsOf } from './playlists';

export interface UserFilePorts {
  readonly folder: string;
  readonly records: Records;
  readonly accounts: Accounts;
  readonly tickets: Tickets;
  origin(): string;
  nowMs(): number;
}

/** A customer's own file, known by the SHA-256 of its bytes. */
interface UserFile {
  readonly hash: string;
  readonly filename: string;
  readonly size: number;
  readonly checkedMs: number;
}

/**
 * The ticketed routes know only a username, so the path helpers ask for no more of an account than
 * that.
 */
type Owner = Pick<Account, 'username'>;

/** A file that no playlist needs is forgotten after these hours, unless its owner asks after it. */
const KEPT_MS = 48 * 3600 * 1000;
/**
 * The announced size divided by this, rounded up, gives the number of upload addresses: 25,000,000
 * bytes need three, exactly 10,000,000 need one.
 */
const PART_BYTES = 10 * 1000 * 1000;
const ADDRESS_LIFE_SEC = 3600;

/** Customers keep their own media here, once for each content, to have it on their other computers. */
export function userFileRoutes({ folder, records, accounts, tickets, origin, nowMs }: UserFilePorts): Routes {
  // The username is part of the key and of the path below, so two customers with the same content
  // hold separate copies, and forgetting one leaves the other.
  const recordOf = ({ username }: Owner, hash: string) => `accounts/${username}/files/${hash}`;
  const placeOf = ({ username }: Owner, hash: string) => join(folder, 'accounts', username, 'files', hash);

  /** The file when it has arrived, and isn't forgotten. */
  async function find(account: Account, hash: string): Promise<UserFile | null> {
    // The hash becomes part of a record key and of a path, so its form is checked before either is
    // built.
    if (!isHash(hash)) return null;
    const stored = await records.read(recordOf(account, hash));
    if (stored === undefined) return null;
    const { filename, size, checkedMs } = membersOf(stored);
    const file = { hash, filename: textOf(filename), size: Number(size), checkedMs: Number(checkedMs) };
    // Within 48 hours of the last check the playlists needn't be read. After that a file stays
    // only while one of the owner's playlists lists its hash, and this lookup doesn't renew its
    // time.
    if (nowMs() - file.checkedMs < KEPT_MS) return file;
    const isNeeded = (await playlistsOf(records, account)).some(({ files }) => files.includes(hash));
    if (isNeeded) return file;
    await records.remove(recordOf(account, hash));
    // With force, a file that is already gone from the disk is no error.
    await rm(placeOf(account, hash), { force: true });
    return null;
  }

  async function findAll(asked: Asked, account: Account) {
    const hashes = textsOf((await readMembers(asked)).hashes);
    const files = await Promise.all(hashes.map((hash) => find(account, hash)));
    // Keeps the asked hashes beside the files found, so that a caller can tell which ones are
    // missing.
    return { hashes, files: files.filter((file) => file !== null) };
  }

  /** An address that takes one upload: the whole file, or a part of it by its number. */
  function uploadAddress({ username }: Account, hash: string, name: string): string {
    // The name becomes the file's suffix on disk: "whole" lands where the confirm looks for the
    // finished file, "1" or "2" where the parts are collected.
    return `${origin()}/uploads/${tickets.issue('upload', `${username}/${hash}.${name}`, ADDRESS_LIFE_SEC)}`;
  }

  async function putTogether(account: Account, hash: string, parts: readonly string[]): Promise<void> {
    const whole = createWriteStream(`${placeOf(account, hash)}.whole`);
    // One part after another, in the order given, because they all go into the same stream.
    // Without end: false the first part would close it.
    for (const name of parts)
      await pipeline(createReadStream(`${placeOf(account, hash)}.${name}`), whole, { end: false });
    // Waits until the last bytes are written, since the caller measures and hashes the file next.
    // The parts are deleted only after that.
    await new Promise<void>((resolve, reject) => whole.on('error', reject).end(resolve));
    await Promise.all(parts.map((name) => rm(`${placeOf(account, hash)}.${name}`)));
  }

  return {
    'POST /v2/me/player/files/check': accounts.signedIn(async (asked, account) => {
      const { files } = await findAll(asked, account);
      // Asking after a file starts its 48 hours anew.
      await Promise.all(
        files.map((file) => records.write(recordOf(account, file.hash), { ...file, checkedMs: nowMs() })),
      );
      return json({ existing: files.map(({ hash }) => ({ hash })) });
    }),

    'POST /v2/me/player/files/upload-request': accounts.signedIn(async (asked, account) => {
      const { hash: given, filename, size } = await readMembers(asked);
      const hash = textOf(given);
      if (!isHash(hash) || typeof size !== 'number' || size <= 0) {
        return problem(422, 'invalid', 'Not a file', 'A file needs its SHA-256 and its size.');
      }
      if (await find(account, hash)) return json({ exists: true });
      // Remembers the filename until the confirm, which is sent only the hash and the parts. The
      // size counted there is measured on disk, not taken from here.
      await records.write(`accounts/${account.username}/expected/${hash}`, { filename, size });
      const count = Math.ceil(size / PART_BYTES);
      if (count === 1) return json({ upload_method: 'put', upload_url: uploadAddress(account, hash, 'whole') });
      // Part numbers begin at 1 and serve as suffixes too, so 25,000,000 bytes give the files .1,
      // .2 and .3.
      const parts = Array.from({ length: count }, (_, at) => ({
        part_number: at + 1,
        url: uploadAddress(account, hash, `${at + 1}`),
      }));
      return json({ upload_method: 'multipart', upload_id: `upload_${hash.slice(0, 16)}`, parts });
    }),

    async 'PUT /uploads/:ticket'(asked) {
      // A ticket that can't be read leaves both names empty, and the request ends with 403 before
      // anything is written.
      const [username = '', name = ''] = tickets.read('upload', part(asked, 'ticket'))?.split('/') ?? [];
      if (name === '') return problem(403, 'expired', 'No longer valid', 'This address has run out.');
      const path = placeOf({ username }, name);
      await mkdir(join(path, '..'), { recursive: true });
      const digest = createHash('md5');
      // The digest is fed while the chunks pass through to the disk, so the body is never held in
      // memory as a whole. It is complete only once the pipeline has ended.
      await pipeline(
        asked.body,
        async function* (chunks) {
          for await (const chunk of chunks) {
            digest.update(chunk);
            yield chunk;
          }
        },
        createWriteStream(path),
      );
      return { ...done({ etag: `"${digest.digest('hex')}"` }), status: 200 };
    },

    'POST /v2/me/player/files/upload-confirm': accounts.signedIn(async (asked, account) => {
      const { hash: given, parts } = await readMembers(asked);
      const hash = textOf(given);
      if (!isHash(hash)) return notFound('upload');
      const expected = membersOf(await records.read(`accounts/${account.username}/expected/${hash}`));
      // Turning each PartNumber into a number and back lets only a number's text into the path.
      // Without parts the list is empty, and the single upload is expected at .whole already.
      const numbers = Array.isArray(parts) ? parts.map((one) => `${Number(membersOf(one).PartNumber)}`) : [];
      if (numbers.length > 0) await putTogether(account, hash, numbers);
      const whole = `${placeOf(account, hash)}.whole`;
      const size = (await orNothing(stat(whole)))?.size;
      if (size === undefined) return notFound('upload');
      // Hashing what arrived also catches parts that were joined in the wrong order. The bytes are
      // dropped, so another try has to upload them again.
      if ((await hashOf(whole)) !== hash) {
        await rm(whole);
        return problem(422, 'hash-mismatch', 'Not the same file', 'What arrived is not the file that was announced.');
      }
      // The name without a suffix is given only to bytes that match their hash. The record follows
      // the move, so that lookups don't find the file before it is in place.
      await rename(whole, placeOf(account, hash));
      await records.write(recordOf(account, hash), { filename: expected.filename, size, checkedMs: nowMs() });
      await records.remove(`accounts/${account.username}/expected/${hash}`);
      return json({ hash, size });
    }),

    'POST /v2/me/player/files/download-urls': accounts.signedIn(async (asked, account) => {
      const { hashes, files } = await findAll(asked, account);
      const found = files.map(({ hash, filename, size }) => {
        const ticket = tickets.issue('own-file', `${account.username}/${hash}`, ADDRESS_LIFE_SEC);
        return { hash, url: `${origin()}/own-files/${ticket}`, filename, size };
      });
      // Expired covers every asked hash without a file: forgotten, never uploaded or malformed.
      return json({ files: found, expired: hashes.filter((hash) => !files.some((file) => file.hash === hash)) });
    }),

    async 'GET /own-files/:ticket'(asked) {
      const [username = '', hash = ''] = tickets.read('own-file', part(asked, 'ticket'))?.split('/') ?? [];
      if (hash === '') return problem(403, 'expired', 'No longer valid', 'This address has run out.');
      // On disk the file is named by its hash, so the name the customer gave it has to come from
      // the record.
      const { filename } = membersOf(await records.read(recordOf({ username }, hash)));
      return { path: placeOf({ username }, hash), filename: textOf(filename) };
    },
  };
}

/**
 * Exactly 64 lowercase hex digits, as digest('hex') writes them; the same hash in capitals is
 * refused.
 */
const isHash = (text: string): boolean => /^[0-9a-f]{64}$/.test(text);

async function hashOf(path: string): Promise<string> {
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash);
  return hash.digest('hex');
}
