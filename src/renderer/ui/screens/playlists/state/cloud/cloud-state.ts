import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CloudLocalPlaylist, CloudPlaylistSummary } from '../../../../../../shared/ipc/cloud-sync';
import type { CloudProgressView } from '../../facts/cloud-progress';

/** What is known of the playlists in the operator's account, and what goes on with them. */
export interface CloudState {
  /** As its dialog shows it; null while that is closed. */
  readonly list: CloudList | null;
  /** The one that is being downloaded. */
  readonly downloading: { readonly serverId: string; readonly title: string } | null;
  /** The playlist of this computer that stands where the downloaded one would go: the operator says what becomes of it. */
  readonly choice: { readonly serverId: string; readonly local: CloudLocalPlaylist } | null;
  /** How far the open playlist's way into the account is. */
  readonly saving: CloudProgressView | null;
  /** Why it hasn't got there. */
  readonly saveFailure: string | null;
}

export type CloudList =
  | { readonly is: 'loading' }
  | { readonly is: 'failed'; readonly failure: string }
  | { readonly is: 'read'; readonly playlists: readonly CloudPlaylistSummary[] };

export type CloudData = StoreApi<CloudState>;

export const createCloudState = (): CloudData =>
  createStore(() => ({ list: null, downloading: null, choice: null, saving: null, saveFailure: null }));
