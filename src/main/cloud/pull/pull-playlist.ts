/*
 * Builds the function that turns a playlist of the account into one of this computer. A call notes
 * the copy to be replaced, reads the account's playlist, applies it to the local data, fetches the
 * operator's own files and queues the other downloads. One account visit is opened at the start
 * and handed to the steps that talk to the account or queue files. Steps that a playlist can do
 * without are logged and passed over when they fail; any other failure is logged once and thrown
 * on to the caller.
 */
import type { CloudPull, CloudPullAnswer, CloudPulledFiles } from '../../../shared/ipc/cloud-sync';
import type { FieldEventsCarrying, Log } from '../../../shared/log';
import { textOrNull } from '../../../shared/values/json';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { AccountTerm, AccountVisit } from '../account/account-term';
import type { CloudPlaylist, ReadPlaylist } from '../account/cloud-playlist';
import { describeError } from '../account/describe-failure';
import type { KnownCopies } from '../account/known-copies';
import type { TellProgress } from '../account/progress';
import { whatIsMade } from '../account/what-is-made';
import type { PlaylistPayload } from '../payload/write-playlist';
import { type Queueing, queueingDuring } from '../queue/queueing';
import { queueServiceMusicDownloads } from '../queue/service-music';
import { queueStockDownloads } from '../queue/stock-items';
import { queueStoreDownloads } from '../queue/store-items';
import type { DownloadReference } from '../references/download-reference';
import { byHash, ownFilesIn, userFileRefsOf } from '../references/own-file-references';
import type { AppliedPlaylist, ApplyPayload } from './apply-payload';
import type { MyMediaPull } from './my-media';

/**
 * Covers both a full pull and a gated one, which made nothing. Failures don't come as an answer
 * here but as a thrown error.
 */
export type PulledPlaylist = Extract<CloudPullAnswer, { success: true }>;

/**
 * Makes a playlist of this computer from one of the account, and has all fetched that it needs. What fails after the
 * playlist was made leaves it, and can be asked for again.
 */
export type PullPlaylist = (wanted: Required<CloudPull>, tell: TellProgress) => Promise<PulledPlaylist>;

/**
 * A throw from `reconcileOrder`, `sweepAliases`, `queuePads` or `myMedia.adoptTitles` costs only
 * that step, since they run inside `attemptStep`. A throw from the other work ends the pull, even
 * when the playlist is already made.
 */
export interface PullPorts {
  readonly playlists: Pick<PlaylistRepository, 'getStub' | 'removeStub'>;
  readonly term: Pick<AccountTerm, 'visit'>;
  readonly readPlaylist: ReadPlaylist;
  readonly copies: KnownCopies;
  readonly applyPayload: ApplyPayload;
  /** A playlist of this computer as a save would send it. */
  write(playlistId: string): PlaylistPayload;
  readonly myMedia: MyMediaPull;
  readonly queueing: Queueing;
  /** Files of the store and its stock that the playlist knows here by name alone. */
  knownLacking(playlistId: string): readonly string[];
  requeueFiles(fileIds: readonly string[]): Promise<{ readonly queuedFileIds: readonly string[] }>;
  /** Takes over the seller's replacements of items that weren't asked for. */
  sweepAliases(itemIds: readonly string[]): Promise<unknown>;
  /** The pads that the playlist would play. */
  queuePads(playlistId: string): Promise<{ readonly fileIds: readonly string[] }>;
  reconcileOrder(playlistId: string): unknown;
  noteQueued(fileIds: readonly string[]): void;
  /** Whether the playlist is on air. */
  isPlaying(playlistId: string): boolean;
  appVersion(): string;
  readonly log: Log;
}

/**
 * Spread into the answer of a gated pull, so that its lists are there to be read, only empty.
 */
const NO_FILES: CloudPulledFiles = {
  expiredMedia: [],
  storeFileRefs: [],
  stockFileRefs: [],
  resolvedStoreRefs: [],
  queuedFileIds: [],
};

export function createPlaylistPull(ports: PullPorts): PullPlaylist {
  const { playlists, term, copies, myMedia, log } = ports;

  /** The playlist that makes way, with what is made of it now; null where there is none. */
  function findReplaced({ serverPlaylistId, mode }: Required<CloudPull>) {
    // The modes other than 'replace' get null here, which reaches `applyPayload` as a null
    // `existingPlaylistId`.
    const existing = mode === 'replace' ? copies.playlistAt(serverPlaylistId) : null;
    // `apply` compares `made` with `!==`, so it has to be a plain value that is equal for equal
    // content. A fresh object each time would have every replacement refused.
    return existing && { id: existing.id, made: whatIsMade(ports.write(existing.id)) };
  }

  /** `agreed` is the playlist as it was when the operator let it be replaced. */
  function apply(
    wanted: Required<CloudPull>,
    playlist: CloudPlaylist,
    agreed: ReturnType<typeof findReplaced>,
  ): AppliedPlaylist {
    const { mode, title, description } = wanted;
    // While the account was asked, a service may have begun, or somebody gone on working.
    const replaced = findReplaced(wanted);
    if (replaced && ports.isPlaying(replaced.id)) throw new Error('The playlist to replace is playing');
    // Also refuses when the copy came or went meanwhile, since one side is then undefined. Where
    // there was none before and is none now, both are undefined and the pull goes on.
    if (replaced?.made !== agreed?.made) throw new Error('The playlist to replace was changed');
    // Nothing is awaited between the two checks and this call, so no other work of this process
    // can start playing or change the playlist in between. An `await` added above would open that
    // gap.
    return ports.applyPayload(playlist, { mode, existingPlaylistId: replaced?.id ?? null, title, description });
  }

  /** For what a playlist can do without. */
  async function attemptStep<Answer>(
    failed: FieldEventsCarrying<{ error: string }>,
    step: () => Answer | Promise<Answer>,
  ): Promise<Answer | null> {
    try {
      // The `await` is needed: a promise returned bare would reject outside this `try` and end the
      // whole pull.
      return await step();
    } catch (failure) {
      log.warn(failed, { error: describeError(failure) });
      return null;
    }
  }

  async function queueFiles(
    playlistId: string,
    { store, stock }: { readonly store: readonly DownloadReference[]; readonly stock: readonly DownloadReference[] },
    visit: AccountVisit,
  ): Promise<readonly string[]> {
    const queueing = queueingDuring(visit, ports.queueing);
    // Asked first: what can't be queued below gets a row without a file, too.
    const lacking = ports.knownLacking(playlistId);
    // The three run one after another, each awaited before the next begins. Unlike the pads below,
    // a failure here isn't caught and ends the pull.
    const queued = [
      (await queueStoreDownloads(playlistId, store, queueing)).fileIds,
      (await queueStockDownloads(playlistId, stock, queueing)).fileIds,
      (await queueServiceMusicDownloads(playlistId, queueing)).fileIds,
    ];
    // Its result isn't used, so it can stop the pull only by throwing, here before further files
    // are queued.
    visit.assertCurrent();
    if (lacking.length > 0) queued.push((await visit.finishing(() => ports.requeueFiles(lacking))).queuedFileIds);
    const pads = await attemptStep('cloud.pull.pad-queue-failed', () =>
      visit.finishing(() => ports.queuePads(playlistId)),
    );
    // One file may be named by several of the queues, and is told once: [['a'], ['b', 'a'], []]
    // with no pads gives ['a', 'b'].
    return [...new Set([...queued.flat(), ...(pads?.fileIds ?? [])])];
  }

  async function pull(wanted: Required<CloudPull>, tell: TellProgress): Promise<PulledPlaylist> {
    const { serverPlaylistId: serverId } = wanted;
    const visit = term.visit();
    // Taken before the first `await`, so that `apply` can tell whether the copy was changed while
    // the account was being read.
    const replaced = findReplaced(wanted);
    tell({ stage: 'downloading_playlist' });
    const { playlist, needs } = await ports.readPlaylist(serverId, visit);
    // Returns before anything is written: no playlist is made, and a stub of it stays. It still
    // counts as success, with a null `playlistId` and the version that is needed.
    if (needs !== null) {
      log.event('cloud.pull.gated', { serverId, requires: needs, appVersion: ports.appVersion() });
      tell({ stage: 'done' });
      return { success: true, gated: true, minAppVersion: needs, playlistId: null, ...NO_FILES };
    }

    const { playlistId, filesToDownload, resolvedStoreRefs } = apply(wanted, playlist, replaced);
    await attemptStep('cloud.pull.reconcile-failed', () => ports.reconcileOrder(playlistId));
    // Follows the reconciling, so that the payload noted is the playlist as that step left it. A
    // duplicate stands apart from the account's playlist and isn't noted as its copy.
    if (wanted.mode !== 'duplicate') copies.note(playlistId, serverId, playlist, ports.write(playlistId));
    if (playlists.getStub(serverId)) {
      playlists.removeStub(serverId);
      log.event('cloud.pull.stub-replaced', { serverId, playlistId });
    }
    const ofType = (wantedType: string) => filesToDownload.filter(({ type }) => type === wantedType);
    const [own, store, stock] = [ofType('user_file'), ofType('store'), ofType('stock')];
    const expiredMedia = own.length > 0 ? await fetchMyMedia(playlistId, own, visit, tell) : [];
    // Goes by the whole document and not by `own`, because files that are here already need no
    // download and are missing from `own`.
    await attemptStep('cloud.pull.media-titles-failed', () => myMedia.adoptTitles(userFileRefsOf(playlist.data)));
    const queuedFileIds = await queueFiles(playlistId, { store, stock }, visit);
    visit.assertCurrent();
    const itemIds = itemsToSweep(resolvedStoreRefs, store);
    if (itemIds.length > 0) {
      await attemptStep('cloud.pull.alias-sweep-failed', () => visit.finishing(() => ports.sweepAliases(itemIds)));
    }
    tell({ stage: 'done' });

    if (queuedFileIds.length > 0) ports.noteQueued(queuedFileIds);
    // Counted for the log only; a document whose `slides` is no list counts as 0.
    const slides = Array.isArray(playlist.data.slides) ? playlist.data.slides.length : 0;
    const counts = { slides, store: store.length, stock: stock.length, expired: expiredMedia.length };
    log.event('cloud.pull.done', { serverId, playlistId, ...counts });
    const named = { expiredMedia, storeFileRefs: store, stockFileRefs: stock, resolvedStoreRefs };
    return { success: true, playlistId, ...named, queuedFileIds };
  }

  async function fetchMyMedia(
    playlistId: string,
    refs: readonly DownloadReference[],
    visit: AccountVisit,
    tell: TellProgress,
  ): Promise<readonly DownloadReference[]> {
    // Counts distinct contents, not references. Progress is told just twice, as 0 and as the
    // total, and files that have expired are included in that total.
    const total = byHash(ownFilesIn(refs)).size;
    tell({ stage: 'downloading_media', current: 0, total });
    const { expired } = await myMedia.fetchAndLink(playlistId, refs, visit);
    tell({ stage: 'downloading_media', current: total, total });
    return expired;
  }

  return async (wanted, tell) => {
    try {
      return await pull(wanted, tell);
    } catch (failure) {
      log.error('cloud.pull.failed', { serverId: wanted.serverPlaylistId, error: describeError(failure) });
      throw failure;
    }
  };
}

/** The items whose files are here; the others have just been asked about. */
function itemsToSweep(
  resolved: AppliedPlaylist['resolvedStoreRefs'],
  asked: readonly DownloadReference[],
): readonly string[] {
  // The variant goes before the product, and a reference with neither is dropped. With v1 and p2
  // resolved and v1 asked about, only p2 is left to sweep.
  const itemsOf = (refs: AppliedPlaylist['resolvedStoreRefs']) =>
    new Set(refs.flatMap((ref) => textOrNull(ref.variant_id) ?? textOrNull(ref.product_id) ?? []));
  const known = itemsOf(asked);
  return [...itemsOf(resolved)].filter((itemId) => !known.has(itemId));
}
