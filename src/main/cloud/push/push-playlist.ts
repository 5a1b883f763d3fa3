import { CLOUD_PLAYLISTS_COPY } from '../../../shared/customer-copy/playlists';
import type { CloudFailure, CloudPushAnswer } from '../../../shared/ipc/cloud-sync';
import type { Log } from '../../../shared/log';
import { isItemGone } from '../../../shared/store/refusals';
import { recordOf } from '../../../shared/values/json';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { AccountTerm, AccountVisit } from '../account/account-term';
import type { ReadPlaylist } from '../account/cloud-playlist';
import { describeError, problemCodeOf } from '../account/describe-failure';
import { digestOf, type KnownCopies } from '../account/known-copies';
import { createThrottledProgress, type TellProgress } from '../account/progress';
import { isVersionSupported } from '../payload/version-gate';
import type { PlaylistPayload } from '../payload/write-playlist';
import type { WriteStored } from '../payload/write-stored';
import type { FileLookup } from '../references/file-references';
import { createNamedOwnFiles, type OwnFilePorts } from './own-files';
import { type UploadPorts, uploadFiles } from './upload-files';

/**
 * Saves a playlist to the account, with the operator's own files that it plays. What another computer has saved there since
 * is replaced only where `replaces` says so, once that was told. Rejects with words for the operator where there are any.
 */
export type PushPlaylist = (
  playlistId: string,
  tell: TellProgress,
  replaces?: boolean,
) => Promise<Exclude<CloudPushAnswer, CloudFailure>>;

export interface PushPorts extends UploadPorts, OwnFilePorts {
  readonly files: OwnFilePorts['files'];
  readonly playlists: Pick<PlaylistRepository, 'getById' | 'getSlides' | 'update' | 'getStub' | 'removeStub'>;
  readonly term: Pick<AccountTerm, 'visit'>;
  readonly readPlaylist: ReadPlaylist;
  readonly copies: KnownCopies;
  readonly lookup: FileLookup;
  readonly writeStored: WriteStored;
  /** Looks at every file of the playlist, and stores which slides can play. */
  revalidate(playlistId: string): void;
  appVersion(): string;
  newId(): string;
  nowMs(): number;
  readonly log: Log;
}

export function createPlaylistPush(ports: PushPorts): PushPlaylist {
  const { playlists, term, copies, log } = ports;
  /** What the operator was last told of, by playlist: they don't agree to lose a copy that is saved later. */
  const told = new Map<string, string>();

  function playlistOf(playlistId: string) {
    const playlist = playlists.getById(playlistId);
    if (!playlist) throw new Error('Playlist not found');
    return playlist;
  }

  /** What this version never saw of a playlist would be lost in the account. */
  function refuseOlder(serverId: string, requires: string): never {
    log.warn('cloud.push.blocked', { serverId, requires, appVersion: ports.appVersion() });
    throw new Error(CLOUD_PLAYLISTS_COPY.savedByNewer);
  }

  function refuseStub(serverId: string): void {
    const stub = playlists.getStub(serverId);
    if (!stub) return;
    const { minAppVersion: requires } = stub;
    const appVersion = ports.appVersion();
    if (!isVersionSupported(requires, appVersion, log)) refuseOlder(serverId, requires);
    playlists.removeStub(serverId);
    log.event('cloud.push.stale-stub-dropped', { serverId, satisfies: requires, appVersion });
  }

  /** What another computer has saved in the account since this one has last sent or read it; null for nothing. */
  async function savedElsewhere(playlistId: string, serverId: string, visit: AccountVisit): Promise<string | null> {
    const there = await ports.readPlaylist(serverId, visit).catch((failure: unknown) => {
      if (isItemGone(failure)) return null;
      throw failure;
    });
    if (there?.needs) refuseOlder(serverId, there.needs);
    return there === null || copies.isKnown(playlistId, there.playlist) ? null : digestOf(there.playlist);
  }

  /** Answers the playlist as it is when all that it names is in the account: it may be edited meanwhile. */
  async function bringFiles(playlistId: string, visit: AccountVisit, tell: TellProgress): Promise<PlaylistPayload> {
    const ownFiles = createNamedOwnFiles(ports);
    const lookup = ownFiles.watching(ports.lookup);
    const brought = new Set<string>();
    for (;;) {
      const payload = ports.writeStored(playlistId, lookup);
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

  return async (playlistId, tell, replaces = false) => {
    const visit = term.visit();
    const playlist = playlistOf(playlistId);
    const known = copies.idOf(playlist);
    if (known) refuseStub(known);
    ports.revalidate(playlistId);
    if (!playlists.getSlides(playlistId).some(isAvailable)) throw new Error(CLOUD_PLAYLISTS_COPY.nothingAvailable);

    tell({ stage: 'uploading_media', current: 0, total: 0 });
    const payload = await bringFiles(playlistId, visit, tell);
    tell({ stage: 'saving' });
    // Only now: another computer may have saved it while the files were on their way.
    const elsewhere = known && (await savedElsewhere(playlistId, known, visit));
    if (elsewhere && !(replaces && told.get(playlistId) === elsewhere)) {
      told.set(playlistId, elsewhere);
      log.event('cloud.push.changed-elsewhere', { serverId: known });
      return { success: false, changedElsewhere: true };
    }
    const serverId = known ?? ports.newId();
    copies.noteSending(playlistId, serverId, payload);
    await store(serverId, payload, visit);
    copies.note(playlistId, serverId, payload, payload);
    if (playlist.serverId !== serverId) playlists.update(playlistId, { serverId });
    tell({ stage: 'done' });
    const { data, user_file_hashes: hashes } = payload;
    log.event('cloud.push.done', { serverId, slides: data.slides.length, userFiles: hashes.length });
    return { success: true, serverId };
  };
}

/** What shows no file of its own has none to lack: a song comes from the store again, wherever it is opened. */
const isAvailable = ({ availabilityStatus, layers: { visual } }: SlideRecord) =>
  !visual || recordOf(visual).kind === 'color' || (availabilityStatus ?? 'available') === 'available';
