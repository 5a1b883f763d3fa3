import type { Log } from '../../../shared/log';
import { wireText } from '../../../shared/playlists/wire-text';
import { isObject, type JsonRecord, numberOrNull, textOrNull } from '../../../shared/values/json';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import { gatePayload } from '../payload/version-gate';
import type { AccountVisit } from './account-term';

/** A playlist of the account, or one that the brand includes, which has no id. */
export interface CloudPlaylist {
  readonly id?: string;
  readonly name?: unknown;
  readonly data: Readonly<JsonRecord>;
  readonly updated_at?: unknown;
}

export interface JudgedPlaylist {
  readonly playlist: CloudPlaylist;
  /** The version of this application that it asks for, when this one is older; null when this one can open it. */
  readonly needs: string | null;
}

/** Reads a playlist of the account. The list shows one that this version can't open by the stub that is kept of it. */
export type ReadPlaylist = (serverId: string, visit: AccountVisit) => Promise<JudgedPlaylist>;

export interface ReadPlaylistPorts {
  readonly playlists: Pick<PlaylistRepository, 'upsertStub'>;
  appVersion(): string;
  readonly log: Log;
}

export function createPlaylistReading({ playlists, appVersion, log }: ReadPlaylistPorts): ReadPlaylist {
  return async (serverId, visit) => {
    const playlist = await fetchPlaylist(serverId, visit);
    const { name, data, updated_at } = playlist;
    const { supported, requirement } = gatePayload(data.min_app_version, appVersion(), log);
    if (supported) return { playlist, needs: null };
    const needs = requirement ?? '';
    const title = wireText(name) || 'Untitled';
    playlists.upsertStub({ serverId, title, minAppVersion: needs, cloudUpdatedAt: numberOrNull(updated_at) });
    return { playlist, needs };
  };
}

export async function fetchPlaylist(serverId: string, visit: AccountVisit): Promise<CloudPlaylist> {
  return cloudPlaylistFromAnswer(await visit.request(`/playlists/${encodeURIComponent(serverId)}`), serverId);
}

/**
 * The playlist in the service's answer. An answer without one fails: taken for an empty playlist, it would empty the copy
 * on this computer.
 */
export function cloudPlaylistFromAnswer(answer: unknown, askedId: string): CloudPlaylist & { readonly id: string } {
  if (!isObject(answer) || !isObject(answer.playlist)) throw new Error('The answer carried no playlist');
  const { playlist } = answer;
  if (!isObject(playlist.data)) throw new Error('The cloud playlist answer carried no playlist data');
  return { ...playlist, data: playlist.data, id: textOrNull(playlist.id) ?? askedId };
}
