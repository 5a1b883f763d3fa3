import { selectSongPacks } from '../../../shared/files/song-packs';
import type { StoreFile } from '../../../shared/ipc/catalogue';
import { reasonOf } from '../../../shared/log';
import type { ProblemDetail } from '../../../shared/network/problem-detail';
import { type ItemContent, mergeFilesWithAccess } from '../../../shared/store/item-content';
import {
  accessDeniedProblem,
  buildContentRemovedProblem,
  isContentRemovedProblem,
} from '../../../shared/store/refusals';
import { type JsonRecord, recordOf, textOrNull } from '../../../shared/values/json';
import type { CatalogueCacheRepository } from '../../db/caches/catalogue-cache-repository';
import type { SongVariant } from '../songs/song-packages';
import { type QueueDownloads, storeItemOf } from '../store-item';
import type { FileRows } from './file-rows';
import { createPullReader, type Pull, type PullReaderPorts, type StoreItemRequest } from './read-pull';

/**
 * Brings the files of the store that a playlist of the account names to this computer. Every file gets a row and every
 * slide its link, whatever the service answers, so that what is missing is shown and can be asked for again.
 */
export interface StoreQueue<Reference> {
  /** Answers how many downloads were started, and every file to wait for. */
  queueItem(
    request: StoreItemRequest<Reference>,
  ): Promise<{ readonly queued: number; readonly fileIds: readonly string[] }>;
  /** Takes over the seller's replacements of items that weren't asked for. */
  sweepAliases(itemIds: readonly string[]): Promise<void>;
  /** Answers the file's id; null for a reference without one. */
  createStockStub(request: {
    readonly playlistId: string | null;
    readonly ref: Reference;
    readonly catalogueItem: JsonRecord | null;
  }): Promise<string | null>;
}

export interface StoreQueuePorts<Reference> extends PullReaderPorts {
  readonly downloads: QueueDownloads & {
    reportPermanentFailure(file: FailedFile, problem: ProblemDetail | null): void;
  };
  readonly rows: FileRows;
  readonly catalogue: Pick<CatalogueCacheRepository, 'registerItem'>;
  readonly library: { cacheContent(content: ItemContent, itemId: string, grants: readonly unknown[] | null): void };
  readonly songVideos: SongVideos<Reference>;
  link(request: { readonly playlistId: string; readonly ref: Reference; readonly fileId: string }): void;
}

interface FailedFile {
  readonly fileId: string;
  readonly productId: string;
  readonly variantId: string | null;
}

/** Videos that playlists of earlier releases name, whose slides take the song's package instead. */
export interface SongVideos<Reference> {
  /** The files that needn't be fetched. */
  routedVideos(song: SongVariant, playlistId: string, refs: readonly Reference[]): ReadonlySet<string>;
  /** Answers what is on its way; null when the package can't be had. */
  queuePackage(song: SongVariant): Promise<readonly string[] | null>;
}

export function createStoreQueue<Reference extends Readonly<Record<string, unknown>>>(
  ports: StoreQueuePorts<Reference>,
): StoreQueue<Reference> {
  const { content, downloads, aliases, rows, catalogue, library, songVideos, link, log } = ports;
  const readPull = createPullReader<Reference>(ports);

  function linkAll({ request: { playlistId }, named, rowItem }: Pull<Reference>): void {
    for (const { ref, fileId } of named) {
      rows.ensureStoreRow(fileId, rowItem);
      link({ playlistId, ref, fileId });
    }
  }

  /** What is known of the item helps to show it; a pull goes on without. */
  function keepItem({ request, content: item, access: { files } }: Pull<Reference>, withDocument: boolean): void {
    if (!item) return;
    const { productId, variantId, itemId } = request;
    try {
      catalogue.registerItem({
        productId,
        variantId,
        description: textOrNull(recordOf(item.product).description),
        thumbnailUrl: textOrNull(item.thumbnail),
        totalFiles: item.files?.length ?? null,
      });
      if (withDocument) library.cacheContent(item, itemId, files.length > 0 ? files : null);
    } catch (failure) {
      log.warn('store.queue.item-cache-failed', { productId, reason: reasonOf(failure) });
    }
  }

  async function fetchPosters({ named, content: item }: Pull<Reference>): Promise<void> {
    if (!item) return;
    for (const fileId of idsOf(named)) {
      await rows.fetchPoster(fileId, item).catch((failure) => {
        log.warn('store.queue.poster-cache-failed', { fileId, reason: reasonOf(failure) });
      });
    }
  }

  const fail = ({ request: { productId, variantId } }: Pull<Reference>, fileId: string, problem: ProblemDetail) =>
    downloads.reportPermanentFailure({ fileId, productId, variantId }, problem);

  /** Withdrawn files are told one by one, a refusal once, however many files the item has. */
  function refuse(pull: Pull<Reference>): void {
    const { named, content: item, access: answer } = pull;
    const notFound = answer.notFound || pull.isGone;
    const denial = accessDeniedProblem(answer.reason);
    let denied: string | null = null;
    for (const fileId of idsOf(named)) {
      const isListed = item?.files?.some(({ id }) => id === fileId) ?? true;
      const removed = notFound ? 'item' : isListed ? null : 'file';
      const problem = removed ? buildContentRemovedProblem(removed, answer.reason) : denial;
      if (problem && isContentRemovedProblem(problem)) fail(pull, fileId, problem);
      else denied ??= fileId;
    }
    if (denial && denied !== null) fail(pull, denied, denial);
    const { itemId } = pull.request;
    log.event('store.queue.no-access', { itemId, notFound: answer.notFound, files: named.length });
  }

  /** A package and other files are asked for apart: together, the package would stand for them. */
  async function download(pull: Pull<Reference>, files: readonly StoreFile[]): Promise<number> {
    const { productId, variantId } = pull.request;
    const { others } = selectSongPacks(files);
    const packs = files.filter((file) => !others.includes(file));
    let added = 0;
    for (const some of [packs, others]) {
      if (some.length === 0) continue;
      const item = storeItemOf(productId, variantId, pull.content);
      added += (await downloads.queueDownload(item, some, 0, pull.rowItem.grant)).addedCount ?? 0;
    }
    return added;
  }

  function songOf(
    { request, content: item, rowItem }: Pull<Reference>,
    files: readonly StoreFile[],
  ): SongVariant | null {
    const variantId = textOrNull(recordOf(item?.variant).id) ?? request.variantId;
    return variantId === null
      ? null
      : { item: storeItemOf(request.productId, variantId, item), files, grant: rowItem.grant };
  }

  /** Answers how many downloads were started, with the packages that come in place of videos. */
  async function fetchFiles(pull: Pull<Reference>): Promise<{ queued: number; packages: readonly string[] }> {
    const { request, named, content: item, access: answer } = pull;
    const files = mergeFilesWithAccess(item?.files ?? null, answer.files);
    const song = songOf(pull, files);
    const refs = named.map(({ ref }) => ref);
    const routed = song && songVideos.routedVideos(song, request.playlistId, refs);
    const wanted = idsOf(named);
    const listed = files.filter(({ id }) => wanted.some((fileId) => fileId === id));
    const videos = listed.filter(({ id }) => routed?.has(textOrNull(id) ?? ''));

    let queued = await download(
      pull,
      listed.filter((file) => !videos.includes(file)),
    );
    // Their slides look for the song by its version.
    for (const { id } of videos) rows.ensureStoreRow(String(id), { ...pull.rowItem, ...song?.item });
    linkAll(pull);
    const problem = buildContentRemovedProblem(pull.isGone ? 'item' : 'file');
    for (const fileId of wanted) if (!listed.some(({ id }) => id === fileId)) fail(pull, fileId, problem);

    if (!song || videos.length === 0) return { queued, packages: [] };
    const packages = await songVideos.queuePackage(song);
    if (packages === null) queued += await download(pull, videos);
    return { queued: queued + (packages?.length ?? 0), packages: packages ?? [] };
  }

  return {
    async queueItem(request) {
      const pull = await readPull(request);
      const fileIds = idsOf(pull.named);
      const nothing = { queued: 0, fileIds };
      const mayFetch = pull.access.hasAccess && (pull.content?.files || pull.isGone);
      keepItem(pull, request.hydrateOnly || Boolean(mayFetch));
      if (!request.hydrateOnly && mayFetch) {
        const { queued, packages } = await fetchFiles(pull);
        return { queued, fileIds: [...new Set([...fileIds, ...packages])] };
      }
      linkAll(pull);
      if (request.hydrateOnly) await fetchPosters(pull);
      else if (!pull.access.hasAccess) refuse(pull);
      else log.warn('store.queue.content-unread', { itemId: request.itemId, files: pull.named.length });
      return nothing;
    },
    async sweepAliases(itemIds) {
      for (const itemId of itemIds.filter((id) => id !== '')) {
        try {
          const { file_aliases } = await content.fetchContent(itemId);
          if (file_aliases) await aliases.apply(file_aliases, { source: 'cloud-pull-sweep' });
        } catch (failure) {
          log.warn('store.queue.alias-sweep-skipped', { itemId, reason: reasonOf(failure) });
        }
      }
    },
    async createStockStub({ playlistId, ref, catalogueItem }) {
      const fileId = textOrNull(ref.file_id);
      if (fileId === null) return null;
      await rows.ensureStockRow(fileId, ref, catalogueItem);
      if (playlistId !== null) link({ playlistId, ref, fileId });
      return fileId;
    },
  };
}

const idsOf = (named: readonly { readonly fileId: string }[]): readonly string[] => [
  ...new Set(named.map(({ fileId }) => fileId)),
];
