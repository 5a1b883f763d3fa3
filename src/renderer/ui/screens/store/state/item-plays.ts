/*
 * Plays a file of the open item in full, or its clip in a card. A full play takes a file that is
 * here from this computer; for any other it waits until the panel's visit has asked for the
 * access, finds the file's stream endpoint in that and asks for an address. Both the visit and the
 * latest press are checked after these waits, so a play that has been left behind ends silently.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { PLAYBACK_REFUSAL_COPY } from '../../../../../shared/customer-copy/playlists';
import { toFileUrl } from '../../../../../shared/files/file-url';
import { mediaUrlFor } from '../../../../../shared/files/media-address';
import { type Log, reasonOf } from '../../../../../shared/log';
import { findStreamEndpoint, type StreamEndpoint } from '../../../../../shared/store/item-access';
import type { SinglePlayRequest } from '../../../window/ports/single-play-port';
import type { CardPreview } from '../../../window/previews/card-preview';
import { latest } from '../../../window/tools/latest';
import { isHere } from '../facts/file-state';
import type { OfferedFile } from '../facts/offered-files';
import { playRequest } from '../facts/requests';
import type { Selection } from '../facts/selection';
import type { ItemPanel } from './item-panel';
import { tell } from './tell';

/** The item whose panel is open, seen and heard. */
export interface ItemPlays {
  /** In full, in the presenter; what isn't here is streamed. */
  play(file: OfferedFile): Promise<void>;
  /** In its own card. */
  preview(file: OfferedFile): Promise<void>;
  previewClip(): Promise<void>;
}

export interface ItemPlaysPorts {
  readonly media: CorvaneAPI['media'];
  readonly panel: ItemPanel;
  readonly cards: CardPreview;
  readonly playSingle: (item: SinglePlayRequest) => Promise<boolean | 'superseded'>;
  readonly log: Log;
}

export function createItemPlays({ media, panel, cards, playSingle, log }: ItemPlaysPorts): ItemPlays {
  const { getState: get } = panel.state;
  const ask = latest();

  /** Where a file that isn't here plays from; null when the service gives no address. */
  async function streamOf({ itemId }: Selection, file: OfferedFile, { stream, endpointsExpire }: StreamEndpoint) {
    try {
      const answer = await media.getStreamUrl({
        streamEndpoint: stream,
        endpointsExpire,
        // With both ids the address is renewed for as long as the file plays.
        itemId,
        fileId: file.id,
      });
      // A refusal comes back as a value and a broken call as a rejection. Both are logged under
      // one name and end as null, so `play` has a single case to handle.
      if ('streamError' in answer) {
        const { message, statusCode } = answer.streamError;
        log.warn('store.stream.failed', { reason: message, status: statusCode });
        return null;
      }
      const { streamUrl, serveId, reportPlayback } = answer;
      if (!streamUrl) return null;
      return {
        mediaUrl: streamUrl,
        serveId: serveId || null,
        reportPlayback,
        fileDurationSeconds: file.durationSeconds,
      };
    } catch (failure) {
      log.warn('store.stream.failed', { reason: reasonOf(failure) });
      return null;
    }
  }

  return {
    async play(file) {
      const { visit } = panel;
      const { selection, statuses } = get();
      if (!visit || !selection) return;
      const isHeld = isHere(statuses?.[file.id]);
      // Taken before the first wait, so that a second press retires this one even while the access
      // is still being asked for.
      const isWanted = ask();
      if (!isHeld) await visit.ready();
      if (!visit.isOpen() || !isWanted()) return;
      // Read again after the wait: a new selection starts with no files in its access, and `ready`
      // fills them in. When the service couldn't tell, `ready` settles all the same.
      const { access } = get();
      const endpoint = findStreamEndpoint(access, file.id);
      const from = isHeld
        ? { mediaUrl: mediaUrlFor(file.id) }
        : endpoint && (await streamOf(selection, file, endpoint));
      if (!visit.isOpen() || !isWanted()) return;
      const answer = from && (await playSingle(playRequest({ selection, access }, file, from)));
      // Warns when there was no endpoint or no address, or when the player answered false.
      // 'superseded' is truthy and so passes without a warning.
      if (!answer) tell('warning', PLAYBACK_REFUSAL_COPY.cannotPlay);
    },
    preview({ id, previewEndpoint }) {
      const local = toFileUrl(get().statuses?.[id]?.previewLocalPath) || null;
      return cards.play({ fileId: id, endpoint: previewEndpoint, local });
    },
    // Never from this computer: what is kept here are the clips of files.
    previewClip: () => cards.play({ fileId: null, endpoint: get().selection?.clip?.endpoint ?? null, local: null }),
  };
}
