/*
 * Passes requests about upgrades on to `upgrades`, reading product and variant ids first. Four
 * functions are handed over as they are: they are taken from `upgrades` once, when the handlers
 * are made, and are not called as its methods, so they can't rely on `this`.
 */
import type { contract } from '../../../shared/ipc';
import { idOf } from '../../utils/read-id';
import type { HandlersOf } from '../../utils/register';
import type { SongUpgrades } from '../upgrades/song-upgrades';

/** The windows' requests about songs that are here as their video. */
export function createSongUpgradeHandlers(upgrades: SongUpgrades): HandlersOf<typeof contract.songUpgrades> {
  return {
    getState: (productId, variantId) => upgrades.state(idOf(productId), idOf(variantId)),
    listCandidates: upgrades.candidates,
    // Asked by product alone, so the request can't be narrowed to one variant.
    listPlaylistsLosingTrim: (productId) => upgrades.playlistsLosingTrim(idOf(productId)),
    listTrimmedSongs: upgrades.trimmedSongs,
    upgrade: (productId, variantId) => upgrades.upgrade(idOf(productId), idOf(variantId)),
    getUnderWayCount: upgrades.underWay,
    listSongsToCheck: upgrades.songsToCheck,
    checkStore: (productId, variantId) => upgrades.checkStore(idOf(productId), idOf(variantId)),
    undo: (productId, variantId) => upgrades.undo(idOf(productId), idOf(variantId)),
  };
}
