/*
 * Moves a slide's picture, video or colour behind a sound, and moves it back to the front when the
 * sound is taken off. Both directions work on the legacy columns: they project the stored
 * document, build a set of changed cells and hand that to writeLegacyColumns. The checks all come
 * before the write, so a refused slide stays as it was.
 */
import { PLAYLIST_RULES_COPY } from '../../../shared/customer-copy/playlists';
import type { LegacySlideRow } from '../../../shared/playlists/playlist-rows';
import type { LegacyCells } from '../../../shared/slides/legacy/columns';
import { project } from '../../../shared/slides/legacy/project';
import { nonEmptyString } from '../../../shared/values/json';
import { projectSlide } from '../rows/slide-row';
import { existingSlide } from '../slides/existing-slide';
import { MEDIA_SETTINGS_RESET, STILL_SECONDS } from './media-settings';
import { ownVisualOf } from './own-visual';
import type { ConversionPorts } from './ports';

/** A picture or colour gets a sound, behind which it then stands, and loses it again. */
export interface AudioOverPicture {
  rearrangeSlideToAudio(slideId: string, audioFileId: string): LegacySlideRow;
  removeAudioFromSlide(slideId: string): LegacySlideRow;
}

export function createAudioOverPicture(ports: ConversionPorts): AudioOverPicture {
  const { playlists, files, writeLegacyColumns, log, reportSlidesChanged } = ports;

  return {
    rearrangeSlideToAudio(slideId, audioFileId) {
      const slide = existingSlide(playlists, slideId);
      if (slide.groupId !== null) throw new Error(PLAYLIST_RULES_COPY.audioOnSlideshowChild);
      const columns = project(slide.layers);
      const visual = ownVisualOf(columns, files);
      if (!visual) throw new Error('Only image, video and colour slides can have audio added');
      const audio = files.getById(audioFileId);
      if (!audio) throw new Error('Audio file not found');
      if (audio.mediaType !== 'audio') throw new Error('Selected file is not an audio file');

      // The visual moves to the audio_background columns and the sound takes its place in file_id.
      // An image hall with fit cover becomes audio_background_id hall with
      // audio_background_image_fit cover, while image_fit itself goes to contain. The media
      // settings are reset because they described the old file.
      const changes: Partial<LegacyCells> = {
        ...MEDIA_SETTINGS_RESET,
        slide_type: 'media',
        file_id: audioFileId,
        background_color: null,
        image_fit: 'contain',
        audio_background_type: visual.kind,
        audio_background_id: visual.kind === 'color' ? visual.color : visual.file_id,
        audio_background_image_fit: columns.image_fit || 'contain',
        frame_duration_seconds: null,
      };
      const changed = writeLegacyColumns(slide, changes, { mediaType: 'audio', authoredTiming: false });
      log.event('playlists.slide.rearranged-to-audio', { slideId, audioFileId, visualType: visual.kind });
      reportSlidesChanged({ kind: 'audio-added', playlistId: slide.playlistId });
      return projectSlide(changed);
    },

    removeAudioFromSlide(slideId) {
      const slide = existingSlide(playlists, slideId);
      const { audio_background_type: type, audio_background_id: id, ...columns } = project(slide.layers);
      // A bed is told in the same columns, and is no picture to keep.
      const isColour = type === 'color';
      const hasVisual = isColour || type === 'image' || type === 'video';
      // The id column holds a colour value or a file id, depending on the type, so an empty one
      // leaves nothing to bring forward in either case.
      if (!hasVisual || !nonEmptyString(id)) throw new Error('This slide has no visual to keep');
      // A colour has no file, so the look-up and the check after it are for pictures and videos.
      const file = isColour ? null : files.getById(id);
      if (!isColour && !file) throw new Error('Background file not found');

      // The way back. Type color with id #000000 gives a background slide of that colour, without
      // a file and lasting 30 seconds; type image with id hall gives a media slide whose file is
      // hall. The fit returns from the backdrop column to image_fit.
      const changes: Partial<LegacyCells> = {
        ...MEDIA_SETTINGS_RESET,
        slide_type: isColour ? 'background' : 'media',
        file_id: isColour ? null : id,
        background_color: isColour ? id : null,
        image_fit: columns.audio_background_image_fit || 'contain',
        audio_background_type: null,
        audio_background_id: null,
        audio_background_image_fit: 'cover',
        frame_duration_seconds: isColour ? STILL_SECONDS : null,
      };
      // Null for a colour, which matches the null file_id above.
      const mediaType = file?.mediaType ?? null;
      const changed = writeLegacyColumns(slide, changes, { mediaType, authoredTiming: false });
      log.event('playlists.slide.audio-removed', { slideId, promoted: type });
      return projectSlide(changed);
    },
  };
}
