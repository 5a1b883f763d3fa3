import { createHash } from 'node:crypto';
import { canonicalJson, isObject, nonEmptyString, parseJson, textOrNull } from '../../../shared/values/json';
import type { SyncStateRepository } from '../../db/caches/sync-state-repository';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { PlaylistRow } from '../../db/schema';
import type { PlaylistPayload } from '../payload/write-playlist';
import { whatIsMade } from './what-is-made';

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
  /** For the copy that is there now; `here` is the playlist as this computer writes it. */
  note(playlistId: string, serverId: string, copy: AccountCopy, here: PlaylistPayload): void;
  /** Whether the playlist, as it is `here` now, may have been changed since. */
  isChangedHere(playlistId: string, here: PlaylistPayload): boolean;
}

export interface KnownCopyPorts {
  readonly playlists: Pick<PlaylistRepository, 'getAll' | 'getById'>;
  readonly syncState: Pick<SyncStateRepository, 'get' | 'getAll' | 'set'>;
}

interface Known {
  readonly serverId: string;
  readonly digests: readonly unknown[];
  /** Of what was made of the playlist here; null where an earlier version has noted the copy. */
  readonly made: string | null;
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
      const { digests = [], made = null } = knownOf(playlistId) ?? {};
      store(playlistId, { serverId, digests: [...new Set([...digests, digestOf(copy)])], made });
    },
    note: (playlistId, serverId, copy, here) =>
      store(playlistId, { serverId, digests: [digestOf(copy)], made: sha256(whatIsMade(here)) }),
    isChangedHere: (playlistId, here) => knownOf(playlistId)?.made !== sha256(whatIsMade(here)),
  };
}

function readKnown(stored: string | null): Known | null {
  const known = parseJson(stored ?? '');
  if (!isObject(known) || !nonEmptyString(known.serverId) || !Array.isArray(known.digests)) return null;
  return { serverId: known.serverId, digests: known.digests, made: textOrNull(known.made) };
}

/** The service may give a record's members in another order. */
export const digestOf = ({ name, data }: AccountCopy): string => sha256(canonicalJson({ name, data }));

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');
