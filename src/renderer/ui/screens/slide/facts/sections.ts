/*
 * Decides which sections a slide's panel shows and in what order. The file state is worked out
 * first and passed in, along with the row, the form as it stands and the editor's flags. Songs and
 * slides awaiting a song return early with short lists of their own; the rest share one long list
 * of conditions. In every branch the list is filtered without being reordered, so the order of the
 * pairs is the order on the panel.
 */
import { imageFitIsOffered } from '../../../../../shared/playlists/editor/backdrop-display';
import { type EditorFlags, gatesForSlide } from '../../../../../shared/playlists/editor/panel-gates';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import { isStaticSlide } from '../../../../../shared/slides/pad-key/stored-slide-key';
import { isVisualFirst } from './backdrop';
import type { SlideForm } from './form/slide-form';

/** The parts of a slide's panel under its head, from the top. */
export type SlideSection =
  | 'songNotice'
  | 'songPreview'
  | 'songSimple'
  | 'songArrangement'
  | 'downloading'
  | 'availability'
  | 'backgroundPreview'
  | 'fileCard'
  | 'backgroundColour'
  | 'audioBackground'
  | 'addAudio'
  | 'slideAudio'
  | 'textOverlay'
  | 'volume'
  | 'splitTrack'
  | 'timing'
  | 'imageFit'
  | 'loop'
  | 'trim'
  | 'keyTempo'
  | 'notes'
  | 'actions';

export type FileState = 'here' | 'coming' | 'away';

/** `isComing`: its file has a download under way, whatever was found of it before. */
export function fileStateOf({ availability_status: status }: SlideRow, isComing: boolean): FileState {
  // Checked before the stored status, so a file marked missing counts as coming once its download
  // runs.
  if (isComing) return 'coming';
  // A null status counts as here; any other status but 'available' is away.
  return status === null || status === 'available' ? 'here' : 'away';
}

/** Which of them a slide has, as its settings stand now. */
export function slideSettingsSections(
  row: SlideRow,
  file: FileState,
  form: SlideForm,
  flags: EditorFlags,
): readonly SlideSection[] {
  const { song, group_id, media_type } = row;
  const inSlideshow = group_id !== null;
  const isColour = row.slide_type === 'background';
  // Read from the form rather than the row, so unsaved typing already counts.
  const hasText = form.text_content.trim() !== '';
  const isComing = file === 'coming';
  const isAway = file === 'away';
  if (song) {
    // Hidden only while an untitled song is still downloading; without a download, the section
    // shows even with no title.
    const isArranged = song.title !== null || !isComing;
    return listed([
      [isComing, 'downloading'],
      [song.needsReview || song.newerArrangement !== null, 'songNotice'],
      [true, 'songPreview'],
      [isArranged, song.simpleControls ? 'songSimple' : 'songArrangement'],
      ...ALWAYS,
    ]);
  }
  // Text controls appear here only if there are already words to edit.
  if (row.awaits_song) {
    return listed([
      [isComing, 'downloading'],
      [isAway, 'availability'],
      [row.file_id !== null, 'fileCard'],
      [hasText, 'textOverlay'],
      ...ALWAYS,
    ]);
  }

  const isMedia = media_type === 'video' || media_type === 'audio';
  const isSound = media_type === 'audio';
  // It always sounds already.
  const isSongVideo = media_type === 'video' && row.catalogue_song;
  // When the visual leads, slideAudio takes the place of the preview or file card, and of the
  // separate volume section.
  const leads = isVisualFirst(row, form);
  // Membership of a slideshow removes addAudio, volume, timing and loop, but not trim. A song's
  // video offers textOverlay only if it already has text.
  return listed([
    [row.video_song_notice !== null, 'songNotice'],
    [isComing, 'downloading'],
    [isAway, 'availability'],
    [!leads && isColour, 'backgroundPreview'],
    [!leads && !isColour && row.file_id !== null, 'fileCard'],
    [isColour, 'backgroundColour'],
    [isSound, 'audioBackground'],
    [!inSlideshow && !isSound && !isSongVideo, 'addAudio'],
    [leads, 'slideAudio'],
    [!isSongVideo || hasText, 'textOverlay'],
    [isMedia && !inSlideshow && !leads, 'volume'],
    [isMedia && !(flags.splitTrackMixerEnabled && row.vocal_gated), 'splitTrack'],
    [isStaticSlide(row) && !inSlideshow, 'timing'],
    [media_type === 'image' && imageFitIsOffered(row.access_type), 'imageFit'],
    [isMedia && !inSlideshow, 'loop'],
    [isMedia, 'trim'],
    [gatesForSlide(row, flags).keyTempoVisible, 'keyTempo'],
    ...ALWAYS,
  ]);
}

/**
 * The const assertion keeps the names as literals, which the SlideSection type needs; plain
 * strings wouldn't fit.
 */
const ALWAYS = [
  [true, 'notes'],
  [true, 'actions'],
] as const;

const listed = (sections: readonly (readonly [boolean, SlideSection])[]): readonly SlideSection[] =>
  sections.filter(([isThere]) => isThere).map(([, section]) => section);
