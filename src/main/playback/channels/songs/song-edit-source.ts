import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { arrangementContentOf } from '../../../../shared/songs/slide/edited-content';
import { songEditPreviewSlideId } from '../../../../shared/songs/slide/unstored-slide-ids';
import { nonEmptyString, recordOf } from '../../../../shared/values/json';
import type { PlaybackChannelPorts } from '../ports';

/** The song that the Song Editor is open on. */
export interface SongEditSource {
  /** The slide's id, the arrangement's, or the song's. */
  readonly itemId: string;
  /** The song as edited, under an id of its own: nothing that the player does is stored. Throws for an unreadable edit. */
  prepare(): PreparedSlide | null;
}

/** Null when the editor names no song. */
export function songEditPreparer(
  { loader, arrangements }: Pick<PlaybackChannelPorts, 'loader' | 'arrangements'>,
  from: unknown,
  content: unknown,
): SongEditSource | null {
  const { slideId, arrangementId, songId, fileId } = recordOf(from);
  const edit = () => arrangementContentOf(content);
  if (nonEmptyString(slideId)) return source(slideId, () => loader.prepareSongPreview(slideId, edit()));
  if (nonEmptyString(arrangementId)) {
    return source(arrangementId, () => arrangements.prepareArrangement(arrangementId, edit()));
  }
  if (nonEmptyString(songId) && nonEmptyString(fileId)) {
    return source(songId, () => arrangements.prepareNewArrangement(songId, fileId, edit()));
  }
  return null;
}

function source(itemId: string, prepare: () => PreparedSlide | null): SongEditSource {
  return {
    itemId,
    prepare() {
      const slide = prepare();
      return slide && { ...slide, id: songEditPreviewSlideId(slide.id) };
    },
  };
}
