/*
 * Carries out what the operator asks of the open item: download, download again, update, delete,
 * and add to a playlist. A download or an addition to a playlist first waits until the visit is
 * ready, so that the access is known, and is dropped if the panel has been left. The panel's state
 * is shared with the screen, and is read again after a wait because it may have changed meanwhile.
 * Refusals are told to the operator, while failures caught here are logged as well.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { notSavedSentence } from '../../../../../shared/customer-copy/not-saved';
import { STORE_SONG_COPY, storeSongAgainMessage } from '../../../../../shared/customer-copy/songs';
import { type Log, reasonOf } from '../../../../../shared/log';
import { newArrangementName } from '../../../../../shared/songs/arrangement/arrangement-name';
import { isStandardLook } from '../../../../../shared/songs/look/standard-look';
import { fileGrantOf, grantAllowsDownload } from '../../../../../shared/store/item-access';
import { removeDownload, updateDownload } from '../../../window/downloads/requests/held-file';
import { startDownload } from '../../../window/downloads/requests/queue-answer';
import type { AddToPlaylistRequest } from '../../../window/ports/add-to-playlist-port';
import { replaceVideoPrompt, type UpgradeSongPorts, upgradeSong } from '../../../window/songs/upgrade-song';
import type { Question } from '../../../window/tools/question';
import { isHere } from '../facts/file-state';
import type { OfferedFile } from '../facts/offered-files';
import { addToPlaylistRequest, type Offer, queueRequest, type Seller } from '../facts/requests';
import type { Selection } from '../facts/selection';
import { ALL_FILES, type ItemPanel, type Visit } from './item-panel';
import { tell } from './tell';

/** The item whose panel is open, brought here and taken away. A press that the operator has gone away from does nothing. */
export interface ItemOrders {
  /** Everything that the selection offers, or one of its files. */
  download(fileId?: string): Promise<void>;
  /** Another arrangement of a song that is here. */
  downloadAgain(): Promise<void>;
  /** Fetches what the seller has put in a file's place. */
  updateFile(file: OfferedFile): Promise<void>;
  deleteFile(fileId: string): Promise<void>;
  addToPlaylist(file: OfferedFile): Promise<void>;
}

export interface ItemOrdersPorts {
  readonly api: Pick<CorvaneAPI, 'downloadManager' | 'songs' | 'songUpgrades'>;
  readonly panel: ItemPanel;
  /**
   * A function, so the seller is read when an offer is made and not when the orders are created.
   */
  readonly seller: () => Seller;
  readonly question: Question;
  readonly openChooser: (request: AddToPlaylistRequest) => Promise<unknown>;
  readonly onDeleted: (productId: string) => void;
  readonly log: Log;
}

export const ADDED_TO_DOWNLOADS = 'Added to your downloads';

export function createItemOrders(ports: ItemOrdersPorts): ItemOrders {
  const { api, panel, seller, question, openChooser, onDeleted, log } = ports;
  const { downloadManager, songs, songUpgrades } = api;
  const { getState: get, setState: set } = panel.state;

  /** What is on show once the service has told what may be done with it; null when the operator has left it by then. */
  async function offerOf(visit: Visit | null): Promise<Offer | null> {
    // The state is read after this wait, not before, or the offer could carry an access that
    // hadn't been answered yet.
    await visit?.ready();
    const { selection, access } = get();
    return visit?.isOpen() && selection ? { selection, access, seller: seller() } : null;
  }

  async function queue(visit: Visit, offer: Offer, files: readonly OfferedFile[]): Promise<void> {
    // Asks the queue for the files, then tells how that went. With three files, one here and one
    // of the other two granted, the request names all three, nothing is denied, and only the
    // granted one is awaited.
    const { statuses } = get();
    const missing = files.filter(({ id }) => !isHere(statuses?.[id]));
    // Only these are awaited below, since a file without a grant isn't expected to arrive.
    const granted = missing.filter(({ id }) => grantAllowsDownload(fileGrantOf(offer.access, id)));
    const outcome = await startDownload(downloadManager, queueRequest(offer, files));
    // What is on its way already isn't taken again, and that is no refusal.
    const isDenied = missing.length > 0 && granted.length === 0;
    // A start that failed for another reason is no warning as long as some missing file is
    // granted. When nothing was missing, the operator is told of success, as there is no arrival
    // to wait for.
    if (!outcome.started && (outcome.reason === 'refused' || isDenied)) tell('warning', outcome.message);
    else if (missing.length === 0) tell('success', ADDED_TO_DOWNLOADS);
    else for (const { id } of granted) visit.awaited.add(id);
    await visit.refresh();
  }

  async function isHeldAsVideo({ product, variant, song }: Selection): Promise<boolean> {
    // Only a song in a chosen version can be held as a video, so other items cost no request.
    if (!song || !variant) return false;
    try {
      return (await songUpgrades.getState(product.id, variant.id)).kind === 'available';
    } catch (failure) {
      // A failed read counts as not held, so the press goes on as an ordinary download.
      log.warn('store.held-video.read-failed', { productId: product.id, reason: reasonOf(failure) });
      return false;
    }
  }

  async function replaceVideo({ product, title, variant }: Selection): Promise<void> {
    if (!variant) return;
    const upgrade: UpgradeSongPorts = { songUpgrades, ask: question.ask, tell };
    // The prompt is built from a callback because its words depend on whether a trim would be
    // lost.
    await upgradeSong(upgrade, { productId: product.id, variantId: variant.id }, (losingTrim) =>
      replaceVideoPrompt(title, losingTrim),
    );
  }

  return {
    async download(fileId) {
      const { visit } = panel;
      // A press is known by its file's id, or by one common mark for everything, so one file can
      // be under way while another is pressed.
      const press = fileId ?? ALL_FILES;
      if (!visit || get().pressed.includes(press)) return;
      // The button answers at once, whatever has to be waited for.
      set({ pressed: [...get().pressed, press] });
      // Takes out this press alone and leaves the others. Once the visit is over the state is left
      // as it is, because it may belong to another item by then.
      const release = () => visit.isOpen() && set({ pressed: get().pressed.filter((other) => other !== press) });

      const offer = await offerOf(visit);
      if (!offer) return;
      const { selection } = offer;
      const isReplacement = await isHeldAsVideo(selection);
      // Asking about the video took time too, so the visit is checked a second time before
      // anything is queued or asked.
      if (!visit.isOpen()) return;
      const files = selection.files.filter(({ id }) => fileId === undefined || id === fileId);
      if (isReplacement) {
        // Let go before the question, so the button doesn't look busy while the operator makes up
        // their mind.
        release();
        await replaceVideo(selection);
      } else if (files.length > 0) await queue(visit, offer, files);
      release();
    },

    async downloadAgain() {
      const { visit } = panel;
      const { selection } = get();
      if (!visit || !selection?.song) return;
      const { title, look, song, specifications } = selection;
      // The new arrangement's name depends on those that exist, so they are read afresh before the
      // question quotes it.
      await visit.refresh();
      const { arrangements } = get();
      if (!visit.isOpen() || !arrangements) return;
      const agrees = await question.ask({
        title: STORE_SONG_COPY.againTitle,
        message: storeSongAgainMessage(title, newArrangementName(look, arrangements)),
        confirmText: STORE_SONG_COPY.againConfirm,
        destructive: false,
      });
      if (!agrees) return;
      try {
        // Whether this look is the standard one is worked out from the specifications, and not
        // from its name.
        await songs.downloadAgain(song.id, look, isStandardLook(specifications));
      } catch (failure) {
        log.warn('store.held-song.add-failed', { fileId: song.id, reason: reasonOf(failure) });
        tell('warning', notSavedSentence(failure, STORE_SONG_COPY.againFailed));
      }
      // Runs after a failure as well, so the panel shows what is really held.
      await visit.refresh();
    },

    async updateFile({ id, filename }) {
      const { visit } = panel;
      // The notice goes at once, before the answer. A refusal puts it back, so the update can be
      // asked for again.
      panel.changeStatus(id, { needsRefresh: false });
      const refusal = await updateDownload(downloadManager, id, filename);
      if (refusal) {
        panel.changeStatus(id, { needsRefresh: true });
        tell('error', refusal);
      }
      await visit?.refresh();
    },

    async deleteFile(fileId) {
      // Taken before the wait, so that onDeleted is given the product that was open at the press,
      // even if another has been opened since.
      const { selection } = get();
      const refusal = await removeDownload(downloadManager, fileId);
      if (refusal) tell('error', refusal);
      else {
        // The status is cleared only after the removal has gone through; a refusal leaves the file
        // shown as it was.
        panel.changeStatus(fileId, null);
        if (selection) onDeleted(selection.product.id);
      }
    },

    async addToPlaylist(file) {
      const offer = await offerOf(panel.visit);
      // The chooser stays shut when there is no offer, which is so without a visit, after leaving,
      // or with nothing selected.
      if (offer) await openChooser(addToPlaylistRequest(offer, file));
    },
  };
}
