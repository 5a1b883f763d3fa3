import { isUserMedia } from '../../../shared/files/access-type';
import type { contract } from '../../../shared/ipc';
import type { ResultOf } from '../../../shared/ipc/define';
import { type FieldEventName, reasonOf } from '../../../shared/log';
import { padBackdropFileId } from '../../../shared/playlists/pad-backdrop';
import { fileRefs } from '../../../shared/slides/file-refs';
import { read } from '../../../shared/songs/slide/song-slot';
import type { FileToCheck } from '../../db/files/reads/files-to-check';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { FileQueue, QueuedFiles, SlideFileReference } from '../channels/ports';
import type { PlaylistsGround } from '../ports';
import { referencesInCloud, unknownMedia } from './cloud-references';
import { checkFiles, type DiskCheckPorts } from './disk-check';
import type { OpenSongs } from './validate-playlist';

/** Fetches all that a playlist lacks. What can't be asked for now fails alone, but for the files that are known here. */
export type DownloadMissing = (playlistId: string) => Promise<ResultOf<typeof contract.playlists.downloadMissing>>;

/** Where a playlist's media come from. */
export interface MediaSources extends Omit<FileQueue, 'logQueueRequest'> {
  /** Settles once a pull has made known what the playlist's slides name. */
  hydrationSettled(playlistId: string): Promise<void>;
  /** The account's copy of a playlist; null where it has none. */
  fetchCloudPlaylist(serverId: string): Promise<unknown>;
  /** The tracks that the playlist's slideshows play. */
  queueServiceMusic(playlistId: string, context: 'download-missing'): Promise<QueuedFiles>;
  /** What slides have waited for since they were pulled; their own references tell. */
  queueAwaited(playlistId: string): Promise<QueuedFiles>;
  /** The operator's own media, as far as the account keeps them; `others` are those that only its copy could tell of. */
  downloadUserMedia(
    playlistId: string,
    others: readonly SlideFileReference[],
  ): Promise<{ readonly downloaded: number }>;
  /** The pads that the playlist would play; never fails. */
  queueMissingCoverage(playlistId: string): Promise<QueuedFiles>;
  /** The Full mixes that the playlist's songs wait for; never fails. */
  queueFullMixes(playlistId: string): Promise<Pick<QueuedFiles, 'fileIds'>>;
}

export interface DownloadMissingPorts extends DiskCheckPorts, Pick<PlaylistsGround, 'transact'> {
  readonly playlists: Pick<
    PlaylistRepository,
    'getById' | 'getSlides' | 'getTransitionsByPlaylist' | 'markFirstDownload'
  >;
  readonly openSongs: OpenSongs;
  readonly sources: MediaSources;
}

/** What the account's copy names for this playlist, by the type of its reference. */
type FoundReferences = (type: 'store' | 'stock' | 'user_file') => readonly SlideFileReference[];

const NOTHING: QueuedFiles = { queued: 0, fileIds: [] };

export function createDownloadMissing(ports: DownloadMissingPorts): DownloadMissing {
  const { playlists, openSongs, sources, transact, log } = ports;

  /** The files known here that can be fetched, as the slides need them. */
  function filesToFetch(playlistId: string): string[] {
    const songFor = openSongs();
    const named = playlists.getSlides(playlistId).flatMap(({ primaryFileId, layers }) => {
      const song = read(layers.song);
      const songPackage = song && !songFor(song) ? song.fileId : null;
      return [primaryFileId, ...fileRefs(layers).map(({ file_id }) => file_id), songPackage];
    });
    const backdrops = playlists
      .getTransitionsByPlaylist(playlistId)
      .map(({ type, autoPadConfig }) => (type === 'auto_pad' ? padBackdropFileId(autoPadConfig) : null));
    const fileIds = [...new Set([...named, ...backdrops])].filter((fileId) => fileId !== null);
    const { fileOf } = transact(() => checkFiles(ports, fileIds));
    return fileIds.filter((fileId) => canBeFetched(fileOf(fileId)));
  }

  async function findInCloud(playlistId: string): Promise<readonly SlideFileReference[]> {
    const serverId = playlists.getById(playlistId)?.serverId;
    if (!serverId) return [];
    const slides = playlists.getSlides(playlistId);
    const transitions = playlists.getTransitionsByPlaylist(playlistId);
    const named = [
      ...slides.flatMap(({ layers }) => fileRefs(layers).map(({ file_id }) => file_id)),
      ...transitions.map(({ autoPadConfig }) => padBackdropFileId(autoPadConfig)),
    ];
    const known = ports.files.getFilesToCheck(named.filter((fileId) => fileId !== null));
    const unknown = unknownMedia(slides, transitions, (fileId) => known.has(fileId));
    if (unknown.length === 0) return [];

    const cloudPlaylist = await sources.fetchCloudPlaylist(serverId);
    // The slides may have moved while the account was asked.
    return referencesInCloud(unknown, playlists.getSlides(playlistId), cloudPlaylist);
  }

  async function queueReferences(playlistId: string, found: FoundReferences): Promise<QueuedFiles> {
    const [store, stock] = [found('store'), found('stock')];
    return sum([
      store.length > 0 ? await sources.queueStoreRefs(playlistId, store) : NOTHING,
      stock.length > 0 ? await sources.queueStockRefs(playlistId, stock) : NOTHING,
    ]);
  }

  /** One source that fails keeps nothing from the others. */
  async function attemptStep<Answer>(
    playlistId: string,
    failed: FieldEventName,
    step: () => Promise<Answer>,
    otherwise: Answer,
  ): Promise<Answer> {
    try {
      return await step();
    } catch (failure) {
      log.warn(failed, { playlistId, reason: reasonOf(failure) });
      return otherwise;
    }
  }

  return async (playlistId) => {
    playlists.markFirstDownload(playlistId);
    await sources.hydrationSettled(playlistId);
    const fileIds = filesToFetch(playlistId);
    const known = fileIds.length > 0 ? await sources.requeueFiles(fileIds) : { queuedCount: 0, queuedFileIds: [] };
    const pads = await sources.queueMissingCoverage(playlistId);
    const fullMixes = sources.queueFullMixes(playlistId);
    const attempt = (failed: FieldEventName, step: () => Promise<QueuedFiles>) =>
      attemptStep(playlistId, failed, step, NOTHING);
    const awaited = await attempt('playlists.download-missing.cloud-failed', () => sources.queueAwaited(playlistId));
    const references = await attemptStep(
      playlistId,
      'playlists.download-missing.cloud-failed',
      () => findInCloud(playlistId),
      [],
    );
    const found: FoundReferences = (type) => references.filter(({ fileRef }) => fileRef.type === type);
    const cloud = await attempt('playlists.download-missing.cloud-failed', () => queueReferences(playlistId, found));
    const music = await attempt('playlists.download-missing.service-music-failed', () =>
      sources.queueServiceMusic(playlistId, 'download-missing'),
    );
    const own = await attempt('playlists.download-missing.user-media-failed', async () => {
      const { downloaded } = await sources.downloadUserMedia(playlistId, found('user_file'));
      return { queued: downloaded, fileIds: [] };
    });
    const { fileIds: mixes } = await fullMixes;
    const all = sum([
      { queued: known.queuedCount, fileIds: known.queuedFileIds },
      pads,
      awaited,
      cloud,
      music,
      own,
      { queued: mixes.length, fileIds: mixes },
    ]);
    return { success: true, queuedCount: all.queued, fileIds: all.fileIds };
  };
}

/** The operator's own file is never fetched: what lies at its path may be the only copy there is. */
function canBeFetched(file: FileToCheck | null): boolean {
  return (
    file !== null &&
    !isUserMedia(file.accessType) &&
    !['completed', 'downloading', 'paused'].includes(file.status ?? '')
  );
}

function sum(all: readonly QueuedFiles[]): QueuedFiles {
  return {
    queued: all.reduce((count, { queued }) => count + queued, 0),
    fileIds: [...new Set(all.flatMap(({ fileIds }) => fileIds))],
  };
}
