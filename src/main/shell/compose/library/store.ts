/*
 * Puts the store together from areas that are already composed: it registers the store's channels
 * at once and hands back the queues that fetch what was bought. One set of file rows, built here,
 * serves both the restamping of stubs and each queue made by `queueFor`, as do the manager's
 * aliases. The song package queue is made once, while playlist queues are made on demand.
 */
import { projectHeldItem } from '../../../db/access/access-wire';
import { createCatalogue } from '../../../store/catalogue/catalogue';
import { createStreamGrants } from '../../../store/catalogue/stream-grants';
import { registerStoreNamespaces } from '../../../store/channels/register-store';
import { createFileRows } from '../../../store/pull/file-rows';
import { createStubRestamp } from '../../../store/pull/restamp-stubs';
import { createStoreQueue, type StoreQueue, type StoreQueuePorts } from '../../../store/pull/store-queue';
import { createSongPackageQueue, type SongPackageQueue } from '../../../store/songs/song-packages';
import type { Launch } from '../application/launch';
import type { HeldLibrary } from './downloads';

export interface ComposedStore {
  readonly songPackages: SongPackageQueue;
  /** For what playlists of the account name; whoever asks says how a file is linked to its slide. */
  queueFor<Reference extends Readonly<Record<string, unknown>>>(
    ports: Pick<StoreQueuePorts<Reference>, 'link' | 'songVideos'>,
  ): StoreQueue<Reference>;
}

/** What the store sells, and its way to this computer's slides. */
export function composeStore({ channels, log }: Launch, areas: HeldLibrary): ComposedStore {
  const { downloads: http, sameEndpoint, loadStock } = areas.online;
  const { files, access: heldItems, catalogueCache } = areas.repositories;
  const { access, content, library, manager, itemDetails } = areas.downloads;
  const api = { request: http.apiRequest };
  const rows = createFileRows({ files, images: areas.pictures, log });
  const { aliases } = manager;

  // Registration happens while composing, so a second call of `composeStore` with the same
  // `channels` would register the same namespaces again.
  registerStoreNamespaces({
    ipc: channels.ipc,
    catalogue: createCatalogue({ api, access, log }),
    getStreamUrl: createStreamGrants({ api, access, sameEndpoint, nowMs: Date.now, log }),
    loadStock,
    itemDetails,
    library,
    ...createStubRestamp({ content, files, aliases, rows, log }),
    // Read from the repository with each call, so the answer includes what was downloaded since
    // launch.
    heldItems: () => heldItems.getDownloadedWithMedia().map(projectHeldItem),
  });

  return {
    songPackages: createSongPackageQueue({
      content,
      access,
      downloads: manager,
      library,
      holdsFile: files.isDownloaded,
      log,
    }),
    // Each call builds a queue of its own. The caller's ports are spread first, so the shared
    // parts named after them win if a key appears twice.
    queueFor: (ports) =>
      createStoreQueue({
        ...ports,
        content,
        access,
        downloads: manager,
        aliases,
        rows,
        catalogue: catalogueCache,
        library,
        log,
      }),
  };
}
