/*
 * Gets the operator's own files onto this computer, both those that a playlist's references still
 * wait for and those whose items have lost their bytes. Links are refreshed first from the
 * included playlist, since the fetch follows whatever url a reference carries. One visit covers
 * both fetches, so the two belong to the same stay in the account. Titles are adopted last,
 * because they can only be set on items that exist by then.
 */
import type { Log } from '../../../shared/log';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { AccountTerm } from '../account/account-term';
import type { CloudPlaylist } from '../account/cloud-playlist';
import { describeError } from '../account/describe-failure';
import type { DownloadReference } from '../references/download-reference';
import { byHash, ownFilesIn, userFileRefsOf } from '../references/own-file-references';
import type { MyMediaPull } from './my-media';

/** Fetches the operator's own media that a playlist lacks; `lost` are items of this computer without their bytes. */
export type DownloadUserMedia = (
  playlistId: string,
  wanted: readonly DownloadReference[],
  lost: readonly string[],
) => Promise<{ readonly downloaded: number; readonly expired: number }>;

export interface UserMediaDownloadPorts {
  readonly playlists: Pick<PlaylistRepository, 'getById'>;
  readonly userMedia: Pick<UserMediaRepository, 'getItem'>;
  readonly myMedia: MyMediaPull;
  readonly term: Pick<AccountTerm, 'visit'>;
  /** An included playlist as the brand offers it now; null when it no longer does. */
  includedPlaylist(defaultId: string): Promise<CloudPlaylist | null>;
  readonly log: Log;
}

export function createUserMediaDownload(ports: UserMediaDownloadPorts): DownloadUserMedia {
  const { playlists, userMedia, myMedia, term, log } = ports;

  /** The brand may keep its pictures elsewhere by now. */
  async function withLinksOfToday(playlistId: string, refs: readonly DownloadReference[]) {
    const defaultId = playlists.getById(playlistId)?.defaultId;
    if (!defaultId || !refs.some(({ url }) => url)) return refs;
    try {
      const included = await ports.includedPlaylist(defaultId);
      const today = byHash(userFileRefsOf(included?.data ?? {}));
      // Matched by hash, so a reference that today's playlist doesn't name, or names without a
      // url, keeps its stored link.
      return refs.map((ref) => ({ ...ref, url: today.get(String(ref.hash))?.url ?? ref.url }));
    } catch (failure) {
      log.warn('cloud.download-missing.included-unreadable', { defaultId, error: describeError(failure) });
      return refs;
    }
  }

  return async (playlistId, wanted, lost) => {
    if (wanted.length + lost.length === 0) return { downloaded: 0, expired: 0 };
    const visit = term.visit();
    const refs = await withLinksOfToday(playlistId, wanted);
    const linked = await myMedia.fetchAndLink(playlistId, refs, visit);
    const restored = await myMedia.restore(
      lost.flatMap((fileId) => userMedia.getItem(fileId) ?? []),
      visit,
    );
    myMedia.adoptTitles(ownFilesIn(refs));
    // With 3 wanted of which 2 are placed, and 2 lost of which 1 is restored, this gives 3
    // downloaded and 2 expired. The second count thus takes in broken transfers and lost ids
    // without an item, not just what the account no longer holds.
    const counts = {
      downloaded: linked.downloaded + restored,
      expired: linked.expired.length + lost.length - restored,
    };
    log.event('cloud.download-missing.done', { playlistId, ...counts });
    return counts;
  };
}
