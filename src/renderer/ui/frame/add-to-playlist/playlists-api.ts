import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { chooseBridge, hasOperations } from '../../window/tools/choose-bridge';

/** What the chooser needs of a bridge. */
export interface AddToPlaylistApi {
  readonly playlists: Pick<CorvaneAPI['playlists'], 'getAll' | 'addSlide' | 'addSongSlide'>;
  readonly downloadManager: Pick<CorvaneAPI['downloadManager'], 'checkFilesStatus' | 'queueDownload'>;
}

/**
 * Being async, it rejects rather than throws at the call, so the chooser's `catch` on `getAll` can
 * turn it into an empty list.
 */
const fails = async (): Promise<never> => {
  throw new Error('the playlists bridge is not available');
};

/** The chooser over it opens, and finds no playlists. */
export const nullAddToPlaylistApi = (): AddToPlaylistApi => ({
  playlists: { getAll: fails, addSlide: fails, addSongSlide: fails },
  downloadManager: { checkFilesStatus: fails, queueDownload: fails },
});

/**
 * The paths name nested operations, looked up on a candidate whose type isn't known yet.
 */
const isRawBridge = (candidate: unknown): candidate is AddToPlaylistApi =>
  hasOperations(candidate, 'playlists.getAll', 'playlists.addSlide', 'downloadManager.checkFilesStatus');

export const resolveAddToPlaylistApi = (fromShell: unknown): AddToPlaylistApi =>
  chooseBridge(fromShell, isRawBridge, nullAddToPlaylistApi());
