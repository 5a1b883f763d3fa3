import { CLOUD_PLAYLISTS_COPY } from '../../../shared/customer-copy/playlists';
import type { CloudPushAnswer } from '../../../shared/ipc/cloud-sync';
import type { Log } from '../../../shared/log';
import { stampSourceName } from '../../../shared/songs/slide/followed-arrangement';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { AccountTerm, AccountVisit } from '../account/account-term';
import { describeError, problemCodeOf } from '../account/describe-failure';
import { createThrottledProgress, type TellProgress } from '../account/progress';
import type { FileLookup } from '../payload/file-references';
import { isVersionSupported } from '../payload/version-gate';
import { type PlaylistPayload, writePlaylist } from '../payload/write-playlist';
import { createNamedOwnFiles, type OwnFilePorts } from './own-files';
import { type UploadPorts, uploadFiles } from './upload-files';

/**
 * Saves a playlist to the account, with the operator's own files that it plays. The last save wins. Rejects with words for
 * the operator where there are any.
 */
export type PushPlaylist = (
  playlistId: string,
  tell: TellProgress,
) => Promise<Extract<CloudPushAnswer, { success: true }>>;

export interface PushPorts extends UploadPorts, OwnFilePorts {
  readonly files: OwnFilePorts['files'];
  readonly playlists: Pick<
    PlaylistRepository,
    'getById' | 'getSlides' | 'getTransitionsByPlaylist' | 'update' | 'getStub' | 'removeStub'
  >;
  readonly term: Pick<AccountTerm, 'visit'>;
  readonly lookup: FileLookup;
  /** The name of an arrangement of this computer. */
  arrangementName(arrangementId: string): string | null;
  /** Looks at every file of the playlist, and stores which slides can play. */
  revalidate(playlistId: string): void;
  appVersion(): string;
  newId(): string;
  nowMs(): number;
  readonly log: Log;
}

export function createPlaylistPush(ports: PushPorts): PushPlaylist {
  const { playlists, term, log } = ports;

  function playlistOf(playlistId: string) {
    const playlist = playlists.getById(playlistId);
    if (!playlist) throw new Error('Playlist not found');
    return playlist;
  }

  /** What this version never saw of a playlist would be lost in the account. */
  function refuseOlder(serverId: string | null): void {
    const stub = serverId ? playlists.getStub(serverId) : null;
    if (!serverId || !stub) return;
    const requires = stub.minAppVersion;
    const appVersion = ports.appVersion();
    if (!isVersionSupported(requires, appVersion, log)) {
      log.warn('cloud.push.blocked', { serverId, requires, appVersion });
      throw new Error(CLOUD_PLAYLISTS_COPY.savedByNewer);
    }
    playlists.removeStub(serverId);
    log.event('cloud.push.stale-stub-dropped', { serverId, satisfies: requires, appVersion });
  }

  /** Another computer may not have the arrangement, and names it all the same. */
  const withArrangementName = (slide: SlideRecord): SlideRecord => ({
    ...slide,
    layers: { ...slide.layers, ...stampedSong(slide, ports.arrangementName) },
  });

  function write(playlistId: string, lookup: FileLookup): PlaylistPayload {
    const slides = playlists.getSlides(playlistId).map(withArrangementName);
    const transitions = playlists.getTransitionsByPlaylist(playlistId);
    return writePlaylist({ playlist: playlistOf(playlistId), slides, transitions }, lookup);
  }

  /** Answers the playlist as it is when all that it names is in the account: it may be edited meanwhile. */
  async function bringFiles(playlistId: string, visit: AccountVisit, tell: TellProgress): Promise<PlaylistPayload> {
    const ownFiles = createNamedOwnFiles(ports);
    const lookup = ownFiles.watching(ports.lookup);
    const brought = new Set<string>();
    for (;;) {
      const payload = write(playlistId, lookup);
      if (await ownFiles.read()) continue;
      const missing = payload.user_file_hashes.filter((hash) => !brought.has(hash));
      if (missing.length === 0) return payload;
      for (const hash of missing) brought.add(hash);
      const uploads = missing.flatMap((hash) => ownFiles.behind(hash) ?? []);
      await uploadFiles(uploads, ports, visit, createThrottledProgress(tell, ports.nowMs));
    }
  }

  async function store(serverId: string, body: PlaylistPayload, visit: AccountVisit): Promise<void> {
    try {
      await visit.request(`/playlists/${encodeURIComponent(serverId)}`, { method: 'PUT', body });
    } catch (failure) {
      const code = problemCodeOf(failure);
      const facts = { serverId, slides: body.data.slides.length, error: describeError(failure) };
      log.warn('cloud.push.refused', { ...facts, ...(code && { code }) });
      throw code === 'data_too_large' ? new Error(CLOUD_PLAYLISTS_COPY.tooLarge, { cause: failure }) : failure;
    }
  }

  return async (playlistId, tell) => {
    const visit = term.visit();
    refuseOlder(playlistOf(playlistId).serverId);
    ports.revalidate(playlistId);
    if (!playlists.getSlides(playlistId).some(isAvailable)) throw new Error(CLOUD_PLAYLISTS_COPY.nothingAvailable);

    tell({ stage: 'uploading_media', current: 0, total: 0 });
    const payload = await bringFiles(playlistId, visit, tell);
    tell({ stage: 'saving' });
    const known = playlistOf(playlistId).serverId;
    const serverId = known || ports.newId();
    await store(serverId, payload, visit);
    if (!known) playlists.update(playlistId, { serverId });
    tell({ stage: 'done' });
    const { data, user_file_hashes: hashes } = payload;
    log.event('cloud.push.done', { serverId, slides: data.slides.length, userFiles: hashes.length });
    return { success: true, serverId };
  };
}

const isAvailable = ({ availabilityStatus }: SlideRecord) => (availabilityStatus ?? 'available') === 'available';

const stampedSong = ({ layers: { song } }: SlideRecord, nameOf: (id: string) => string | null) =>
  song === undefined ? {} : { song: stampSourceName(song, nameOf) };
