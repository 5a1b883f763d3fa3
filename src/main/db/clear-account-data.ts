import type { Db } from './db';
import { MY_MEDIA_FORGETS_ACCOUNT_SQL, MY_MEDIA_ROWS } from './files/my-media/live-user-media';
import {
  access,
  arrangements,
  cloudPlaylistStubs,
  files,
  imageCache,
  itemsCache,
  playbackEvents,
  playbackPositions,
  playlistSlides,
  playlists,
  playlistTransitions,
  productVariantFiles,
  songUpgrades,
  syncState,
} from './schema';

/** Every table comes before those that its rows point at. The imports and schema steps that are done stay done. */
const EMPTIED = [
  songUpgrades,
  playlistTransitions,
  playlistSlides,
  cloudPlaylistStubs,
  arrangements,
  playbackEvents,
  playbackPositions,
  imageCache,
  itemsCache,
  access,
  productVariantFiles,
  files,
  playlists,
  syncState,
];

const KEPT: Readonly<Record<string, string>> = MY_MEDIA_ROWS;

/** Forgets all that came with an account, or nothing when that fails. The operator's own media stays, as this computer's. */
export function clearAccountData({ transaction, statement }: Db): void {
  transaction(() => {
    for (const { name } of EMPTIED) {
      const kept = KEPT[name];
      statement<[]>(`DELETE FROM ${name}${kept ? ` WHERE NOT ${kept}` : ''}`).run();
    }
    statement<[]>(MY_MEDIA_FORGETS_ACCOUNT_SQL).run();
  });
}
