import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { NO_ROOM_COPY } from '../../../../shared/customer-copy/files';
import { SONG_UPGRADE_COPY } from '../../../../shared/customer-copy/song-upgrades';
import { STORE_SONG_COPY, storeSongReplaceMessage } from '../../../../shared/customer-copy/songs';
import { isDiskFull } from '../../../../shared/files/disk-full';
import type { ToastKind } from '../toasts/toasts';
import type { ConfirmPrompt } from '../tools/question';

/** One version of a song, as the store sells it. */
export interface SongLook {
  readonly productId: string;
  readonly variantId: string;
}

export interface UpgradeSongPorts {
  readonly songUpgrades: Pick<CorvaneAPI['songUpgrades'], 'listPlaylistsLosingTrim' | 'upgrade'>;
  readonly ask: (prompt: ConfirmPrompt) => Promise<boolean>;
  readonly tell: (kind: ToastKind, message: string) => void;
}

/**
 * Has the multitrack song take the place of the video that is here. `promptOf` words the question, given the playlists whose
 * slides lose their trim; null asks nothing.
 */
export async function upgradeSong(
  { songUpgrades, ask, tell }: UpgradeSongPorts,
  { productId, variantId }: SongLook,
  promptOf: (losingTrim: readonly string[]) => ConfirmPrompt | null,
): Promise<void> {
  async function isDone(): Promise<boolean> {
    const prompt = promptOf(await songUpgrades.listPlaylistsLosingTrim(productId, variantId));
    return (prompt !== null && !(await ask(prompt))) || songUpgrades.upgrade(productId, variantId);
  }
  try {
    if (!(await isDone())) tell('warning', SONG_UPGRADE_COPY.notReachable);
  } catch (failure) {
    tell('warning', isDiskFull(failure) ? NO_ROOM_COPY.files : SONG_UPGRADE_COPY.notReachable);
  }
}

/** The Store's question: whoever downloads a song that is here as its video replaces that video. */
export const replaceVideoPrompt = (title: string, losingTrim: readonly string[]): ConfirmPrompt => ({
  title: STORE_SONG_COPY.replaceTitle,
  message: [storeSongReplaceMessage(title), ...(losingTrim.length > 0 ? [SONG_UPGRADE_COPY.trimLead] : [])].join(' '),
  ...(losingTrim.length > 0 && { details: [losingTrim.join(', ')] }),
  confirmText: STORE_SONG_COPY.replaceConfirm,
  destructive: false,
});
