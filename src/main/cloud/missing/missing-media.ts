/*
 * Finds what a playlist lacks by comparing the files that its slides and transitions name with
 * what the database and the disk have. Both methods start from readPlaylist: queueAwaited hands
 * the 'store' and 'stock' references to their queues, while downloadUserMedia fetches the
 * 'user_file' ones and restores items whose local file is gone. Each takes its visit from term
 * before its first await and passes it to the queueing or fetching that follows. Nothing is kept
 * between calls, so each call reads the playlist afresh.
 */
import { isUserMedia } from '../../../shared/files/access-type';
import type { Log } from '../../../shared/log';
import { padBackdropFileId } from '../../../shared/playlists/pad-backdrop';
import { fileRefs } from '../../../shared/slides/file-refs';
import type { FileRepository } from '../../db/files/file-repository';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileToCheck } from '../../db/files/reads/files-to-check';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { FileRow } from '../../db/schema';
import type { AccountTerm } from '../account/account-term';
import type { CloudPlaylist } from '../account/cloud-playlist';
import { describeError } from '../account/describe-failure';
import type { DownloadReference } from '../payload/download-reference';
import { ownFilesIn, userFileRefsOf } from '../payload/write-playlist';
import { byHash } from '../pull/fetch-files';
import type { MyMediaPull } from '../pull/my-media';
import { NOTHING_QUEUED, type QueuedFiles } from '../queue/ports';
import { type Queueing, queueingDuring } from '../queue/queueing';
import { queueStockDownloads } from '../queue/stock-items';
import { queueStoreDownloads } from '../queue/store-items';
import { stillAwaited } from './still-awaited';

/** What a playlist of this computer lacks, asked for by the references that its slides keep. */
export interface MissingMedia {
  /** What the store and the stock library have of it. */
  queueAwaited(playlistId: string): Promise<QueuedFiles>;
  /** The operator's own media, also those whose file this computer has lost; `others` are known from elsewhere. */
  downloadUserMedia(
    playlistId: string,
    others: readonly DownloadReference[],
  ): Promise<{ readonly downloaded: number; readonly expired: number }>;
}

export interface MissingMediaPorts {
  readonly playlists: Pick<PlaylistRepository, 'getById' | 'getSlides' | 'getTransitionsByPlaylist'>;
  readonly files: Pick<FileRepository, 'getFilesToCheck'>;
  readonly userMedia: Pick<UserMediaRepository, 'getItem'>;
  readonly disk: { sizeOf(path: string): Promise<number | null> };
  readonly queueing: Queueing;
  readonly myMedia: MyMediaPull;
  readonly term: Pick<AccountTerm, 'visit'>;
  /** An included playlist as the brand offers it now; null when it no longer does. */
  includedPlaylist(defaultId: string): Promise<CloudPlaylist | null>;
  readonly log: Log;
}

export function createMissingMedia(ports: MissingMediaPorts): MissingMedia {
  const { playlists, files, userMedia, disk, myMedia, term, log } = ports;

  function readPlaylist(playlistId: string) {
    const slides = playlists.getSlides(playlistId);
    const transitions = playlists.getTransitionsByPlaylist(playlistId);
    const named = slides.flatMap(({ layers }) => fileRefs(layers).map(({ file_id }) => file_id));
    // A transition without a backdrop file gives an empty list, which flatMap drops, so no null
    // reaches the lookup.
    const backdrops = transitions.flatMap(({ autoPadConfig }) => padBackdropFileId(autoPadConfig) ?? []);
    const known = files.getFilesToCheck([...named, ...backdrops]);
    // A file that the database does not know counts as removed, so its slot is still awaited.
    const isHere = (fileId: string) => (known.get(fileId)?.status ?? 'removed') !== 'removed';
    return { known, awaited: stillAwaited(slides, transitions, isHere) };
  }

  /** The items whose file has gone from here, though the account has been sent it. */
  async function lostAmong(known: ReadonlyMap<string, FileToCheck>): Promise<FileRow[]> {
    const lost: FileRow[] = [];
    for (const { fileId, accessType, r2Key, localPath } of known.values()) {
      // The disk is asked last, after the cheap tests have ruled out files that are not user
      // media, were never stored in the account or never had a local path. A size of null means
      // that the file is gone.
      if (!isUserMedia(accessType) || !r2Key || !localPath || (await disk.sizeOf(localPath)) !== null) continue;
      const item = userMedia.getItem(fileId);
      if (item) lost.push(item);
    }
    return lost;
  }

  /** The brand may keep its pictures elsewhere by now. */
  async function withLinksOfToday(playlistId: string, refs: readonly DownloadReference[]) {
    const defaultId = playlists.getById(playlistId)?.defaultId;
    // The brand is asked only for an included playlist with at least one reference that has a
    // link; otherwise the references go on unchanged.
    if (!defaultId || !refs.some(({ url }) => url)) return refs;
    try {
      const included = await ports.includedPlaylist(defaultId);
      const today = byHash(userFileRefsOf(included?.data ?? {}));
      // A link found today under the same hash replaces the stored one; a hash that the brand no
      // longer lists keeps its old link.
      return refs.map((ref) => ({ ...ref, url: today.get(String(ref.hash))?.url ?? ref.url }));
    } catch (failure) {
      // A failed request costs only the newer links: the download goes on with the stored ones.
      log.warn('cloud.download-missing.included-unreadable', { defaultId, error: describeError(failure) });
      return refs;
    }
  }

  return {
    async queueAwaited(playlistId) {
      const { awaited } = readPlaylist(playlistId);
      if (awaited.length === 0) return NOTHING_QUEUED;
      const queueing = queueingDuring(term.visit(), ports.queueing);
      const ofType = (wanted: string) => awaited.filter(({ type }) => type === wanted);
      const store = await queueStoreDownloads(playlistId, ofType('store'), queueing);
      const stock = await queueStockDownloads(playlistId, ofType('stock'), queueing);
      // The count is a plain sum, but the ids pass through a Set, so a file that both queues name
      // is listed once.
      return { queued: store.queued + stock.queued, fileIds: [...new Set([...store.fileIds, ...stock.fileIds])] };
    },
    async downloadUserMedia(playlistId, others) {
      // Taken before anything is awaited, so that fetching and restoring belong to the visit in
      // which the call began, even if the account changes meanwhile.
      const visit = term.visit();
      const { known, awaited } = readPlaylist(playlistId);
      const own = awaited.filter(({ type }) => type === 'user_file');
      const refs = await withLinksOfToday(playlistId, [...own, ...others]);
      const lost = await lostAmong(known);
      if (refs.length + lost.length === 0) return { downloaded: 0, expired: 0 };
      const linked = await myMedia.fetchAndLink(playlistId, refs, visit);
      const restored = await myMedia.restore(lost, visit);
      myMedia.adoptTitles(ownFilesIn(refs));
      // Lost items that could not be restored count as expired. With 4 linked, 1 expired link, 3
      // lost and 2 restored, this gives 6 downloaded and 2 expired.
      const counts = {
        downloaded: linked.downloaded + restored,
        expired: linked.expired.length + lost.length - restored,
      };
      log.event('cloud.download-missing.done', { playlistId, ...counts });
      return counts;
    },
  };
}
