import type { FieldFacts, NoFacts } from '../facts';

/** The store, and what the account may have of it. */
export interface StoreEvents {
  'store.held-song.add-failed': { fileId: string; reason: string };
  'store.held-song.read-failed': { fileId: string; reason: string };
  'store.held-video.read-failed': { productId: string; reason: string };
  'store.id.missing': FieldFacts;
  'store.id.recovered': FieldFacts;
  'store.list-status.failed': { reason: string };
  'store.preview.corrupt': { fileId: string; endpoint: string };
  'store.preview.failed': { status?: number; reason: string };
  'store.preview.purge-failed': { fileId: string; reason: string };
  'store.preview.recover-failed': FieldFacts;
  'store.preview.recover-overtaken': FieldFacts;
  'store.queue.access-failed': { itemId: string; reason: string };
  'store.queue.alias-sweep-skipped': { itemId: string; reason: string };
  'store.queue.content-failed': { itemId: string; status: number | null };
  'store.queue.content-unread': { itemId: string; files: number };
  'store.queue.item-cache-failed': { productId: string; reason: string };
  'store.queue.no-access': { itemId: string; notFound: boolean; files: number };
  'store.queue.poster-cache-failed': { fileId: string; reason: string };
  'store.queue.stock-thumbnail-failed': { fileId: string; reason: string };
  'store.restamp.content-failed': { itemId: string; reason: string };
  'store.restamp.done': { items: number; restamped: number };
  'store.restamp.poster-failed': { fileId: string; reason: string };
  'store.song-list.failed': { reason: string };
  'store.stream.failed': { reason: string; status?: number | null };
  'store.view.no-store': NoFacts;
  'catalogue.item-details.failed': { itemId: string; message: string; isOffline: boolean; status: number | null };
  'catalogue.song-list.truncated': { storeId: string; pages: number };
  'content.fetch.alias-heal-failed': { itemId: string; aliases: number; error: string; code: string; reason: string };
  'access.check.failed': { itemId: string; status: number | null; reason: string };
  'access.check.not-found': { itemId: string; status: number | null };
}
