/*
 * Builds the slides, transitions and song views that tests work on, complete by default and
 * overridden by the fields a caller gives. Slides are first made in the shape that a window
 * receives and then normalised into editor rows, so tests get rows that went through
 * `normaliseSlide` and not hand-written ones. A list of bare ids is enough to describe a playlist
 * with slideshows in it.
 */
import { normaliseSlide, type SlideRow } from '../playlists/editor/slide-row';
import type { LegacySlideWithTransition, LegacyTransitionRow, SongSlideView } from '../playlists/playlist-rows';
import { canonicalLegacy } from '../slides/legacy/columns';

/** A slide of a playlist, as the main process hands it to a window. */
export const wireSlide = (
  slide: Partial<LegacySlideWithTransition> & Pick<LegacySlideWithTransition, 'id'>,
): LegacySlideWithTransition => ({
  ...canonicalLegacy({ slide_type: 'media' }),
  server_id: null,
  playlist_id: 'sunday',
  position: 0,
  group_id: null,
  service_role: null,
  custom_title: null,
  presenter_notes: null,
  availability_status: 'available',
  last_availability_check: null,
  created_at: 0,
  timing_resolved_seconds: null,
  primary_file_id: null,
  layers: {},
  song_reset_at: null,
  song_upgrade_requested_at: null,
  catalogue_song: false,
  user_media: false,
  vocal_gated: false,
  stock: false,
  transition: null,
  ...slide,
});

export const slideRow = (slide: Partial<LegacySlideWithTransition> & Pick<LegacySlideWithTransition, 'id'>): SlideRow =>
  normaliseSlide(wireSlide(slide));

/** Rows by their ids, one after the other. "show/1" belongs to the slideshow "show". */
export const slideRows = (...ids: readonly string[]): readonly SlideRow[] =>
  ids.map((id, position) => {
    // An id without a slash takes the empty array, so the default makes its group null; of
    // "show/1" only "show" is kept.
    const [slideshow = null] = id.includes('/') ? id.split('/') : [];
    // A row is a group only if another id in the same call begins with its own and a slash.
    // `slideRows('show', 'show/1')` gives a group at position 0 and, at position 1, a media slide
    // whose `group_id` is "show"; positions count on through the children.
    const isSlideshow = ids.some((other) => other.startsWith(`${id}/`));
    return slideRow({ id, position, group_id: slideshow, slide_type: isSlideshow ? 'group' : 'media' });
  });

/**
 * Leaves from a slide with the id "slide" by default, so a test that joins particular rows names
 * `from_slide_id` itself.
 */
export const connector = (
  type: LegacyTransitionRow['type'],
  more: Partial<LegacyTransitionRow> = {},
): LegacyTransitionRow => ({
  id: 'connector',
  server_id: null,
  playlist_id: 'sunday',
  from_slide_id: 'slide',
  type,
  overlap_duration_seconds: null,
  fade_out_duration_seconds: null,
  fade_in_duration_seconds: null,
  fade_out_start_seconds: null,
  auto_pad_config: null,
  presenter_notes: null,
  ...more,
});

export const songView = (song: Partial<SongSlideView> = {}): SongSlideView => ({
  songId: 'lanterns',
  packageFileId: 'lanterns-package',
  title: 'Lanterns on the Hill',
  keepsake: null,
  artworkUrl: null,
  author: 'Ruth Ellwood',
  ccli: null,
  copyright: null,
  key: 'D',
  keyOffset: 0,
  tempoPercent: 0,
  durationSec: 242,
  background: null,
  arrangementName: null,
  playlistOnly: false,
  revertsTo: null,
  newerArrangement: null,
  needsReview: false,
  simpleControls: true,
  hasVocals: true,
  fullMixAsked: false,
  fullMixHere: false,
  master: 1,
  vocalLevel: 1,
  ...song,
});
