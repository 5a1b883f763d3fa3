import { canBeDownloaded } from '../../../../../shared/files/file-sources';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { playlistFileIds } from '../../../../../shared/playlists/editor/slide-files';
import { readThenFollow } from '../../../window/tools/read-then-follow';
import type { CloudPlaylists } from './cloud/cloud-playlists';
import type { StoreContext } from './context';
import type { Downloads } from './downloads/download-batch';
import type { LiveEdits } from './live/live-edits';
import type { createLiveLevels } from './live/live-levels';
import type { createOnAir } from './live/on-air';
import type { PlaylistsActions, PlaylistsState } from './state';

export interface FollowParts extends Pick<PlaylistsActions, 'load' | 'refreshEditor' | 'retryRefusedKeyLookups'> {
  readonly onAir: ReturnType<typeof createOnAir>;
  readonly followLevels: ReturnType<typeof createLiveLevels>;
  readonly live: LiveEdits;
  readonly downloads: Downloads;
  readonly cloud: CloudPlaylists;
  readonly sweep: () => void;
  readonly recomputeLiveDiff: () => void;
}

/** A connection that comes and goes asks no oftener, whatever screen is opened meanwhile. */
const ASK_AGAIN_MS = 5000;
let askedAgainAtMs = 0;

/** The open playlist lacks what a download brings: that may have just joined the queue. */
const canBeMended = ({ issues, backgroundIssues, transitionIssueIds }: PlaylistsState): boolean =>
  issues.some(canBeDownloaded) || backgroundIssues?.canDownload === true || transitionIssueIds.length > 0;

/** What the main process tells meanwhile: the service, downloads, and included playlists whose details arrive. */
export function follow(
  { api, data: { getState }, rows }: StoreContext,
  { onAir, live, downloads, cloud, ...does }: FollowParts,
): Unsubscribe {
  /** A reading under way is made again; else one begins when it concerns the open playlist. */
  function detailsLanded(playlistId: string | null): void {
    rows.touch();
    void does.load();
    if (playlistId === null || playlistId === getState().playlist?.id) void does.refreshEditor();
  }
  const anyLanded = () => detailsLanded(null);
  const online = () => {
    if (Date.now() - askedAgainAtMs < ASK_AGAIN_MS) return;
    askedAgainAtMs = Date.now();
    does.retryRefusedKeyLookups();
  };
  const leave = new AbortController();
  globalThis.addEventListener?.('qx:defaults-installed', anyLanded, leave);
  globalThis.addEventListener?.('online', online, leave);

  /** The open playlist shows files by where they are, and how they look. */
  function filesChanged(fileIds: readonly string[]): void {
    const placed = playlistFileIds(getState().slides);
    if (fileIds.some((fileId) => placed.has(fileId))) void does.refreshEditor();
    does.sweep();
  }

  const stops = [
    readThenFollow<Parameters<typeof onAir.take>[0]>({
      read: async () => ({ session: await api.playback.getSession() }),
      follow: (listener) => api.on('playback:state-update', (state) => listener({ state })),
      take: onAir.take,
    }),
    api.on('playback:state-update', does.followLevels),
    api.on('playback:playlist-info', () => {
      live.applyEnded();
      does.recomputeLiveDiff();
    }),
    api.on('playback:transition-cancel', live.applyEnded),
    api.on('cloud:push-progress', cloud.takeProgress),
    api.on('defaults:details-landed', ({ playlistId }) => detailsLanded(playlistId)),
    api.on('download-manager:progress', ({ fileId, percent = 0 }) => downloads.fileProgress(fileId, percent)),
    api.on('download-manager:queue-updated', () => {
      if (canBeMended(getState())) void does.refreshEditor();
    }),
    api.on('download-manager:download-complete', ({ fileId }) => {
      downloads.fileCompleted(fileId);
      filesChanged([fileId]);
    }),
    api.on('download-manager:download-failed', ({ fileId, willRetry, contentRemoved }) => {
      if (willRetry) return;
      downloads.fileFailed(fileId, contentRemoved);
      filesChanged([fileId]);
    }),
    api.on('download-manager:download-cancelled', ({ fileId }) => {
      downloads.fileCancelled(fileId);
      filesChanged([fileId]);
    }),
    api.on('download-manager:processing-complete', () => void downloads.queueEmptied()),
    // Slides that played a song's video may play the song now, or the video again.
    api.on('song-upgrades:changed', () => void does.refreshEditor()),
    api.on('download-manager:preview-assets-cached', ({ fileIds }) => filesChanged(fileIds)),
    () => leave.abort(),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
