/*
 * Puts new slides into a playlist: files, cards and slideshows. Each goes through one shared path
 * that checks the playlist, stores the slide within a transaction, reconciles the order where
 * needed and reads the slide back. A song's package is the exception and is handed over to the
 * songs port whole. A slide for a file takes further steps inside the same transaction, among them
 * its timing within a slideshow and its starting vocal level.
 */
import { isVocalGated } from '../../../shared/files/access-type';
import type { Columns, StoreLook } from '../../../shared/ipc/playlists';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import { defaultTiming } from '../../../shared/slides/default-timing';
import { TEXT_KEYS } from '../../../shared/slides/document';
import type { ServiceRole } from '../../../shared/slides/service-role';
import { clampLevel } from '../../../shared/values/clamp-level';
import { nonEmptyString, numberOrNull, textOrNull } from '../../../shared/values/json';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { OrderUpkeep } from '../order/order-upkeep';
import type { PlaylistsGround, SongsInPlaylists } from '../ports';
import type { ReportSlidesChanged } from '../reports/slide-changes';
import { projectSlide } from '../rows/slide-row';
import { vocalLevelColumns } from '../save/levels';
import { existingSlide } from './existing-slide';
import type { UpdateSlide } from './slide-settings';

/** Each answers the slide as it is stored; one without a position comes last. */
export interface SlideAdditions {
  /** A slide that plays a file; a song's package makes a song slide. */
  addSlide(
    playlistId: string,
    fileId: string,
    position?: number | null,
    groupId?: string | null,
    options?: AddOptions & { readonly look?: StoreLook | null },
  ): LegacySlideRow;
  /** A colour, a text, or a text over a colour. */
  addBackgroundSlide(playlistId: string, data: Columns, options?: AddOptions): LegacySlideRow;
  /** A slideshow without slides. */
  addSlideshow(playlistId: string, data: Columns, options?: AddOptions): LegacySlideRow;
}

export interface AddOptions {
  readonly serviceRole?: ServiceRole | null;
}

export interface SlideAdditionPorts extends Pick<PlaylistsGround, 'playlists' | 'files' | 'markFileUsed' | 'transact'> {
  readonly songs: Pick<SongsInPlaylists, 'isSongDownload' | 'addSongDownload'>;
  readonly reconcilePlaylistOrder: OrderUpkeep['reconcilePlaylistOrder'];
  /**
   * Used to store the vocal level of a slide just added, so that it takes the same path as a later
   * change of settings.
   */
  readonly updateSlide: UpdateSlide;
  readonly reportSlidesChanged: ReportSlidesChanged;
  /** The level, from 0 to 1, at which the vocals of new media play; null as recorded. */
  readonly defaultRightChannelLevel: () => number | null;
}

/** How long a card stands that is given no length. */
const CARD_SECONDS = 30;

export function createSlideAdditions(ports: SlideAdditionPorts): SlideAdditions {
  const { playlists, files, transact, songs, reconcilePlaylistOrder, updateSlide, reportSlidesChanged } = ports;

  /** All of an addition is stored, or none of it. */
  function adding(playlistId: string, add: () => SlideRecord): LegacySlideRow {
    // Checked before the transaction opens, so that a missing playlist fails before `add` has
    // written anything.
    if (!playlists.getById(playlistId)) throw new Error('Playlist not found');
    return transact(() => {
      // The group is taken from the stored record, not from the request, and decides alone whether
      // the order is reconciled.
      const { id, groupId } = add();
      // A slideshow's own slide leaves the order of the others alone.
      if (groupId === null) reconcilePlaylistOrder(playlistId);
      // Read again rather than taken from `add`: the timing, the vocal level and the reconciled
      // order may all have been written after that record was made.
      return projectSlide(existingSlide(playlists, id));
    });
  }

  /** What has no vocals apart gets no level of them. */
  function seedRightChannel(slideId: string, fileId: string): void {
    const level = ports.defaultRightChannelLevel();
    const file = files.getById(fileId);
    // A level of null leaves the slide as it was recorded. A level of 0 is a real one and passes,
    // which is why the test is against null and not for a falsy value.
    if (level === null || !file || isVocalGated(file.accessType, file.productId)) return;
    if (file.mediaType === 'audio' || file.mediaType === 'video') {
      // The slide must be stored by now, since `updateSlide` looks it up by id and fails when it
      // finds none. Its own transaction call then runs within the one that `adding` opened.
      updateSlide(slideId, vocalLevelColumns(clampLevel(level)));
    }
  }

  return {
    addSlide(playlistId, fileId, position = null, groupId = null, { serviceRole = null, look = null } = {}) {
      // The playlist is looked up first so that a missing one falls through to `adding` and fails
      // there with the same words as for any other file.
      if (playlists.getById(playlistId) && songs.isSongDownload(fileId)) {
        // Returns past `adding`, so none of the steps below run for a song. This is also the one
        // place where `look` is used; for other files it has no effect.
        return songs.addSongDownload(playlistId, fileId, position, { groupId, serviceRole, look });
      }
      return adding(playlistId, () => {
        // Thrown before the first write of this addition.
        if (!files.getById(fileId)) throw new Error('File not found');
        const slide = playlists.addSlide({ playlistId, fileId, position, groupId, serviceRole });
        ports.markFileUsed(fileId);
        if (groupId !== null) {
          // The default timing is worked out from the layers the stored slide came back with, so
          // it can only be set after the insert.
          playlists.patchSlideLayers(slide.id, { timing: defaultTiming(slide.layers, { isChild: true }) });
        }
        // Comes after the timing, because `updateSlide` reads the stored layers and may replace
        // the whole document; it has to start from layers that already hold the timing.
        seedRightChannel(slide.id, fileId);
        reportSlidesChanged({ kind: 'slide-added', playlistId });
        // This record is from before the timing and level were set. That does no harm, as `adding`
        // takes only its id and group and reads the rest anew.
        return slide;
      });
    },
    addBackgroundSlide(playlistId, data, { serviceRole = null } = {}) {
      // Keeps the text keys that are present, null ones included. They count only when
      // `text_content` isn't empty: with a colour and an empty `text_content`, the card is stored
      // with null for its text, whatever the other text keys say.
      const text = TEXT_KEYS.flatMap((key) => (data[key] === undefined ? [] : [[key, data[key]]]));
      // A `group_id` in the data puts the card into that slideshow, and the playlist's order is
      // then left alone. The length falls back to 30 seconds only when it reads as null.
      return adding(playlistId, () =>
        playlists.addBackgroundSlide({
          playlistId,
          position: numberOrNull(data.position),
          groupId: textOrNull(data.group_id),
          serviceRole,
          customTitle: textOrNull(data.title),
          color: textOrNull(data.color),
          text: nonEmptyString(data.text_content) ? Object.fromEntries(text) : null,
          frameDurationSeconds: numberOrNull(data.duration) ?? CARD_SECONDS,
        }),
      );
    },
    // Takes no group from the data, unlike a card, so a `group_id` given here is ignored.
    addSlideshow: (playlistId, data, { serviceRole = null } = {}) =>
      adding(playlistId, () =>
        playlists.addGroupSlide({
          playlistId,
          position: numberOrNull(data.position),
          serviceRole,
          customTitle: textOrNull(data.title),
          presenterNotes: textOrNull(data.presenter_notes),
        }),
      ),
  };
}
