import type { Result } from '../values/result';
import { invoke, type Namespaces, push, pushTable } from './define';

export interface CloudFailure {
  readonly success: false;
  readonly error: string;
  /** The sign-in lacks a permission, and the window offers to sign in again; or this computer has no room left. */
  readonly code?: 'insufficient_scope' | 'disk-full';
}

/** "new" links a new playlist to the account's, "replace" first deletes the one linked now, "duplicate" links none. */
export type CloudPullMode = 'new' | 'replace' | 'duplicate';

export interface CloudPull {
  readonly serverPlaylistId: string;
  readonly mode?: CloudPullMode;
  /** What a duplicate is called. */
  readonly title?: string | null;
  readonly description?: string | null;
}

export interface CloudPush {
  readonly playlistId: string;
  /** Also what another computer has saved since. */
  readonly replaces?: boolean;
}

export type CloudPushAnswer =
  | { readonly success: true; readonly serverId: string }
  /** Another computer has saved the playlist since; it stays as it is there. */
  | { readonly success: false; readonly changedElsewhere: true }
  | CloudFailure;

export type CloudPullAnswer =
  | (CloudPulledFiles & { readonly success: true; readonly playlistId: string })
  /** The playlist needs a newer version of the application, and wasn't applied. */
  | (CloudPulledFiles & {
      readonly success: true;
      readonly gated: true;
      readonly minAppVersion: string;
      readonly playlistId: null;
    })
  | CloudFailure;

export interface CloudPulledFiles {
  /** The operator's own files that the account no longer holds. */
  readonly expiredMedia: readonly unknown[];
  readonly storeFileRefs: readonly unknown[];
  readonly stockFileRefs: readonly unknown[];
  readonly resolvedStoreRefs: readonly unknown[];
  readonly queuedFileIds: readonly string[];
}

/** As the service lists it. */
export interface CloudPlaylistSummary {
  readonly id: string;
  readonly name: string;
  readonly updated_at: unknown;
  readonly [field: string]: unknown;
}

export type CloudListAnswer =
  | { readonly success: true; readonly playlists: readonly CloudPlaylistSummary[] }
  | (CloudFailure & { readonly playlists: readonly [] });

export type CloudDeleteAnswer = { readonly success: true } | CloudFailure;

/** The playlist of this computer that an account playlist is linked to. */
export interface CloudLocalPlaylist {
  readonly id: string;
  readonly title: string;
  readonly description: string | null;
  readonly serverId: string | null;
  /** It may have been changed since it was last saved or opened from there. */
  readonly changedHere: boolean;
}

/** An account playlist that only a newer version of the application can open. */
export interface PlaylistStub {
  readonly server_id: string;
  readonly title: string | null;
  readonly min_app_version: string;
  readonly cloud_updated_at: string | number | null;
  readonly stored_at: string | number;
}

export interface CloudProgress {
  readonly stage: 'downloading_playlist' | 'downloading_media' | 'uploading_media' | 'saving' | 'done';
  /** Files. */
  readonly current?: number;
  readonly total?: number;
  readonly filename?: string;
  readonly uploadedBytes?: number;
  readonly totalBytes?: number;
}

type AccountPlaylist = { readonly serverPlaylistId: string };

export const cloudSyncNamespaces = {
  cloudSync: {
    push: invoke<[playlist: CloudPush], CloudPushAnswer>()('cloud:push'),
    pull: invoke<[playlist: CloudPull], CloudPullAnswer>()('cloud:pull'),
    list: invoke<[], CloudListAnswer>()('cloud:list'),
    delete: invoke<[playlist: AccountPlaylist], CloudDeleteAnswer>()('cloud:delete'),
    findLocal: invoke<[playlist: AccountPlaylist], CloudLocalPlaylist | null>()('cloud:find-local'),
    listStubs: invoke<[], readonly PlaylistStub[]>()('cloud:list-stubs'),
    removeStub: invoke<[playlist: AccountPlaylist], Result & { reason?: 'local-copy-exists' | 'no-id' }>()(
      'cloud:remove-stub',
    ),
  },
} as const satisfies Namespaces;

export const cloudSyncPushes = pushTable({
  'cloud:push-progress': push<CloudProgress>()('cloud:push-progress', 'controller'),
  'cloud:pull-progress': push<CloudProgress>()('cloud:pull-progress', 'controller'),
});
