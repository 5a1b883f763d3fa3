import { type Log, reasonOf } from '../../../shared/log';
import type { JsonRecord } from '../../../shared/values/json';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { QueuedFiles } from '../channels/ports';
import type { SlideKeys } from '../ports';
import type { SlidesChange } from '../reports/slide-changes';
import { bedSoundOf } from './bed-sound';
import type { PadCoverage } from './pad-coverage';
import type { StockPads } from './stock-pads';

/**
 * Has the pads fetched that playlists and songs need. It asks when something was chosen that needs one, and never because
 * one is missing: a pad that the operator deleted stays deleted until then. Nothing here fails.
 */
export interface PadQueue {
  onSlidesChanged(change: SlidesChange): void;
  /** Only now is it known which key the song's slides sound in. */
  onSongLanded(songId: string): void;
  /** Looks the playlist's keys up first. */
  ensureKeysThenQueuePads(playlistId: string): Promise<QueuedFiles>;
  /** A song plays without its pad. */
  queueSongPad(key: string): Promise<void>;
  /** Asks again for the songs' pads that were asked for while nobody could say where they come from. */
  askOwedSongPads(): Promise<void>;
}

export interface PadQueuePorts {
  readonly playlists: Pick<PlaylistRepository, 'getSlides' | 'getTransitionsByPlaylist' | 'getSongSlides'>;
  readonly keys: Pick<SlideKeys, 'ensureKeysForPlaylist'>;
  /** What would cover a playlist as it is stored now. */
  readonly missingItems: (playlistId: string) => readonly JsonRecord[];
  readonly missingPadItem: PadCoverage['missingPadItem'];
  readonly stock: Pick<StockPads, 'ready'>;
  readonly queueStockDownload: (item: JsonRecord) => Promise<{
    readonly fileId: string;
    readonly alreadyDownloaded?: boolean;
    readonly alreadyQueued?: boolean;
  }>;
  /** Runs it once whoever asks has been answered. */
  readonly later: (run: () => void) => void;
  readonly log: Log;
}

const REASONS = {
  'slide-added': 'slide-add',
  'media-replaced': 'media-replaced',
  'audio-added': 'audio-added',
  'key-offset-saved': 'transpose',
  'key-resolved': 'key-resolved',
} as const;

type Reason = (typeof REASONS)[keyof typeof REASONS] | 'transition-set' | 'bed-changed' | 'song-landed';

export function createPadQueue(ports: PadQueuePorts): PadQueue {
  const { playlists, keys, missingItems, missingPadItem, stock, queueStockDownload, later, log } = ports;
  /** The playlists that are looked through now, and whether to look again. */
  const passes = new Map<string, { isDirty: boolean }>();
  const owed = new Set<string>();

  async function queueItems(items: readonly JsonRecord[]): Promise<QueuedFiles> {
    const fileIds: string[] = [];
    let queued = 0;
    for (const item of items) {
      try {
        const { fileId, alreadyDownloaded, alreadyQueued } = await queueStockDownload(item);
        fileIds.push(fileId);
        if (!alreadyDownloaded && !alreadyQueued) queued += 1;
      } catch (failure) {
        log.warn('playlists.download-missing.stock-item-failed', { reason: reasonOf(failure) });
      }
    }
    return { queued, fileIds };
  }

  async function ensureKeysThenQueuePads(playlistId: string): Promise<QueuedFiles> {
    try {
      await keys.ensureKeysForPlaylist(playlistId);
      await stock.ready();
      return await queueItems(missingItems(playlistId));
    } catch (failure) {
      log.warn('playlists.download-missing.stock-failed', { playlistId, reason: reasonOf(failure) });
      return { queued: 0, fileIds: [] };
    }
  }

  /** However much changes while a playlist is looked through, it is looked through once more. */
  function queueInBackground(playlistId: string, reason: Reason): void {
    const running = passes.get(playlistId);
    if (running) {
      running.isDirty = true;
      return;
    }
    const pass = { isDirty: true };
    passes.set(playlistId, pass);
    later(async () => {
      while (pass.isDirty) {
        pass.isDirty = false;
        const { queued } = await ensureKeysThenQueuePads(playlistId);
        if (queued > 0) log.event('playlists.pads.queued', { playlistId, reason, queued });
      }
      passes.delete(playlistId);
    });
  }

  /** Another bed is worth its pads where an automatic pad leaves its slide, or leads into a slideshow in a key of its own. */
  function isHeardInPad(before: SlideRecord, { id, playlistId, layers }: SlideRecord): boolean {
    const bed = bedSoundOf(layers);
    if (!bed || bed.identity === bedSoundOf(before.layers)?.identity) return false;
    const padsAfter = playlists
      .getTransitionsByPlaylist(playlistId)
      .flatMap(({ type, fromSlideId }) => (type === 'auto_pad' ? fromSlideId : []));
    if (padsAfter.includes(id)) return true;
    if (!bed.isFile || padsAfter.length === 0) return false;
    const topLevel = playlists.getSlides(playlistId).filter(({ groupId }) => groupId === null);
    const previous = topLevel[topLevel.findIndex((slide) => slide.id === id) - 1];
    return previous !== undefined && padsAfter.includes(previous.id);
  }

  async function askForSongPad(key: string): Promise<void> {
    try {
      const item = missingPadItem(key);
      if (item === 'unread') owed.add(key);
      else owed.delete(key);
      if (item === null || item === 'unread') return;
      const { queued } = await queueItems([item]);
      if (queued > 0) log.event('playback.song-pad.queued', { key });
    } catch (failure) {
      log.warn('playback.song-pad.queue-failed', { key, reason: reasonOf(failure) });
    }
  }

  return {
    ensureKeysThenQueuePads,
    onSlidesChanged(change) {
      if (change.kind === 'connector-set') {
        if (change.type === 'auto_pad') queueInBackground(change.playlistId, 'transition-set');
      } else if (change.kind === 'slide-rewritten') {
        if (isHeardInPad(change.before, change.after)) queueInBackground(change.after.playlistId, 'bed-changed');
      } else queueInBackground(change.playlistId, REASONS[change.kind]);
    },
    onSongLanded(songId) {
      const playlistIds = new Set(playlists.getSongSlides(songId).map(({ playlistId }) => playlistId));
      for (const playlistId of playlistIds) queueInBackground(playlistId, 'song-landed');
    },
    async queueSongPad(key) {
      await stock.ready();
      await askForSongPad(key);
    },
    async askOwedSongPads() {
      if (owed.size === 0) return;
      // The network has only just come back, whenever the library was last asked in vain.
      await stock.ready({ now: true });
      for (const key of [...owed]) await askForSongPad(key);
    },
  };
}
