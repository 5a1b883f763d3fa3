import { reasonOf } from '../../../shared/log';
import { UNDO_WINDOW_SECONDS, undoEnds } from '../../../shared/songs/upgrade/undo-window';
import type { KeptSlide, SongUpgrade } from '../../db/songs/song-upgrade-repository';
import { createAfterService, SERVICE_CHECK_MS } from '../after-service';
import { isHere, isSongPackage } from '../library/song-files';
import type { UpgradePorts } from './ports';
import { createRetiredVideos } from './retired-videos';
import { createSongsAsVideo } from './songs-as-video';
import { createUpgradeReads, seenFrom, type UpgradeReads, upgradesOf } from './upgrade-reads';

/**
 * Songs that are here as their video become multitrack songs, and their slides with them. For a week the videos are kept,
 * and all of it can be undone. Nothing but the operator's own Undo changes a slide while a service runs.
 */
export interface SongUpgrades extends UpgradeReads {
  /** Asks the store for the details of a song; false when it didn't answer. */
  checkStore(productId: string, variantId: string): Promise<boolean>;
  /**
   * Upgrades every look of the song that is here, once its package is; false when that can't be asked for now. Rejects where
   * this computer has no room.
   */
  upgrade(productId: string, variantId: string): Promise<boolean>;
  /** Answers how many slides are back; null when there is nothing to undo. */
  undo(productId: string, variantId: string): number | null;
  onFileComplete(fileId: string): void;
  /** For a launch: does what has fallen due. Never fails. */
  settle(): void;
}

export function createSongUpgrades(ports: UpgradePorts): SongUpgrades {
  const { files, upgrades, playlists, convertVideo, restoreSlide, made, transact, changed, nowMs, log } = ports;
  const nowSec = () => Math.floor(nowMs() / 1000);
  const held = createSongsAsVideo(files);
  const retired = createRetiredVideos(ports, held, nowSec);
  const afterService = createAfterService(ports, settle);

  const ofSong = (productId: string) => upgradesOf(upgrades.all(), productId);
  const waitingOf = (productId: string) => ofSong(productId).filter(({ upgradedAt }) => upgradedAt === null);
  const hasLapsed = ({ upgradedAt, requestedAt }: SongUpgrade) =>
    upgradedAt === null && nowSec() >= requestedAt + UNDO_WINDOW_SECONDS;

  /** Moves the slides that play the videos onto the look's own arrangement; answers them as they were. */
  function convertSlides({ productId, variantId, videoFileIds }: SongUpgrade, packageFileId: string): KeptSlide[] {
    const title = videoFileIds.map((fileId) => files.getById(fileId)?.variantTitle).find(Boolean) ?? '';
    const arrangement = () => made.ofLook(packageFileId, { productId, variantId, title })?.id ?? null;
    return videoFileIds
      .flatMap(playlists.getSlidesPlaying)
      .filter(({ id }) => convertVideo(id, packageFileId, 'upgraded', arrangement, nowSec()))
      .map(({ id, layers, availabilityStatus }) => ({ id, layers, availabilityStatus }));
  }

  function complete(upgrade: SongUpgrade, packageFileId: string): void {
    const { productId, variantId, videoFileIds } = upgrade;
    const slides = transact(() => {
      const kept = convertSlides(upgrade, packageFileId);
      for (const fileId of videoFileIds) files.setSuperseded(fileId, nowSec());
      upgrades.complete(productId, variantId, packageFileId, kept, nowSec());
      return kept.length;
    });
    log.event('songs.upgrade.upgraded', { productId, variantId, slides });
  }

  function completeAfterService(productId: string, packageFileId: string): void {
    if (afterService.holdsBack()) {
      log.event('songs.upgrade.waiting-for-service', { productId, variantId: null });
      return;
    }
    for (const upgrade of waitingOf(productId)) complete(upgrade, packageFileId);
    bookNext();
  }

  /** Stores what was asked for; answers whether the package is still to be fetched. */
  function request(productId: string, variantId: string): boolean {
    const song = held.songOf(productId);
    const isUpgraded = (look: string) => (upgrades.get(productId, look)?.upgradedAt ?? null) !== null;
    if (!song || isUpgraded(variantId)) return false;
    for (const look of song.looks.filter((each) => !isUpgraded(each.variantId))) {
      upgrades.request(productId, look.variantId, look.videoFileIds, nowSec());
      const videos = look.videoFileIds.length;
      log.event('songs.upgrade.requested', { productId, variantId: look.variantId, videos });
    }
    const place = held.packageOf(productId);
    if (place.kind === 'landed') completeAfterService(productId, place.fileId);
    changed();
    bookNext();
    return place.kind !== 'landed';
  }

  /** Ends an upgrade that can't be undone any more; answers whether it did. */
  function close(upgrade: SongUpgrade): boolean {
    const { productId, variantId } = upgrade;
    const place = held.packageOf(productId);
    // While the package is fetched again, its song plays nothing: the videos are still needed.
    if (place.kind !== 'landed' && place.kind !== 'gone') return false;
    transact(() => {
      // Slides that came to play the videos since, by a pull or a paste.
      if (place.kind === 'landed') convertSlides(upgrade, place.fileId);
      upgrades.delete(productId, variantId);
    });
    if (place.kind === 'gone') log.event('songs.upgrade.closed-without-package', { productId, variantId });
    return true;
  }

  /** Answers the videos whose upgrade has ended for good. */
  function settleOne(upgrade: SongUpgrade): readonly string[] {
    const { productId, variantId, videoFileIds } = upgrade;
    if (hasLapsed(upgrade)) {
      // A package that comes weeks later would lose trims that nobody remembers giving up.
      upgrades.delete(productId, variantId);
      log.event('songs.upgrade.lapsed', { productId, variantId });
      return [];
    }
    const ends = undoEnds(upgrade);
    if (ends !== null) return ends <= nowSec() && close(upgrade) ? videoFileIds : [];
    const place = held.packageOf(productId);
    if (place.kind === 'landed') complete(upgrade, place.fileId);
    return [];
  }

  function settleAll(): void {
    const all = upgrades.all();
    const closed = all.flatMap((upgrade) => {
      try {
        return settleOne(upgrade);
      } catch (failure) {
        const { productId, variantId } = upgrade;
        log.error('songs.upgrade.settle-failed', { productId, variantId, reason: reasonOf(failure) });
        return [];
      }
    });
    const areBack = retired.settle(closed);
    if (all.length > 0 || areBack) changed();
    bookNext();
  }

  function settle(): void {
    if (afterService.holdsBack()) return;
    try {
      settleAll();
    } catch (failure) {
      log.error('songs.upgrade.settle-failed', { productId: null, variantId: null, reason: reasonOf(failure) });
    }
  }

  function bookNext(): void {
    const due = upgrades
      .all()
      .map(({ upgradedAt, requestedAt }) => ((upgradedAt ?? requestedAt) + UNDO_WINDOW_SECONDS) * 1000 - nowMs());
    if (due.length > 0) afterService.book(Math.max(SERVICE_CHECK_MS, Math.min(...due)));
  }

  return {
    ...createUpgradeReads(ports, held, nowSec),
    checkStore: ports.refreshDetail,
    async upgrade(productId, variantId) {
      if (!request(productId, variantId)) return true;
      const asked = await ports.queuePackage(productId, variantId).catch((failure: unknown) => ({ failure }));
      // It may have landed while the store was asked.
      if (asked === true && ['landed', 'coming'].includes(held.packageOf(productId).kind)) {
        changed();
        return true;
      }
      for (const upgrade of waitingOf(productId)) upgrades.delete(productId, upgrade.variantId);
      log.event('songs.upgrade.not-reached', { productId, variantId });
      changed();
      if (typeof asked === 'object') throw asked.failure;
      return false;
    },
    undo(productId, variantId) {
      const isOpen = (upgrade: SongUpgrade | null) => ((upgrade && undoEnds(upgrade)) ?? 0) > nowSec();
      const all = ofSong(productId);
      if (!isOpen(seenFrom(all, variantId))) return null;
      const slides = transact(() =>
        all.filter(isOpen).reduce((count, upgrade) => {
          const packageFileId = upgrade.packageFileId ?? '';
          const kept = upgrades.keptSlides(productId, upgrade.variantId);
          const back = kept.filter((slide) => restoreSlide(slide, packageFileId));
          for (const fileId of upgrade.videoFileIds) files.setSuperseded(fileId, null);
          upgrades.delete(productId, upgrade.variantId);
          return count + back.length;
        }, 0),
      );
      log.event('songs.upgrade.undone', { productId, variantId, slides });
      changed();
      return slides;
    },
    onFileComplete(fileId) {
      const row = files.getById(fileId);
      if (!row || !isSongPackage(row) || !isHere(row)) return;
      const waiting = waitingOf(row.productId);
      if (waiting.length === 0) return;
      if (waiting.some(hasLapsed)) {
        settle();
        return;
      }
      completeAfterService(row.productId, fileId);
      changed();
    },
    settle,
  };
}
