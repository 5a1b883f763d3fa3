import type { StoreLook } from '../../../shared/ipc/playlists';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import type { SlideDocument } from '../../../shared/slides/document';
import type { ServiceRole } from '../../../shared/slides/service-role';
import { playlistOnly } from '../../../shared/songs/slide/followed-arrangement';
import { holdsSong } from '../../../shared/songs/slide/holds-song';
import { read, type SongSlideContent } from '../../../shared/songs/slide/song-slot';
import {
  type CarriedSettings,
  carriedSettings,
  withCarriedSettings,
} from '../../../shared/songs/upgrade/carried-settings';
import { textOrNull } from '../../../shared/values/json';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { KeptSlide } from '../../db/songs/song-upgrade-repository';
import { createMadeArrangements } from '../arrangements/made-arrangements';
import { songCanGo, songCanReplace } from '../views/placement';
import { SongSlideError, type SongSlidePorts } from './ports';
import { songDocument } from './song-document';
import { type ArrivedSongs, createArrivedSongs, songToCome } from './songs-to-come';
import type { StoredSongs } from './stored-songs';

/** Songs that come onto a playlist. Each answers the slide as it is stored then. */
export interface SongPlaces extends ArrivedSongs {
  /** Without an arrangement, the song's default; without a position, the last place. */
  addSongSlide(
    playlistId: string,
    fileId: string,
    arrangementId: string | null,
    position: number | null,
  ): LegacySlideRow;
  /** Whether the file is the package of a song that this computer can play, or will once it is here. */
  isSongDownload(fileId: string): boolean;
  addSongDownload(
    playlistId: string,
    fileId: string,
    position: number | null,
    placement: SongPlacement,
  ): LegacySlideRow;
  /** Gives a slide another song; one that plays something else becomes a song slide. */
  replaceSong(slideId: string, fileId: string, arrangementId: string | null): LegacySlideRow;
  /**
   * Turns a slide that plays a song's video into the song, in its place. Answers what came over of its settings, or null
   * for a slide that has gone or can't be a song. A setting lost that nobody asked to lose has the slide ask for a review.
   * `arrangement` is asked only for a slide that becomes the song, and may make the one it answers.
   */
  convertToSong(
    slideId: string,
    packageFileId: string,
    reason: ConversionReason,
    arrangement: () => string | null,
    atSec: number,
  ): CarriedSettings | null;
  /** Undoes a conversion to the package's song; false when the slide has gone, or plays something else since. */
  restoreSlide(kept: KeptSlide, packageFileId: string): boolean;
  /** The operator has seen what a conversion lost. */
  songReviewed(slideId: string): void;
}

export interface SongPlacement {
  readonly groupId: string | null;
  readonly serviceRole: ServiceRole | null;
  /** The version of the song that it was added from in the Store. */
  readonly look: StoreLook | null;
}

export type ConversionReason = 'requested' | 'upgraded' | 'forced' | 'waiting';

export function createSongPlaces(ports: SongSlidePorts, songs: StoredSongs): SongPlaces {
  const { playlists, library, transact, projectSlide, reportSlidesChanged } = ports;
  const made = createMadeArrangements(ports);
  const { rowOf, takeArrangement } = songs;

  /** `documentOf` is called inside the transaction that stores it. */
  function addSong(playlistId: string, position: number | null, documentOf: () => SlideDocument): LegacySlideRow {
    if (!playlists.getById(playlistId)) throw new SongSlideError('playlist-not-found');
    const added = transact(() => {
      const { id } = playlists.addSlide({ playlistId, position, layers: documentOf() });
      ports.reconcilePlaylistOrder(playlistId);
      reportSlidesChanged({ kind: 'slide-added', playlistId });
      return stored(id);
    });
    return rowOf(added);
  }

  const isAwaited = (fileId: string) => library.landedSong(fileId) === null && library.isComing(fileId);

  function stored(slideId: string): SlideRecord {
    const slide = playlists.getSlide(slideId);
    if (!slide) throw new SongSlideError('not-a-song-slide');
    return slide;
  }

  /** The slide plays the song alone: nothing that was set for its file is true of the song. */
  function writeAsSong({ id }: SlideRecord, content: SongSlideContent, carried?: CarriedSettings): void {
    playlists.replaceSlideDocument(id, songDocument(content, carried));
    playlists.updateSlideMeta(id, { availabilityStatus: 'available' });
    playlists.setSongUpgradeRequested(id, null);
  }

  function becomeSong(before: SlideRecord, fileId: string, arrangementId: string | null): SlideRecord {
    const { id: slideId, playlistId } = before;
    const row = projectSlide(before);
    if (!songCanGo(row)) throw new SongSlideError('not-placeable');
    writeAsSong(before, takeArrangement(fileId, arrangementId));
    playlists.updateSlideMeta(slideId, { customTitle: null });
    playlists.setSongReset(slideId, null);
    const from = row.slide_type === 'background' ? 'colour' : row.slide_type;
    ports.log.event('playlists.slide.media-changed', {
      slideId,
      from: textOrNull(from),
      to: 'song',
      keptAudioBackground: false,
    });
    const after = stored(slideId);
    reportSlidesChanged({ kind: 'slide-rewritten', before, after });
    reportSlidesChanged({ kind: 'media-replaced', playlistId });
    return after;
  }

  return {
    addSongSlide: (playlistId, fileId, arrangementId, position) =>
      addSong(playlistId, position, () => songDocument(takeArrangement(fileId, arrangementId))),
    isSongDownload: (fileId) => library.landedSong(fileId) !== null || library.isComing(fileId),
    addSongDownload(playlistId, fileId, position, { groupId, serviceRole, look }) {
      if (groupId !== null || serviceRole !== null) throw new SongSlideError('not-placeable');
      return addSong(playlistId, position, () => {
        if (isAwaited(fileId)) return songToCome(fileId, look);
        const arrangement = look && made.ofLook(fileId, look);
        return songDocument(takeArrangement(fileId, arrangement?.id ?? null));
      });
    },
    replaceSong(slideId, fileId, arrangementId) {
      const changed = transact(() => {
        const slide = stored(slideId);
        return holdsSong(slide.layers)
          ? songs.rewriteSong(slideId, () => takeArrangement(fileId, arrangementId)).slide
          : becomeSong(slide, fileId, arrangementId);
      });
      return rowOf(changed);
    },
    convertToSong: (slideId, packageFileId, reason, arrangement, atSec) =>
      transact(() => {
        const before = playlists.getSlide(slideId);
        const row = before && projectSlide(before);
        if (!before || !row || !songCanReplace(row)) return null;
        const carried = carriedSettings({ ...row });
        const taken = takeArrangement(packageFileId, arrangement());
        writeAsSong(before, playlistOnly(taken, withCarriedSettings(taken, carried)) ?? taken, carried);
        if (reason !== 'requested' && carried.dropped.length > 0) playlists.setSongReset(slideId, atSec);
        reportSlidesChanged({ kind: 'slide-rewritten', before, after: stored(slideId) });
        return carried;
      }),
    restoreSlide: ({ id, layers, availabilityStatus }, packageFileId) =>
      transact(() => {
        const before = playlists.getSlide(id);
        if (!before || read(before.layers.song)?.fileId !== packageFileId) return false;
        playlists.replaceSlideDocument(id, layers);
        playlists.updateSlideMeta(id, { availabilityStatus });
        playlists.setSongReset(id, null);
        reportSlidesChanged({ kind: 'slide-rewritten', before, after: stored(id) });
        return true;
      }),
    songReviewed: (slideId) => playlists.setSongReset(slideId, null),
    ...createArrivedSongs(ports, songs, made),
  };
}
