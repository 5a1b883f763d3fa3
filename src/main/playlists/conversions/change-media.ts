/*
 * Replaces the content of a slide with another file or a colour, while the slide keeps its id and
 * place. The old and the new content are each reduced to a kind, and the pair of kinds decides
 * which settings survive. Inside one transaction a name taken from the old file is cleared, a song
 * is emptied out, the new columns are written and the picked file is marked as used. The log entry
 * and the report follow once that transaction has returned.
 */
import { isUserMedia } from '../../../shared/files/access-type';
import { bearsNameOf } from '../../../shared/files/names/media-title';
import type { MediaPick } from '../../../shared/ipc/playlists';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import { AWAITED } from '../../../shared/slides/document';
import type { LegacyCells } from '../../../shared/slides/legacy/columns';
import { project } from '../../../shared/slides/legacy/project';
import { normalise } from '../../../shared/slides/normalise';
import { holdsSong } from '../../../shared/songs/slide/holds-song';
import { nonEmptyString, recordOf } from '../../../shared/values/json';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import { projectSlide } from '../rows/slide-row';
import { existingSlide } from '../slides/existing-slide';
import { MEDIA_SETTINGS_RESET, STILL_SECONDS } from './media-settings';
import type { ConversionPorts } from './ports';

/** Gives a slide other media in its place. A setting stays where the old and the new media both have it. */
export type ChangeSlideMedia = (slideId: string, pick: MediaPick) => LegacySlideRow;

export function createMediaChange(ports: ConversionPorts): ChangeSlideMedia {
  const { playlists, files, transact, writeLegacyColumns, log, reportSlidesChanged } = ports;
  const fileOf = (fileId: unknown) => (nonEmptyString(fileId) ? files.getById(fileId) : null);
  const mediaTypeOf = (fileId: unknown) => fileOf(fileId)?.mediaType || null;

  /** Whether it bears the name of its own file, which may never have come. */
  function isNamedByFile({ customTitle, layers }: SlideRecord, fileId: unknown): boolean {
    // The file may have a row here or be known just from what the document still awaits, so both
    // places are consulted. Names of files that are not the user's own are left alone.
    const file = fileOf(fileId);
    const awaited = recordOf(recordOf(layers[AWAITED]).primary);
    return (
      (awaited.type === 'user_file' && bearsNameOf(customTitle, awaited)) ||
      (isUserMedia(file?.accessType) &&
        bearsNameOf(customTitle, { filename: file?.filename, title: file?.customTitle }))
    );
  }

  return (slideId, pick) => {
    const slide = existingSlide(playlists, slideId);
    // Checked before the transaction, so an unknown file changes nothing.
    if (pick.kind === 'file' && !files.getById(pick.fileId)) throw new Error('File not found');
    const columns = project(slide.layers);
    // A slide without a known file gives null, which counts as neither still nor timed, so its
    // settings start afresh.
    const from = columns.slide_type === 'background' ? 'colour' : mediaTypeOf(columns.file_id);
    const mediaType = pick.kind === 'file' ? mediaTypeOf(pick.fileId) : null;
    const to = pick.kind === 'file' ? mediaType : 'colour';
    // Read from the slide as it was, since takeSongOff empties the document before the log entry
    // is written.
    const isSong = holdsSong(slide.layers);
    const keepsLength = isStill(from) && isStill(to);

    const changed = transact(() => {
      if (isNamedByFile(slide, columns.file_id)) playlists.updateSlideMeta(slideId, { customTitle: null });
      // The new columns must go onto the emptied record; written over the old one, they would meet
      // the song's document again.
      const blank = isSong ? takeSongOff(playlists, slide) : slide;
      const changes = { ...contentOf(pick), ...settingsAfter(columns, from, to, slide.groupId !== null) };
      // The authoredTiming flag is left out altogether when a still replaces a still, and is false
      // in all other cases.
      const stored = writeLegacyColumns(blank, changes, {
        mediaType,
        ...(!keepsLength && { authoredTiming: false }),
      });
      if (pick.kind === 'file') ports.markFileUsed(pick.fileId);
      return stored;
    });
    const keptAudioBackground = from === 'audio' && to === 'audio';
    log.event('playlists.slide.media-changed', { slideId, from: isSong ? 'song' : from, to, keptAudioBackground });
    reportSlidesChanged({ kind: 'media-replaced', playlistId: slide.playlistId });
    return projectSlide(changed);
  };
}

/** Empties a song slide for other media to fill. Called inside the transaction that does. */
function takeSongOff(playlists: PlaylistRepository, { id }: SlideRecord): SlideRecord {
  // The reset mark, the upgrade request and the title belong to the song and are cleared with it,
  // and the document is replaced by an empty normalised one. The record returned is the one to
  // write onto.
  playlists.setSongReset(id, null);
  playlists.setSongUpgradeRequested(id, null);
  playlists.updateSlideMeta(id, { customTitle: null });
  const blank = playlists.replaceSlideDocument(id, normalise({}));
  if (!blank) throw new Error('Slide not found');
  return blank;
}

type Content = string | null;

const isStill = (content: Content) => content === 'image' || content === 'colour';
const isTimed = (content: Content) => content === 'audio' || content === 'video';

function contentOf(pick: MediaPick): Partial<LegacyCells> {
  return pick.kind === 'file'
    ? { slide_type: 'media', file_id: pick.fileId, background_color: null }
    : { slide_type: 'background', file_id: null, background_color: pick.colour };
}

/**
 * Settings survive when both kinds share them. Audio to audio keeps volume, start and backdrop but
 * loses the key; audio to image resets them. On hold_until_advanced, a slide in a slideshow gets
 * 0, still to still keeps its value, and a still that replaces anything else gets 1.
 */
function settingsAfter(columns: LegacyCells, from: Content, to: Content, isChild: boolean): Partial<LegacyCells> {
  const both = (has: (content: Content) => boolean) => has(from) && has(to);
  // An image of 12 seconds changed to a colour stays at 12. A stored length of null or 0 falls
  // through to 30.
  const seconds = (both(isStill) && columns.frame_duration_seconds) || STILL_SECONDS;
  // When true, the backdrop columns are left out of the changes, so the picture behind the old
  // sound stays behind the new one.
  const keepsBackdrop = from === 'audio' && to === 'audio';
  return {
    // Another file is in another key, whatever else it keeps.
    ...(both(isTimed) ? { music_key: null } : MEDIA_SETTINGS_RESET),
    image_fit: (from === 'image' && to === 'image' && columns.image_fit) || 'contain',
    frame_duration_seconds: isStill(to) ? seconds : null,
    hold_until_advanced: isChild ? 0 : both(isStill) ? (columns.hold_until_advanced ?? 0) : isStill(to) ? 1 : 0,
    ...(!keepsBackdrop && {
      audio_background_type: null,
      audio_background_id: null,
      audio_background_image_fit: 'cover',
    }),
  };
}
