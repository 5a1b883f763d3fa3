import type { RepositoryPorts } from '../repository-ports';
import { type CloudPlaylistStubRow, cloudPlaylistStubs } from '../schema';
import { insertInto, rowColumns } from '../table';

/** The playlists of the account that this version is too old to open, as the list shows them. */
export interface StubPart {
  /** Answers the stub as it is stored then, which is now. */
  upsertStub(stub: {
    readonly serverId: string;
    readonly title?: string | null;
    readonly minAppVersion: string;
    /** Left out, null or 0 where the account gives none. */
    readonly cloudUpdatedAt?: number | null;
  }): CloudPlaylistStubRow;
  getStub(serverId: string): CloudPlaylistStubRow | null;
  /** The one changed last comes first. */
  getAllStubs(): CloudPlaylistStubRow[];
  removeStub(serverId: string): void;
}

export function createStubPart({ db, clock }: RepositoryPorts): StubPart {
  const select = `SELECT ${rowColumns(cloudPlaylistStubs)} FROM cloud_playlist_stubs`;

  return {
    upsertStub({ serverId, title, minAppVersion, cloudUpdatedAt }) {
      const row: CloudPlaylistStubRow = {
        serverId,
        title: title || null,
        minAppVersion,
        cloudUpdatedAt: cloudUpdatedAt || null,
        storedAt: clock(),
      };
      db.statement<[CloudPlaylistStubRow]>(
        `${insertInto(cloudPlaylistStubs, row)} ON CONFLICT (server_id) DO UPDATE SET title = excluded.title,
          min_app_version = excluded.min_app_version, cloud_updated_at = excluded.cloud_updated_at,
          stored_at = excluded.stored_at`,
      ).run(row);
      return row;
    },
    getStub: (serverId) => db.statement<[string], CloudPlaylistStubRow>(`${select} WHERE server_id = ?`).get(serverId),
    getAllStubs: () =>
      db.statement<[], CloudPlaylistStubRow>(`${select} ORDER BY ifnull(cloud_updated_at, stored_at) DESC`).all(),
    removeStub: (serverId) =>
      void db.statement<[string]>('DELETE FROM cloud_playlist_stubs WHERE server_id = ?').run(serverId),
  };
}
