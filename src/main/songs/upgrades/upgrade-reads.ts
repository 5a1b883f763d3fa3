/*
 * Works out what can be told about song upgrades from the stored upgrades, the videos that are
 * here, the place of each package and the slides that play the videos. Nothing is changed or
 * remembered here, so each answer reflects the moment of the call. A stored upgrade that was
 * completed decides a song's state first, and only without one do its videos and the store's
 * listing count. Trims are traced from video files to slides, and from there to the titles of
 * their playlists.
 */
import type { SongUpgradeCandidate, SongUpgradeState, TrimmedSong } from '../../../shared/ipc/songs';
import { isTrimmed } from '../../../shared/songs/upgrade/carried-settings';
import { undoEnds } from '../../../shared/songs/upgrade/undo-window';
import type { SongUpgrade } from '../../db/songs/song-upgrade-repository';
import { songCanReplace } from '../views/placement';
import type { UpgradePorts } from './ports';
import { byVariant, type SongAsVideo, type SongsAsVideo } from './songs-as-video';

/** Which songs can be upgraded, and what that would cost. */
export interface UpgradeReads {
  state(productId: string, variantId: string): SongUpgradeState;
  /** By title. */
  candidates(): readonly SongUpgradeCandidate[];
  /** The playlists where upgrading the song loses a slide's trim. */
  playlistsLosingTrim(productId: string): readonly string[];
  /**
   * Covers only songs that are candidates now and have at least one such playlist.
   */
  trimmedSongs(): readonly TrimmedSong[];
  /** How many songs are being upgraded. */
  underWay(): number;
  /** The songs to ask the store about, before anybody is told how many can be upgraded. */
  songsToCheck(): readonly { readonly productId: string; readonly variantId: string }[];
}

/** The upgrades of a product by their looks. */
export const upgradesOf = (upgrades: readonly SongUpgrade[], productId: string): SongUpgrade[] =>
  upgrades.filter((upgrade) => upgrade.productId === productId).sort(byVariant);

/** A song's upgrade as seen from a look that may not be here itself. */
export const seenFrom = (ofSong: readonly SongUpgrade[], variantId: string): SongUpgrade | null =>
  ofSong.find((upgrade) => upgrade.variantId === variantId) ?? ofSong[0] ?? null;

/**
 * A day. Details written exactly this long ago still count as fresh.
 */
const DETAIL_FRESH_SECONDS = 86_400;
/**
 * Puts "Item 9" before "Item 10", and treats titles that differ only in case or accents as equal.
 */
const byTitle = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }).compare;

export function createUpgradeReads(ports: UpgradePorts, held: SongsAsVideo, nowSec: () => number): UpgradeReads {
  const { upgrades, playlists, projectSlide, listsSongPackage, detailWrittenAt } = ports;

  const isWaiting = ({ upgradedAt }: SongUpgrade) => upgradedAt === null;
  // A stuck or gone package doesn't count, so a request left waiting for one doesn't keep its song
  // from being offered again.
  const isHereOrComing = (productId: string) => ['landed', 'coming'].includes(held.packageOf(productId).kind);
  // One waiting look is enough, since all looks of a song share the package.
  const isUnderWay = (ofSong: readonly SongUpgrade[], productId: string) =>
    ofSong.some(isWaiting) && isHereOrComing(productId);

  function playlistsTrimming(videoFileIds: readonly string[]): string[] {
    // A slide that can't become a song keeps its video and therefore its trim, so only replaceable
    // ones count.
    const trimmed = videoFileIds.flatMap(playlists.getSlidesPlaying).filter((slide) => {
      const row = projectSlide(slide);
      return songCanReplace(row) && isTrimmed({ ...row });
    });
    // Duplicates go twice: several slides may be in one playlist, and several playlists may share
    // a title. A playlist that isn't found, or has an empty title, adds nothing.
    const playlistIds = [...new Set(trimmed.map(({ playlistId }) => playlistId))];
    return [...new Set(playlistIds.flatMap((id) => playlists.getById(id)?.title || []))].sort(byTitle);
  }

  /** The look that lists the package stands for its song. */
  function candidateOf(
    { productId, title, looks }: SongAsVideo,
    ofSong: readonly SongUpgrade[],
  ): SongUpgradeCandidate[] {
    // Looks are in order of their variants, so the first match is the same on each call. With
    // `motion` and `standard` both listing the package, `motion` stands for the song.
    const look = looks.find(({ variantId }) => listsSongPackage(productId, variantId));
    if (!look || isUnderWay(ofSong, productId)) return [];
    const { variantId } = look;
    // Holds until the upgrade's row is deleted, so also after the undo window has ended.
    const isUpgraded = ofSong.some((upgrade) => upgrade.variantId === variantId && !isWaiting(upgrade));
    // The videos are those of all looks, not just the one named, because an upgrade takes them
    // all. Sorting is done on the new array from `videosOf`, so `looks` stays as it was.
    return isUpgraded ? [] : [{ productId, variantId, title, videoFileIds: videosOf(looks).sort() }];
  }

  function candidates(): SongUpgradeCandidate[] {
    const all = upgrades.all();
    return held
      .all()
      .flatMap((song) => candidateOf(song, upgradesOf(all, song.productId)))
      .sort((a, b) => byTitle(a.title, b.title));
  }

  return {
    state(productId, variantId) {
      const ofSong = upgradesOf(upgrades.all(), productId);
      const upgrade = seenFrom(ofSong, variantId);
      const ends = upgrade && undoEnds(upgrade);
      // Null means that there is no upgrade or that it is still waiting. At the exact second of
      // the end the song is already `unavailable`, in step with `undo`, which needs time to be
      // left.
      if (ends !== null) return ends > nowSec() ? { kind: 'upgraded', undoEnds: ends } : { kind: 'unavailable' };
      if (!held.songOf(productId) || !listsSongPackage(productId, variantId)) return { kind: 'unavailable' };
      const isUpgrading = ofSong.some(isWaiting) && held.packageOf(productId).kind === 'coming';
      return { kind: isUpgrading ? 'upgrading' : 'available' };
    },
    candidates,
    playlistsLosingTrim: (productId) => playlistsTrimming(videosOf(held.songOf(productId)?.looks ?? [])),
    trimmedSongs: () =>
      candidates()
        .map(({ title, videoFileIds }) => ({ title, playlists: playlistsTrimming(videoFileIds) }))
        .filter((song) => song.playlists.length > 0),
    underWay() {
      // A set of products, so that a song with two waiting looks counts once.
      const waiting = new Set(
        upgrades
          .all()
          .filter(isWaiting)
          .map(({ productId }) => productId),
      );
      return [...waiting].filter(isHereOrComing).length;
    },
    songsToCheck() {
      // A song with any stored upgrade, waiting or completed, isn't asked about.
      const upgrading = new Set(upgrades.all().map(({ productId }) => productId));
      // Details that were never written count as old. For example, 90,000 seconds of age is past
      // the limit of 86,400.
      const isFresh = (writtenAt: number | null) => writtenAt !== null && writtenAt >= nowSec() - DETAIL_FRESH_SECONDS;
      // One listing look settles it for the whole song. Otherwise the first look by variant is
      // asked about, so each product appears at most once.
      return held
        .all()
        .filter(({ productId }) => !upgrading.has(productId))
        .filter(({ productId, looks }) => !looks.some(({ variantId }) => listsSongPackage(productId, variantId)))
        .flatMap(({ productId, looks: [look] }) => (look ? { productId, variantId: look.variantId } : []))
        .filter(({ productId, variantId }) => !isFresh(detailWrittenAt(productId, variantId)))
        .sort((a, b) => (a.productId < b.productId ? -1 : 1));
    },
  };
}

const videosOf = (looks: SongAsVideo['looks']): string[] => looks.flatMap(({ videoFileIds }) => videoFileIds);
