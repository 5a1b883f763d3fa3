import type { Log } from '../../../shared/log';
import { recordOf } from '../../../shared/values/json';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import { isFollowableMediaLink } from '../../utils/media-link';
import type { AccountTerm } from '../account/account-term';
import { describeError } from '../account/describe-failure';
import { createInFlight } from '../account/in-flight';
import { referencedSlide } from '../link/referenced-slide';
import type { QueuedFiles } from '../queue/ports';
import { type Queueing, queueingDuring } from '../queue/queueing';
import { queueStockDownloads } from '../queue/stock-items';
import { queueStoreDownloads } from '../queue/store-items';
import { type DownloadReference, isMainFile } from '../references/download-reference';

/** How a playlist that the brand includes looks before anybody has asked for its media. */
export interface IncludedDetails {
  /** Fetches titles and small pictures; answers the files that have rows now. */
  fill(playlistId: string, refs: readonly DownloadReference[]): Promise<readonly string[]>;
  /** Settles with the latest filling of the playlist, and never rejects. */
  settled(playlistId: string): Promise<void>;
}

export interface IncludedDetailPorts {
  readonly playlists: Pick<PlaylistRepository, 'getSlide' | 'getSlides' | 'patchSlideLayers'>;
  readonly queueing: Queueing;
  readonly term: Pick<AccountTerm, 'visit'>;
  /** Settles also when there is no picture. */
  keepPicture(url: string): Promise<unknown>;
  readonly log: Log;
}

export function createIncludedDetails(ports: IncludedDetailPorts): IncludedDetails {
  const { playlists, term, keepPicture, log } = ports;
  const filling = createInFlight();

  /** One half that fails leaves the other its titles. */
  async function half(name: 'store' | 'stock', queue: () => Promise<QueuedFiles>): Promise<readonly string[]> {
    try {
      return (await queue()).fileIds;
    } catch (failure) {
      log.warn('cloud.hydrate.half-failed', { half: name, error: describeError(failure) });
      return [];
    }
  }

  /** A linked picture is fetched with the playlist's media; until then, its slide shows a small one. */
  async function showLinkedPreviews(playlistId: string, refs: readonly DownloadReference[]): Promise<void> {
    const linked = refs.flatMap((ref) => {
      const { type, url, preview_url } = ref;
      const isLinked = type === 'user_file' && isMainFile(ref) && isFollowableMediaLink(url);
      return isLinked && isFollowableMediaLink(preview_url) ? [{ ref, preview_url }] : [];
    });
    for (const { ref, preview_url } of linked) {
      const slide = referencedSlide(playlists, playlistId, ref);
      const visual = recordOf(slide?.layers.visual);
      if (slide && visual.pending === true) {
        playlists.patchSlideLayers(slide.id, { visual: { ...visual, preview_url } });
      }
    }
    await Promise.allSettled(linked.map(({ preview_url }) => keepPicture(preview_url)));
  }

  async function fill(playlistId: string, refs: readonly DownloadReference[]): Promise<readonly string[]> {
    const queueing = queueingDuring(term.visit(), ports.queueing);
    const ofType = (wanted: string) => refs.filter(({ type }) => type === wanted);
    const shown = { hydrateOnly: true };
    const store = await half('store', () => queueStoreDownloads(playlistId, ofType('store'), queueing, shown));
    const stock = await half('stock', () => queueStockDownloads(playlistId, ofType('stock'), queueing, shown));
    await showLinkedPreviews(playlistId, refs);
    return [...new Set([...store, ...stock])];
  }

  return {
    fill: (playlistId, refs) => filling.track(playlistId, fill(playlistId, refs)),
    settled: filling.settled,
  };
}
