import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { SLIDESHOW_MUSIC_COPY } from '../../../../../shared/customer-copy/playlists';
import { fileIdFor } from '../../../../../shared/files/stock-files';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import { reasonOf } from '../../../../../shared/log';
import { filterItems, queuePayload } from '../../../../../shared/service-music/package-tracks';
import { packageLabel, type ServiceMusicSelection } from '../../../../../shared/service-music/selection';
import { playsServiceMusic, poolOf, slideshowConfig } from '../../../../../shared/slides/slideshow/healed-settings';
import { createRendererLog } from '../../../log/renderer-log';
import type { DownloadQueueStore } from '../../../window/downloads/download-queue-store';
import { type NetworkStatus, networkStatus, whenBackOnline } from '../../../window/network/network-status';
import { oncePer } from '../../../window/tools/once-per';
import { type ServiceMusicFacts, serviceMusic } from '../../playlists/service-music';
import {
  type PackageDownloads,
  packageDownloads,
  packageIssue,
  type Queue,
  type Track,
} from '../facts/music/package-downloads';

/** The music before and after services: what the brand offers, and its way to this computer. */
export interface ServiceMusic {
  /** Empty until they have been read, and for a brand without any. */
  readonly tracks: StoreApi<{ readonly tracks: readonly Track[] }>;
  /** Asks for them while none are known. */
  read(): Promise<void>;
  /** Asks for all of a package that isn't here: a service plays it whole, without a network. */
  download(selection: ServiceMusicSelection): Promise<void>;
  /** Tells the playlists' screen how slideshows stand with their music, until what it answers is called. */
  follow(queue: DownloadQueueStore, network?: Pick<NetworkStatus, 'getStatus' | 'subscribe'>): Unsubscribe;
}

/** One for the window: a package is asked for once, whoever wants it. */
export const serviceMusicOf = oncePer((api: CorvaneAPI): ServiceMusic => {
  const log = createRendererLog(api);
  const tracks = createStore<{ readonly tracks: readonly Track[] }>(() => ({ tracks: [] }));
  const asked = createStore<ReadonlySet<string>>(() => new Set());
  let queue: Queue = { entries: new Map(), refreshRun: null };

  const stateOf = (selection: ServiceMusicSelection): PackageDownloads =>
    packageDownloads(tracks.getState().tracks, selection, queue, asked.getState());

  /** Made anew at each change: whoever reads them asks again. */
  const facts = (): ServiceMusicFacts => ({
    issueOf(slideshow) {
      const settings = slideshowConfig(slideshow);
      if (!playsServiceMusic(settings)) return null;
      const pool = poolOf(settings);
      // Read as a package of ours it would play music that nobody chose.
      if (!pool) return { text: SLIDESHOW_MUSIC_COPY.selectionUnrecognised, queueable: false };
      return packageIssue(pool, stateOf(pool));
    },
    percentOf: (selection) => stateOf(selection).percent,
    download,
  });

  async function read(): Promise<void> {
    if (tracks.getState().tracks.length > 0) return;
    try {
      tracks.setState({ tracks: await api.serviceMusic.getTracks() });
    } catch (failure) {
      log.warn('playlists.service-feed.unavailable', { reason: reasonOf(failure) });
    }
  }

  async function ask(track: Track): Promise<void> {
    const fileId = fileIdFor(track.id);
    await api.downloadManager
      .queueStockDownload(queuePayload(track))
      .catch((failure) => log.warn('playlists.service-music.queue-failed', { fileId, reason: reasonOf(failure) }));
  }

  async function download(selection: ServiceMusicSelection): Promise<void> {
    const isWanted = ({ id }: Track) => {
      const status = queue.entries.get(fileIdFor(id))?.status;
      return (status === undefined || status === 'failed') && !asked.getState().has(fileIdFor(id));
    };
    const wanted = filterItems(tracks.getState().tracks, selection).filter(isWanted);
    log.warn('playlists.service-music.queue', { package: packageLabel(selection), pending: wanted.length });
    const fileIds = wanted.map(({ id }) => fileIdFor(id));
    asked.setState(new Set([...asked.getState(), ...fileIds]), true);
    // One after another: a package is some sixty tracks.
    for (const track of wanted) await ask(track);
    asked.setState(new Set([...asked.getState()].filter((fileId) => !fileIds.includes(fileId))), true);
  }

  return {
    tracks,
    read,
    download,
    follow(downloads, network = networkStatus) {
      const tell = () => {
        queue = downloads.getState();
        serviceMusic.setState({ facts: facts() });
      };
      let isFollowed = true;
      const stops = [whenBackOnline(network, read)];
      // Until then nobody knows what is missing.
      void read().then(() => {
        if (!isFollowed) return;
        tell();
        stops.push(downloads.subscribe(tell), tracks.subscribe(tell), asked.subscribe(tell));
      });
      return () => {
        isFollowed = false;
        for (const stop of stops) stop();
      };
    },
  };
});
