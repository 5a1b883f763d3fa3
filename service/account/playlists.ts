/*
 * Keeps each account's playlists for its computers: lists them, gives one out, stores one and
 * removes one. Every route needs a signed-in account, and the records are filed under its
 * username, so an id is looked up only among that account's own playlists. What is stored comes
 * back untyped and is shaped again by readPlaylist, for the list as for a single playlist.
 */
import type { Accidents } from '../accidents';
import type { Account, Accounts } from '../accounts';
import { done, json, notFound, problem } from '../http/answer';
import { type Asked, membersOf, part, readMembers, textOf, textsOf } from '../http/asked';
import type { Routes } from '../http/routes';
import type { Records } from '../records';

export interface PlaylistPorts {
  readonly records: Records;
  readonly accounts: Accounts;
  readonly accidents: Accidents;
  nowMs(): number;
}

/** A playlist as a customer's computer has sent it; what it holds is their own business. */
export interface StoredPlaylist {
  readonly id: string;
  readonly name: string;
  readonly updatedAt: number;
  readonly data: Readonly<Record<string, unknown>>;
  /** The customer's own files that it needs, by their hashes. */
  readonly files: readonly string[];
}

const MOST_DATA_BYTES = 4 * 1024 * 1024;

export function playlistRoutes({ records, accounts, accidents, nowMs }: PlaylistPorts): Routes {
  return {
    'GET /v2/me/player/playlists': accounts.signedIn(async (_, account) => {
      const playlists = await playlistsOf(records, account);
      return json({ playlists: playlists.map(({ id, name, updatedAt }) => ({ id, name, updated_at: updatedAt })) });
    }),

    'GET /v2/me/player/playlists/:id': accounts.signedIn(async (asked, account) => {
      const playlist = await readPlaylist(records, account, idOf(asked));
      if (!playlist) return notFound('playlist');
      const { id, name, updatedAt, data } = playlist;
      // Spread last below, this replaces a minimum version that the data may carry, in the answer
      // only; the stored playlist stays as it was.
      const tooNew = accidents.happens('too-new', asked.path) ? { min_app_version: TOO_NEW } : {};
      return json({ playlist: { id, name, updated_at: updatedAt, data: { ...data, ...tooNew } } });
    }),

    'PUT /v2/me/player/playlists/:id': accounts.signedIn(async (asked, { username }) => {
      const id = idOf(asked);
      const { name, data, user_file_hashes } = await readMembers(asked);
      // Has to come before the size check: JSON.stringify gives undefined for missing data, which
      // has no length. An id with other signs than letters, digits, _ and -, or longer than 80,
      // arrives here as empty.
      if (id === '' || !Array.isArray(membersOf(data).slides)) {
        return problem(422, 'invalid', 'Not a playlist', 'A playlist needs an id and a list of slides.');
      }
      if (JSON.stringify(data).length > MOST_DATA_BYTES) {
        return problem(413, 'data_too_large', 'Too large', 'This playlist is too large to keep.');
      }
      // The time is the service's own, in whole seconds: 1,700,000,000,900 ms becomes
      // 1,700,000,000. Two saves within one second are therefore equally new to the list.
      const playlist: StoredPlaylist = {
        id,
        name: textOf(name),
        updatedAt: Math.floor(nowMs() / 1000),
        data: membersOf(data),
        files: textsOf(user_file_hashes),
      };
      await records.write(`accounts/${username}/playlists/${id}`, playlist);
      return json({ playlist: { id, name: playlist.name, updated_at: playlist.updatedAt } });
    }),

    'DELETE /v2/me/player/playlists/:id': accounts.signedIn(async (asked, { username }) => {
      await records.remove(`accounts/${username}/playlists/${idOf(asked)}`);
      return done();
    }),
  };
}

/**
 * What the too-new accident announces as the lowest version of the application for a playlist.
 */
export const TOO_NEW = { desktop: '99.0.0', ios: '99.0.0' };

/** It becomes a file's name; any other id names nothing. */
const idOf = (asked: Asked): string => /^[\w-]{1,80}$/.exec(part(asked, 'id'))?.[0] ?? '';

/**
 * Newest first. An id that was listed but has no record by the time it is read is left out.
 */
export async function playlistsOf(records: Records, account: Account): Promise<StoredPlaylist[]> {
  const ids = await records.list(`accounts/${account.username}/playlists`);
  const playlists = await Promise.all(ids.map((id) => readPlaylist(records, account, id)));
  return playlists.filter((playlist) => playlist !== null).sort((a, b) => b.updatedAt - a.updatedAt);
}

/**
 * Null means that there is no such record. The id is taken from the request or the list, not from
 * the stored content.
 */
async function readPlaylist(records: Records, { username }: Account, id: string): Promise<StoredPlaylist | null> {
  const stored = await records.read(`accounts/${username}/playlists/${id}`);
  if (stored === undefined) return null;
  const { name, updatedAt, data, files } = membersOf(stored);
  return { id, name: textOf(name), updatedAt: Number(updatedAt), data: membersOf(data), files: textsOf(files) };
}
