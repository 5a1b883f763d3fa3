import type { CloudLocalPlaylist, CloudPlaylistSummary, PlaylistStub } from '../../shared/ipc/cloud-sync';
import type { Log } from '../../shared/log';
import { FOREIGN_ANSWER, strangerFailure } from '../../shared/network/failure-codes';
import { wireText } from '../../shared/playlists/wire-text';
import { isObject, nonEmptyString, recordOf } from '../../shared/values/json';
import type { PlaylistRepository } from '../db/playlists/playlist-repository';
import type { AccountTerm } from './account/account-term';
import { describeError } from './account/describe-failure';
import { createInFlight } from './account/in-flight';
import type { KnownCopies } from './account/known-copies';
import { isVersionSupported } from './payload/version-gate';
import type { PlaylistPayload } from './payload/write-playlist';
import type { PullPlaylist } from './pull/pull-playlist';
import type { PushPlaylist } from './push/push-playlist';

/**
 * The playlists of the customer's account, as the windows ask for them. What fails rejects with words or with a code, of which
 * the channels make a sentence.
 */
export interface CloudSync {
  readonly push: PushPlaylist;
  readonly pull: PullPlaylist;
  list(): Promise<readonly CloudPlaylistSummary[]>;
  /** Playlists of this computer stay as they are. */
  remove(serverId: string): Promise<void>;
  findLocal(serverId: string): CloudLocalPlaylist | null;
  /** The playlists that only a newer version can open. */
  listStubs(): readonly PlaylistStub[];
  /** Takes one off this computer's list; answers why it can't. */
  removeStub(serverId: string): 'no-id' | 'local-copy-exists' | null;
}

export interface CloudSyncPorts {
  readonly push: PushPlaylist;
  readonly pull: PullPlaylist;
  readonly playlists: Pick<PlaylistRepository, 'getAllStubs' | 'removeStub'>;
  readonly copies: Pick<KnownCopies, 'playlistAt' | 'isChangedHere'>;
  /** A playlist of this computer as a save would send it. */
  write(playlistId: string): PlaylistPayload;
  readonly term: Pick<AccountTerm, 'visit'>;
  appVersion(): string;
  readonly log: Log;
}

export function createCloudSync({
  push,
  pull,
  playlists,
  copies,
  write,
  term,
  appVersion,
  log,
}: CloudSyncPorts): CloudSync {
  const pushes = createInFlight();

  return {
    pull,
    /** One after the other: two first saves at once would make two playlists in the account. */
    push: (playlistId, tell, replaces) =>
      pushes.track(
        playlistId,
        pushes.settled(playlistId).then(() => push(playlistId, tell, replaces)),
      ),
    async list() {
      log.event('cloud.list.requested', {});
      try {
        const { playlists: listed } = recordOf(await term.visit().request('/playlists'));
        // Taken for an empty list, it would say that the account has lost them all.
        if (!Array.isArray(listed)) throw strangerFailure(FOREIGN_ANSWER);
        const summaries = listed.flatMap(readSummary);
        log.event('cloud.list.ok', { count: summaries.length });
        return summaries;
      } catch (failure) {
        log.error('cloud.list.failed', { error: describeError(failure) });
        throw failure;
      }
    },
    async remove(serverId) {
      try {
        await term.visit().request(`/playlists/${encodeURIComponent(serverId)}`, { method: 'DELETE' });
      } catch (failure) {
        log.error('cloud.delete.failed', { serverId, error: describeError(failure) });
        throw failure;
      }
      playlists.removeStub(serverId);
      log.event('cloud.delete.ok', { serverId });
    },
    findLocal(serverId) {
      const found = copies.playlistAt(serverId);
      if (!found) return null;
      const { id, title, description } = found;
      return { id, title, description, serverId, changedHere: copies.isChangedHere(id, write(id)) };
    },
    listStubs: () =>
      playlists.getAllStubs().flatMap(({ serverId, title, minAppVersion, cloudUpdatedAt, storedAt }) => {
        if (serverId === null) return [];
        const version = appVersion();
        if (isVersionSupported(minAppVersion, version, log)) {
          playlists.removeStub(serverId);
          log.event('cloud.stubs.pruned', { serverId, satisfies: minAppVersion, appVersion: version });
          return [];
        }
        const times = { cloud_updated_at: cloudUpdatedAt, stored_at: storedAt };
        return [{ server_id: serverId, title, min_app_version: minAppVersion, ...times }];
      }),
    removeStub(serverId) {
      if (serverId === '') return 'no-id';
      // It keeps this older copy from being saved over the newer one.
      if (copies.playlistAt(serverId)) {
        log.warn('cloud.stubs.remove-refused', { serverId, reason: 'local-copy-exists' });
        return 'local-copy-exists';
      }
      playlists.removeStub(serverId);
      log.event('cloud.stubs.removed-locally', { serverId });
      return null;
    },
  };
}

/** One without an id can't be asked for. */
function readSummary(given: unknown): CloudPlaylistSummary[] {
  if (!isObject(given) || !nonEmptyString(given.id)) return [];
  return [{ ...given, id: given.id, name: wireText(given.name) ?? '', updated_at: given.updated_at }];
}
