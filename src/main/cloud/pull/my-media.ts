import { adoptedMediaTitle } from '../../../shared/files/names/media-title';
import { nonEmptyString } from '../../../shared/values/json';
import type { UserMediaRepository } from '../../db/files/my-media/user-media-repository';
import type { FileRow } from '../../db/schema';
import { holdingOf } from '../../utils/own-media';
import type { AccountVisit } from '../account/account-term';
import type { FileLinks } from '../link/link-file';
import { type DownloadReference, isMainFile } from '../references/download-reference';
import { buildFileReference } from '../references/file-references';
import { byHash, type OwnFileReference, ownFilesIn } from '../references/own-file-references';
import { type FetchedFiles, type FetchPorts, fetchFiles, playFrom } from './fetch-files';

/** The operator's own media on their way from the account to the slides of this computer. */
export interface MyMediaPull {
  /**
   * Puts every file where its reference wants it. What the account holds no longer marks the slide whose main file it
   * was; anything else stays waited for.
   */
  fetchAndLink(
    playlistId: string,
    refs: readonly DownloadReference[],
    visit: AccountVisit,
  ): Promise<{ readonly downloaded: number; readonly expired: readonly DownloadReference[] }>;
  /** Brings the bytes back that items of this computer have lost; answers how many items have them again. */
  restore(lost: readonly FileRow[], visit: AccountVisit): Promise<number>;
  /** Takes over the titles that the operator gave their files on another computer. */
  adoptTitles(refs: readonly OwnFileReference[]): void;
}

export interface MyMediaPorts extends FetchPorts {
  readonly userMedia: FetchPorts['userMedia'] & Pick<UserMediaRepository, 'setTitle' | 'forgetInAccount'>;
  readonly links: FileLinks;
}

export function createMyMediaPull(ports: MyMediaPorts): MyMediaPull {
  const { files, userMedia, links, folders } = ports;

  /** The downloads delete such an item with its file, so neither may be the operator's own. */
  function stamp(item: FileRow, playlistId: string): void {
    if (holdingOf(item, folders) === 'pulled' && !item.originalPath)
      files.update(item.fileId, { sourcePlaylistId: playlistId });
  }

  /** What the account has lost isn't offered from there again. */
  async function fetch(refs: readonly OwnFileReference[], visit: AccountVisit): Promise<FetchedFiles> {
    const fetched = await fetchFiles(byHash(refs), ports, visit);
    if (fetched.expired.size > 0) userMedia.forgetInAccount([...fetched.expired]);
    return fetched;
  }

  function place(playlistId: string, ref: DownloadReference, { items, linked, expired }: FetchedFiles): boolean {
    const hash = nonEmptyString(ref.hash) ? ref.hash : '';
    const item = items.get(hash);
    if (!item) {
      if (isMainFile(ref) && expired.has(hash)) links.markSlideExpired(playlistId, ref);
      return false;
    }
    links.linkDownloadedFile(playlistId, ref, item.fileId, item.mediaType);
    if (!linked.has(hash)) stamp(item, playlistId);
    return true;
  }

  return {
    async fetchAndLink(playlistId, refs, visit) {
      const fetched = await fetch(ownFilesIn(refs), visit);
      const expired = refs.filter((ref) => !place(playlistId, ref, fetched));
      return { downloaded: refs.length - expired.length, expired };
    },
    async restore(lost, visit) {
      const { items } = await fetch(ownFilesIn(lost.map(buildFileReference)), visit);
      let restored = 0;
      for (const { fileId, contentHash } of lost) {
        const found = items.get(contentHash ?? '');
        const item = userMedia.getItem(fileId);
        if (!found?.localPath || !item || holdingOf(found, folders) !== 'pulled') continue;
        restored += 1;
        // The same picture was brought in twice, and both were lost.
        if (item.localPath !== found.localPath) playFrom(found.localPath, item, ports);
      }
      return restored;
    },
    adoptTitles(refs) {
      const titled = byHash(refs.filter(({ title }) => typeof title === 'string'));
      for (const [hash, { title }] of titled) {
        const item = userMedia.findByContentHash(hash);
        if (!item) continue;
        const own = { title: item.customTitle, setHere: item.customTitleSetHere === 1 };
        const adopted = adoptedMediaTitle(own, title, item.filename);
        if (adopted !== item.customTitle) userMedia.setTitle(item.fileId, adopted, 'pull');
      }
    },
  };
}
