import type { ItemDetailsAnswer, ItemDetailsRequest } from '../../../shared/ipc/catalogue';
import type { SlideKeyAnswer } from '../../../shared/ipc/playlists';
import { extractMusicKey } from '../../../shared/music/catalogue-key';
import { project } from '../../../shared/slides/legacy/project';
import { textOrNull } from '../../../shared/values/json';
import type { FileReads } from '../../db/files/reads/file-reads';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { PlaylistsGround, SlideKeys } from '../ports';
import type { ReportSlidesChanged } from '../reports/slide-changes';
import { createColumnWriter } from '../save/write-columns';
import { type KeyedFile, whereKeyIs } from './where-key-is';

export interface SlideKeyPorts extends Pick<PlaylistsGround, 'transact' | 'log'> {
  readonly playlists: Pick<PlaylistRepository, 'getSlide' | 'getSlidesWithFiles' | 'replaceSlideDocument'>;
  readonly files: Pick<FileReads, 'getById'>;
  /** An item's document; a failed read is an answer too. */
  readonly itemDetails: {
    fetch(itemId: string, options: Omit<ItemDetailsRequest, 'itemId'>): Promise<ItemDetailsAnswer>;
  };
  /** The playlist on air, of which nothing is looked up or written. */
  readonly playingPlaylistId: () => string | null;
  readonly reportSlidesChanged: ReportSlidesChanged;
}

interface ReadKey {
  readonly answer: SlideKeyAnswer;
  /** The playlist of the slide that the key was stored on just now. */
  readonly storedIn: string | null;
}

const NONE: ReadKey = { answer: { kind: 'none' }, storedIn: null };
const found = (key: string, storedIn: string | null = null): ReadKey => ({ answer: { kind: 'key', key }, storedIn });

/**
 * Finds the musical key of a slide that stores none: with its file, or with the store's item. What is found is stored on the
 * slide. A question that the service leaves open is refused, never answered with "none", and is asked again later.
 */
export function createSlideKeys(ports: SlideKeyPorts): SlideKeys {
  const { playlists, files, itemDetails, playingPlaylistId, transact, reportSlidesChanged, log } = ports;
  const writeLegacyColumns = createColumnWriter(playlists);
  /** By slide and file: another file is another question. */
  const underWay = new Map<string, Promise<ReadKey>>();
  /** Items that the service knows no key of. A sweep asks each once a run. */
  const keyless = new Set<string>();
  let isOut = false;

  const isOnAir = ({ playlistId }: SlideRecord) => playlistId === playingPlaylistId();

  function refused(slideId: string, reason: 'offline' | 'auth' | 'server' | 'busy'): ReadKey {
    // One outage, one warning, however many slides it keeps waiting.
    if (reason !== 'busy' && !isOut) {
      isOut = true;
      log.warn('playlists.key.refused', { slideId, reason });
    }
    return { answer: { kind: 'refused', reason }, storedIn: null };
  }

  function store(slide: SlideRecord, key: string, how: 'playlists.key.stock' | 'playlists.key.resolved'): ReadKey {
    transact(() => {
      writeLegacyColumns(slide, { music_key: key });
      log.event(how, { slideId: slide.id, key });
    });
    return found(key, slide.playlistId);
  }

  /** The slide may have been changed, or gone on air, while the store was asked. */
  function storeLookedUp(slideId: string, fileId: string | null, key: string): ReadKey {
    const slide = playlists.getSlide(slideId);
    if (!slide) return NONE;
    const own = storedKey(slide);
    if (own !== null) return found(own);
    if (slide.primaryFileId !== fileId) {
      log.event('playlists.key.stale-file', { slideId });
      return NONE;
    }
    return isOnAir(slide) ? found(key) : store(slide, key, 'playlists.key.resolved');
  }

  async function lookUp(slide: SlideRecord, itemId: string): Promise<ReadKey> {
    const { id: slideId, primaryFileId } = slide;
    if (isOnAir(slide)) return refused(slideId, 'busy');
    const read = await itemDetails.fetch(itemId, { refreshWhenSpecificationMissing: 'Key' });
    if (!read.success) return refused(slideId, refusalOf(read.status));
    const key = extractMusicKey(read.data);
    if (key === null && (read.fromCache || read.data === null)) return refused(slideId, 'offline');
    isOut = false;
    if (key !== null) return storeLookedUp(slideId, primaryFileId, key);
    keyless.add(itemId);
    return NONE;
  }

  async function readKey(slide: SlideRecord): Promise<ReadKey> {
    const file = slide.primaryFileId === null ? null : files.getById(slide.primaryFileId);
    const place = file && whereKeyIs(file);
    if (!place) return NONE;
    if (place.kind === 'item') return lookUp(slide, place.itemId);
    return isOnAir(slide) ? found(place.key) : store(slide, place.key, 'playlists.key.stock');
  }

  async function ask(slide: SlideRecord): Promise<ReadKey> {
    const own = storedKey(slide);
    if (own !== null) return found(own);
    const question = JSON.stringify([slide.id, slide.primaryFileId]);
    const shared = underWay.get(question);
    if (shared) return shared;
    const reading = readKey(slide).finally(() => underWay.delete(question));
    underWay.set(question, reading);
    return reading;
  }

  /** Whether a sweep could find a key that the slide doesn't store. */
  function isWorthAsking(slide: SlideRecord & KeyedFile): boolean {
    if (storedKey(slide) !== null) return false;
    const place = whereKeyIs(slide);
    return place !== null && !(place.kind === 'item' && keyless.has(place.itemId));
  }

  return {
    async ensureSlideKey(slideId, { queuePads = false } = {}) {
      const slide = playlists.getSlide(slideId);
      if (!slide) return NONE.answer;
      const { answer, storedIn } = await ask(slide);
      if (queuePads && storedIn !== null) reportSlidesChanged({ kind: 'key-resolved', playlistId: storedIn });
      return answer;
    },
    async ensureKeysForPlaylist(playlistId) {
      if (playlistId === playingPlaylistId()) return;
      await Promise.allSettled(playlists.getSlidesWithFiles(playlistId).filter(isWorthAsking).map(ask));
    },
  };
}

const storedKey = ({ layers }: Pick<SlideRecord, 'layers'>) => textOrNull(project(layers).music_key);

function refusalOf(status: number | undefined): 'auth' | 'server' | 'offline' {
  if (status === 401 || status === 403) return 'auth';
  return status !== undefined && status >= 500 ? 'server' : 'offline';
}
