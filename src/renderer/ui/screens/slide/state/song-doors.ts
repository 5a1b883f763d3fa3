import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { SONG_UPGRADE_COPY } from '../../../../../shared/customer-copy/song-upgrades';
import { SONG_EDITOR_COPY } from '../../../../../shared/customer-copy/songs';
import type { SongSimpleChange } from '../../../../../shared/songs/slide/simple-controls';
import { showToast } from '../../../window/toasts/toasts';
import type { PlaylistsStore } from '../../playlists/editor';
import { NOTICES, revertPrompt } from '../copy';

/** All that changes a slide's song from its panel. What the room hears isn't pulled away under it; a refusal is told. */
export interface SongDoors {
  /** The slide plays another song that is here. Without an arrangement, the song's own. */
  take(slideId: string, fileId: string, arrangementId: string | null): Promise<void>;
  followUpdated(slideId: string): Promise<void>;
  revert(slideId: string, arrangementName: string): Promise<void>;
  /** Answers whether it may be changed now; it fails when it can't be stored. */
  change(slideId: string, change: SongSimpleChange): Promise<boolean>;
  reviewed(slideId: string): Promise<void>;
  /** A trimmed video becomes its song. */
  updateToSong(slideId: string): Promise<void>;
}

export function createSongDoors({
  api,
  playlists,
}: {
  readonly api: Pick<CorvaneAPI, 'playlists'>;
  readonly playlists: PlaylistsStore;
}): SongDoors {
  const { useUpdatedArrangement: followUpdated, ...main } = api.playlists;

  async function write(run: () => Promise<unknown>, refusal: string): Promise<void> {
    try {
      await playlists.flushSlideEdits();
      await run();
    } catch {
      return void showToast('error', refusal);
    }
    await playlists.refreshEditor();
  }
  const onAir = (slideId: string) => {
    const { songOnAir } = playlists.getState();
    return songOnAir?.slideId === slideId ? songOnAir : null;
  };

  return {
    async take(slideId, fileId, arrangementId) {
      await write(() => main.replaceSong({ slideId, fileId, arrangementId }), NOTICES.songFailed);
    },
    async followUpdated(slideId) {
      if (onAir(slideId)) return void showToast('error', NOTICES.updatedOnAir);
      await write(() => followUpdated(slideId), NOTICES.updatedFailed);
    },
    async revert(slideId, arrangementName) {
      if (onAir(slideId)) return void showToast('error', NOTICES.revertOnAir);
      if (!(await playlists.question.ask(revertPrompt(arrangementName)))) return;
      await write(() => main.revertSongToSource(slideId), NOTICES.revertFailed);
    },
    async change(slideId, change) {
      const moves = change.keyOffset !== undefined || change.tempoPercent !== undefined;
      if (moves && onAir(slideId)?.inService) {
        showToast('error', SONG_EDITOR_COPY.keyTempoHeld);
        return false;
      }
      await main.changeSong({ slideId, change }).catch((failure) => {
        showToast('error', NOTICES.changeFailed);
        throw failure;
      });
      // Nobody may wait for it here: it waits for this very change.
      void playlists.refreshEditor();
      return true;
    },
    async reviewed(slideId) {
      const isDone = await main.songReviewed(slideId).then(
        () => true,
        () => false,
      );
      if (isDone) await playlists.refreshEditor();
    },
    async updateToSong(slideId) {
      if (!(await main.updateToSong(slideId).catch(() => false))) showToast('error', SONG_UPGRADE_COPY.notReachable);
      await playlists.refreshEditor();
    },
  };
}
