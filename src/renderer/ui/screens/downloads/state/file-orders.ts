/*
 * Carries out what the operator orders for downloaded files: fetching again, updating, deleting,
 * playing, adding to a playlist and exporting. Many orders that change files run through `order`,
 * which waits for a refusal in words or null, tells it, and loads the library again in either
 * case. Deletions that need consent wait for the shared question first. What the open panel has
 * already learnt, such as access and specifications, is read from its state at the moment of the
 * order.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import {
  ADD_TO_PLAYLIST_COPY,
  FETCHED_MEDIA_WARNING,
  REDOWNLOAD_COPY,
} from '../../../../../shared/customer-copy/files';
import { PLAYBACK_REFUSAL_COPY } from '../../../../../shared/customer-copy/playlists';
import {
  DELETE_DOWNLOAD_COPY,
  deleteDownloadMessage,
  deleteDownloadTitle,
  SONG_FULL_MIX_COPY,
  SONG_LIST_COPY,
} from '../../../../../shared/customer-copy/songs';
import { isUserMedia } from '../../../../../shared/files/access-type';
import type { DownloadedFile } from '../../../../../shared/files/file-row';
import type { MyMediaHeldItem } from '../../../../../shared/ipc/user-media';
import { type Log, reasonOf } from '../../../../../shared/log';
import { decodeItemAccess, fileGrantOf, grantAllowsDownload } from '../../../../../shared/store/item-access';
import { removalOf, removeDownload, updateDownload } from '../../../window/downloads/requests/held-file';
import type { AddToPlaylistRequest } from '../../../window/ports/add-to-playlist-port';
import type { SinglePlayRequest } from '../../../window/ports/single-play-port';
import type { Question } from '../../../window/tools/question';
import { DOWNLOADS_COPY, REMOVE_SERVICE_MUSIC_PROMPT, SERVICE_MUSIC_COPY } from '../copy';
import { isHere } from '../facts/file-card';
import { removeFullMixPrompt } from '../facts/full-mix-prompt';
import { allFilesOf, type HeldItem, serviceIdOf, songPackageOf } from '../facts/held-item';
import { replacementOf } from '../facts/item-details';
import { SERVICE_MUSIC } from '../facts/list-rows';
import { addToPlaylistRequest, playMediaRequest, playRequest } from '../facts/requests';
import { packsToUpdate } from '../facts/song-voices';
import type { Library } from './library';
import type { OpenItem } from './open-item';
import { tell } from './tell';

/** What can be done with downloads. Each ends once the list shows what has come of it. */
export interface FileOrders {
  cancel(fileId: string): Promise<void>;
  resume(fileId: string): Promise<void>;
  /** Fetches a file again that didn't come. */
  retry(fileId: string): Promise<void>;
  /** Takes what the seller has put in a file's place. */
  update(fileId: string): Promise<void>;
  /** The same for a song, in all its packs. */
  updateSong(item: HeldItem): Promise<void>;
  /** Answers why it was refused; null when it is gone, or is to stay. */
  removeFullMix(packageFileId: string): Promise<string | null>;
  deleteFile(file: DownloadedFile): Promise<void>;
  deleteItem(item: HeldItem): Promise<void>;
  /** Answers whether the tracks are gone, or were never here. */
  removeServiceMusic(): Promise<boolean>;
  play(item: HeldItem, file: DownloadedFile): Promise<void>;
  playMedia(media: MyMediaHeldItem): Promise<void>;
  addToPlaylist(item: HeldItem, file: DownloadedFile, arrangementId?: string): Promise<void>;
  exportSongList(): Promise<void>;
}

export interface FileOrdersPorts {
  readonly api: Pick<
    CorvaneAPI,
    'catalogue' | 'download' | 'downloadManager' | 'fullMix' | 'playlists' | 'serviceMusic' | 'songs'
  >;
  readonly library: Library;
  readonly panel: OpenItem;
  readonly question: Question;
  readonly playSingle: (item: SinglePlayRequest) => Promise<boolean | 'superseded'>;
  readonly openChooser: (request: AddToPlaylistRequest) => Promise<unknown>;
  readonly log: Log;
}

export function createFileOrders(ports: FileOrdersPorts): FileOrders {
  const { api, library, panel, question, playSingle, openChooser, log } = ports;
  const { catalogue, download, downloadManager, fullMix, playlists, serviceMusic, songs } = api;

  // An item handed in is a picture of the moment it was drawn; this finds what its key stands for
  // now, or null if it has gone.
  const itemNow = ({ key }: HeldItem) => library.state.getState().items.get(key) ?? null;

  /** Null when it is done. */
  async function order(refusal: Promise<string | null>): Promise<void> {
    // A rejection here would skip both the message and the reload, so cancel and resume turn
    // theirs into words before they hand them over.
    const words = await refusal;
    if (words !== null) tell('error', words);
    await library.load();
  }

  // The new file's name is taken from the panel's current answer, so it is looked up anew with
  // each order.
  const update = (fileId: string) =>
    order(updateDownload(downloadManager, fileId, replacementOf(panel.state.getState().answer, fileId).filename));

  const deleteFiles = (files: readonly DownloadedFile[], refusal: string) =>
    removalOf(downloadManager.deleteItem(files.map(({ file_id }) => file_id)), refusal);

  const askToDelete = (title: string, message: string) =>
    question.ask({
      title: deleteDownloadTitle(title),
      message,
      confirmText: DELETE_DOWNLOAD_COPY.confirm,
      destructive: true,
    });

  async function present(request: SinglePlayRequest): Promise<void> {
    // Only a plain false is told. The answer `superseded` is truthy and passes in silence, since
    // another play has taken over.
    if (!(await playSingle(request))) tell('warning', PLAYBACK_REFUSAL_COPY.cannotPlay);
  }

  /** How many saved arrangements would go with an item; null where there are none to speak of. */
  async function countArrangements(item: HeldItem): Promise<number | null> {
    // Without a song package there is nothing to count. A failed read gives null too, so it never
    // stands in the way of deleting.
    const song = songPackageOf(item);
    return (
      song &&
      songs.arrangements(song.file_id).then(
        (read) => read?.arrangements.length ?? null,
        () => null,
      )
    );
  }

  /** What the customer may do with an item whose file isn't here, as the open panel knows it or as the service says now. */
  async function accessTo(item: HeldItem, fileId: string) {
    const known = decodeItemAccess(panel.state.getState().answer);
    const itemId = serviceIdOf(item);
    // The service is asked only if the panel's answer doesn't already allow fetching this very
    // file, and only where the item has an id to ask by.
    if (grantAllowsDownload(fileGrantOf(known, fileId)) || !itemId) return known;
    const answer = await catalogue.getItemAccess(itemId).catch(() => null);
    // If the service fails or refuses, the panel's answer stands, and the caller still checks it
    // for a grant.
    return answer?.ok ? decodeItemAccess(answer.data) : known;
  }

  return {
    cancel: (fileId) =>
      order(
        downloadManager.cancelDownload(fileId).then(
          () => null,
          () => DOWNLOADS_COPY.cancelFailed,
        ),
      ),
    resume: (fileId) =>
      order(
        downloadManager.resumeDownload(fileId).then(
          () => null,
          () => DOWNLOADS_COPY.resumeFailed,
        ),
      ),
    async retry(fileId) {
      try {
        const { queuedCount } = await playlists.requeueFile(fileId);
        // The call can succeed and yet queue nothing, which is a message and not an error.
        if (queuedCount === 0) tell('info', REDOWNLOAD_COPY.fileNotAvailable);
      } catch {
        tell('error', DOWNLOADS_COPY.retryFailed);
      }
      // Comes after the catch, so the list is read again whether the retry worked or not.
      await library.load();
    },
    update,
    async updateSong(item) {
      const packs = packsToUpdate(item.files);
      const [first] = packs;
      if (!first) return;
      // Told of all packs before the order goes out, because only the first is ordered by name and
      // the panel could not tell from that which others are on their way.
      panel.updateBegun(packs.map(({ file_id }) => file_id));
      // The others follow it by themselves.
      await update(first.file_id);
    },
    async removeFullMix(packageFileId) {
      try {
        const removal = await fullMix.getRemoval(packageFileId);
        // Nothing to remove and a no from the operator both answer null, the same as a removal
        // that worked: in none of them is there a refusal to show.
        if (!removal || !(await question.ask(removeFullMixPrompt(removal)))) return null;
        const refusals = {
          removed: null,
          refusedDuringService: SONG_FULL_MIX_COPY.notDuringService,
          failed: SONG_FULL_MIX_COPY.notRemoved,
        };
        // The outcome of the removal is itself the key of the words; `removed` gives null.
        return refusals[await fullMix.remove(packageFileId)];
      } catch {
        return SONG_FULL_MIX_COPY.notRemoved;
      }
    },
    // Only the operator's own media lead to a question. Without a filename the title says `File`.
    async deleteFile({ file_id, filename, access_type }) {
      // Anything else can be fetched again.
      const agrees = !isUserMedia(access_type) || (await askToDelete(filename ?? 'File', FETCHED_MEDIA_WARNING));
      if (agrees) await order(removeDownload(downloadManager, file_id));
    },
    async deleteItem(item) {
      const isOwn = item.origin === 'cloud_playlist';
      // Arrangements are counted only for items that aren't the operator's own, and before the
      // question, as the number is part of its message.
      const message = isOwn ? FETCHED_MEDIA_WARNING : deleteDownloadMessage(await countArrangements(item));
      const agrees = await askToDelete(item.title, message);
      // What has landed meanwhile goes too.
      const now = itemNow(item);
      // If one file was held when the question came up and a second has landed since, both ids go.
      // If the item has vanished meanwhile, nothing is sent.
      if (agrees && now) await order(deleteFiles(allFilesOf(now), DOWNLOADS_COPY.removeFailed));
    },
    async removeServiceMusic() {
      // Read straight from the main process, not from the library's state. Null means the read
      // failed, which is kept apart from an empty list: that one counts as a success below.
      const all = await downloadManager.getAllDownloads().catch(() => null);
      if (!all) {
        tell('error', SERVICE_MUSIC_COPY.removeFailed);
        return false;
      }
      const tracks = Object.values(all).flatMap((files) => files.filter((file) => file.variant_id === SERVICE_MUSIC));
      // Nothing to remove, so neither a question nor a message.
      if (tracks.length === 0) return true;
      if (!(await question.ask(REMOVE_SERVICE_MUSIC_PROMPT))) return false;
      // In one go, and with those on their way: a track that is cancelled alone gets its old copy back.
      const refusal = await deleteFiles(tracks, SERVICE_MUSIC_COPY.removeFailed);
      // Done even after a refused deletion. If the clearing itself fails, that changes neither the
      // message nor the answer.
      await serviceMusic.clearCache().catch(() => null);
      // Before the message, so that the list already shows the outcome when the words appear.
      await library.load();
      if (refusal) tell('error', refusal);
      else tell('success', SERVICE_MUSIC_COPY.removed);
      return refusal === null;
    },
    play: (item, file) => present(playRequest(item, file, panel.state.getState().specifications)),
    playMedia: (media) => present(playMediaRequest(media)),
    async addToPlaylist(item, file, arrangementId) {
      // Null means the file is on the disk and no leave is needed; otherwise the access found here
      // goes along to the chooser.
      const access = isHere(file) ? null : await accessTo(item, file.file_id);
      if (access && !grantAllowsDownload(fileGrantOf(access, file.file_id))) {
        tell('error', ADD_TO_PLAYLIST_COPY.notDownloadable);
        return;
      }
      await openChooser(addToPlaylistRequest(item, file, { access, arrangementId }));
    },
    async exportSongList() {
      try {
        const { success, canceled, empty } = await download.saveDownloadedSongListCsv();
        // Looked at first because an empty list can come with `success` set, and would otherwise
        // be told as saved. A cancelled save matches none of the three and stays silent.
        if (empty) tell('info', SONG_LIST_COPY.downloadsEmpty);
        else if (success) tell('success', SONG_LIST_COPY.saved);
        else if (!canceled) tell('warning', SONG_LIST_COPY.saveFailed);
      } catch (failure) {
        // The reason goes to the log only; the operator gets the same words as for a save that was
        // answered without success.
        log.warn('downloads.song-list.failed', { reason: reasonOf(failure) });
        tell('warning', SONG_LIST_COPY.saveFailed);
      }
    },
  };
}
