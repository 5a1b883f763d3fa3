/*
 * Checks whether the file or song that each slide of a playlist plays is available, and turns the
 * failures into issues to show. A sweep looks at the files and stores a status on the slides; a
 * later call within the time limit reads those statuses back without looking at the disk. Both
 * ways give the same kind of list, which is then given titles and reasons. The time of the last
 * sweep is kept on the playlist and decides between them, unless the caller forces a sweep.
 */
import { UNAVAILABLE_SLIDE_COPY } from '../../../shared/customer-copy/playlists';
import { shownMediaName } from '../../../shared/files/names/media-title';
import type { contract } from '../../../shared/ipc';
import type { ResultOf } from '../../../shared/ipc/define';
import type { ValidationIssue } from '../../../shared/ipc/playlists';
import type { SlideAvailability } from '../../../shared/playlists/playlist-rows';
import { awaitedReference } from '../../../shared/slides/awaited-files';
import { project } from '../../../shared/slides/legacy/project';
import { read, type SongSlideContent } from '../../../shared/songs/slide/song-slot';
import { textOrNull } from '../../../shared/values/json';
import type { FileToCheck } from '../../db/files/reads/files-to-check';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideToCheck } from '../../db/slides/files/slides-to-check';
import type { OrderUpkeep } from '../order/order-upkeep';
import type { PlaylistsGround, SongsInPlaylists } from '../ports';
import { availabilityOf, lackingFile, reasonFor } from './availability';
import { checkFiles, type DiskCheckPorts } from './disk-check';

type Validation = ResultOf<typeof contract.playlists.validate>;

/**
 * Tells which slides of a playlist can't play, and why. It looks at the files themselves when `force` is set or when that
 * was some time ago; else it tells what was found then.
 */
export type ValidatePlaylist = (playlistId: string, force: boolean) => Validation;

export interface ValidationPorts extends DiskCheckPorts, Pick<PlaylistsGround, 'transact' | 'clock'> {
  readonly playlists: Pick<PlaylistRepository, 'getById' | 'getSlidesToCheck' | 'updateAvailability' | 'update'>;
  readonly songs: Pick<SongsInPlaylists, 'openViews'>;
  readonly openSongs: OpenSongs;
  readonly repairSlideShapesOf: OrderUpkeep['repairSlideShapesOf'];
}

/** Tells for one check whether a song is here, whichever of its downloads a slide names. */
export type OpenSongs = () => (content: SongSlideContent) => object | null;

/**
 * Counted from the last sweep: after 299 seconds its findings still serve, at 300 the files are
 * looked at again.
 */
const VALID_FOR_SEC = 300;

export function createValidation(ports: ValidationPorts): ValidatePlaylist {
  const { playlists, files, songs, openSongs, transact, clock } = ports;

  /** Nothing is looked at but the slides that were found wanting. */
  function foundBefore(slides: readonly SlideToCheck[]): UnavailableSlide[] {
    // A slide that names no file has null here and stays in the list; undefined marks one that
    // plays no file and drops out, whatever status it stores.
    const wanting = slides.flatMap((slide) => {
      const status = storedStatus(slide);
      const fileId = status === 'available' ? undefined : playedFileId(slide);
      return fileId === undefined ? [] : [{ slide, status, fileId }];
    });
    const known = files.getFilesToCheck(wanting.flatMap(({ fileId }) => fileId ?? []));
    return wanting.map(({ slide, status, fileId }) => ({ slide, status, file: known.get(fileId ?? '') ?? null }));
  }

  function sweep(slides: readonly SlideToCheck[]): UnavailableSlide[] {
    // Opened once for the whole sweep, so all its slides are judged by the same opener.
    const songFor = openSongs();
    // Kept in step with `slides`, nulls and undefined included, because the loop below finds a
    // slide's file by its index.
    const played = slides.map(playedFileId);
    const { fileOf, isOnDisk } = checkFiles(
      ports,
      played.flatMap((fileId) => fileId ?? []),
    );
    return slides.flatMap((slide, index) => {
      const fileId = played[index];
      const song = slide.layers && read(slide.layers.song);
      // A song that can be opened settles the matter, even when the file its slide names is
      // missing.
      const hasNothingToCheck = fileId === undefined || (song && songFor(song));
      // A package that is here without its song is nothing to play.
      const isHere = song ? () => false : isOnDisk;
      const file = fileOf(fileId ?? null);
      const stored = storedStatus(slide);
      // The stored status goes in as well, since a slide that names no file can keep what was
      // found of it earlier.
      const status = hasNothingToCheck ? 'available' : availabilityOf({ fileId, file }, stored, isHere);
      // Only a slide that was and still is available is skipped. One that went from 'missing' to
      // 'available' must be written, or the next unforced check would still report it.
      if (status !== 'available' || stored !== 'available') playlists.updateAvailability(slide.id, status);
      return status === 'available' ? [] : [{ slide, status, file }];
    });
  }

  function toIssues(unavailable: readonly UnavailableSlide[]): Validation {
    const viewOf = songs.openViews();
    const issues = unavailable.map(({ slide, status, file }): ValidationIssue => {
      const isSong = slide.layers !== null && read(slide.layers.song) !== null;
      // A song's download is named after nothing that the operator knows.
      const title = isSong
        ? viewOf(slide.id)?.keepsake?.title
        : shownMediaName(file?.customTitle ?? null, file?.filename ?? null);
      // The slide's own reference helps to describe what is lacking when no row does; a slide
      // without layers has none to give.
      const lacking = lackingFile(file, slide.layers && awaitedReference(slide.layers, 'primary'), status);
      return {
        slideId: slide.id,
        position: slide.position,
        title: slide.customTitle || title || UNAVAILABLE_SLIDE_COPY.untitled,
        reason: reasonFor(lacking, file),
        ...lacking,
      };
    });
    return { valid: issues.length === 0, issues };
  }

  return (playlistId, force) =>
    transact(() => {
      const playlist = playlists.getById(playlistId);
      if (!playlist) throw new Error('Playlist not found');
      const now = clock();
      const { lastValidatedAt } = playlist;
      // A playlist that was never checked has null here and is swept even without `force`.
      const isFresh = lastValidatedAt !== null && now - lastValidatedAt < VALID_FOR_SEC;
      if (!force && isFresh) return toIssues(foundBefore(playlists.getSlidesToCheck(playlistId)));
      // Comes before the slides are read, so that the sweep judges them as they are after the
      // repair.
      ports.repairSlideShapesOf(playlistId);
      const unavailable = sweep(playlists.getSlidesToCheck(playlistId));
      // Noted once the sweep is through, with the time at which it began. An unforced answer from
      // stored findings doesn't move it, so repeated calls can't put off the next sweep.
      playlists.update(playlistId, { lastValidatedAt: now });
      return toIssues(unavailable);
    });
}

interface UnavailableSlide {
  readonly slide: SlideToCheck;
  readonly status: SlideAvailability;
  readonly file: FileToCheck | null;
}

/**
 * A slide without a stored status counts as available.
 */
const storedStatus = ({ availabilityStatus }: SlideToCheck) => availabilityStatus ?? 'available';

/** The file that a slide plays, or null when it names none; undefined for a slide that plays no file of its own. */
function playedFileId({ primaryFileId, layers }: SlideToCheck): string | null | undefined {
  // Without layers there is no kind of slide to tell, so the stored file id is taken as it is.
  if (!layers) return primaryFileId;
  const { slide_type, file_id } = project(layers);
  if (slide_type === 'group' || slide_type === 'background') return undefined;
  // A song names its download inside its own layer; one that can't be read or names none gives
  // null and is still checked.
  return slide_type === 'song' ? (read(layers.song)?.fileId ?? null) : textOrNull(file_id);
}
