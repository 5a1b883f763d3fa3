import { createHash } from 'node:crypto';
import { canonicalJson, isObject, nonEmptyString, parseJson } from '../../../shared/values/json';
import type { SyncStateRepository } from '../../db/caches/sync-state-repository';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { PlaylistRow } from '../../db/schema';

/** How a playlist stands in the account. */
export interface AccountCopy {
  readonly name?: unknown;
  readonly data: unknown;
}

/**
 * The account's copies of this computer's playlists, as it last sent or read them: any other was saved elsewhere. A save
 * whose answer never came may have arrived, so its playlist keeps the id.
 */
export interface KnownCopies {
  idOf(playlist: PlaylistRow): string | null;
  playlistAt(serverId: string): PlaylistRow | null;
  /** Also for a playlist that an earlier version has saved, of which nothing is known. */
  isKnown(playlistId: string, copy: AccountCopy): boolean;
  /** Until it is known to have arrived, the one before may still be there. */
  noteSending(playlistId: string, serverId: string, copy: AccountCopy): void;
  /** For the copy that is there now. */
  note(playlistId: string, serverId: string, copy: AccountCopy): void;
}

export interface KnownCopyPorts {
  readonly playlists: Pick<PlaylistRepository, 'getAll' | 'getById'>;
  readonly syncState: Pick<SyncStateRepository, 'get' | 'getAll' | 'set'>;
}

interface Known {
  readonly serverId: string;
  readonly digests: readonly unknown[];
}

const KEY = 'account-copy:';

export function createKnownCopies({ playlists, syncState }: KnownCopyPorts): KnownCopies {
  const knownOf = (playlistId: string) => readKnown(syncState.get(KEY + playlistId));
  const store = (playlistId: string, known: Known) => syncState.set(KEY + playlistId, JSON.stringify(known));

  function sentAs(serverId: string): PlaylistRow | null {
    const entry = [...syncState.getAll()].find(
      ([key, value]) => key.startsWith(KEY) && readKnown(value)?.serverId === serverId,
    );
    return entry ? playlists.getById(entry[0].slice(KEY.length)) : null;
  }

  return {
    idOf: ({ id, serverId }) => serverId || (knownOf(id)?.serverId ?? null),
    playlistAt: (serverId) => playlists.getAll().find((one) => one.serverId === serverId) ?? sentAs(serverId),
    isKnown: (playlistId, copy) => knownOf(playlistId)?.digests.includes(digestOf(copy)) ?? true,
    noteSending(playlistId, serverId, copy) {
      const before = knownOf(playlistId)?.digests ?? [];
      store(playlistId, { serverId, digests: [...new Set([...before, digestOf(copy)])] });
    },
    note: (playlistId, serverId, copy) => store(playlistId, { serverId, digests: [digestOf(copy)] }),
  };
}

function readKnown(stored: string | null): Known | null {
  const known = parseJson(stored ?? '');
  if (!isObject(known) || !nonEmptyString(known.serverId) || !Array.isArray(known.digests)) return null;
  return { serverId: known.serverId, digests: known.digests };
}

/** The service may give a record's members in another order. */
const digestOf = ({ name, data }: AccountCopy): string =>
  createHash('sha256').update(canonicalJson({ name, data })).digest('hex');
