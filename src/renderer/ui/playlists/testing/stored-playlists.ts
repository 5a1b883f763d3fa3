/*
 * Turns a plain record of slides by playlist id into the answers a test bridge gives on the
 * playlist channels. List and detail reads are worked out from the record when they are asked, so
 * a test may change it between two reads. The other channels give fixed, uneventful replies.
 */
import type { LegacyPlaylistRow, LegacySlideWithTransition } from '../../../../shared/playlists/playlist-rows';
import { wireSlide } from '../../../../shared/testing/slide-rows';
import type { Answers } from '../../testing/test-bridge';
import type { ListedPlaylist } from '../store/state';

/**
 * Only the id is required; `wireSlide` makes the full slide from whatever is given.
 */
export type StoredSlide = Partial<LegacySlideWithTransition> & Pick<LegacySlideWithTransition, 'id'>;

/** Playlists as the main process holds them, by id: what a write changes here, the next read answers. */
export type StoredPlaylists = Record<string, readonly StoredSlide[]>;

/**
 * The title is the id, so a test can find a playlist by the id it chose. `more` is spread last and
 * wins.
 */
export const playlistRow = (id: string, more: Partial<LegacyPlaylistRow> = {}): ListedPlaylist => ({
  id,
  server_id: null,
  title: id,
  description: null,
  thumbnail_file_id: null,
  created_at: 0,
  updated_at: 0,
  last_played_at: null,
  last_validated_at: null,
  total_duration_seconds: null,
  slide_count: 0,
  final_action: 'pause',
  first_download_at: null,
  default_id: null,
  default_kind: null,
  first_slide_thumbnail: null,
  ...more,
});

const NO_ISSUES = {
  slideAudioBgSlideIds: [],
  autoPadBgFromSlideIds: [],
  missingBgFileIds: [],
  groupBgSlideIds: [],
  groupBgFileIds: [],
  groupBgVisualSlideIds: [],
  groupBgAudioSlideIds: [],
};

/** The main process's answers over stored playlists; a slide's position is its place. */
export function playlistAnswers(
  stored: StoredPlaylists,
  rows: Partial<Record<string, Partial<LegacyPlaylistRow>>> = {},
) {
  // The place comes before the slide's own fields, so a slide that names a position keeps it. An
  // unknown id gives an empty list.
  const slidesOf = (id: string) => stored[id]?.map((slide, position) => wireSlide({ position, ...slide })) ?? [];
  // Two stored slides give a `slide_count` of 2, unless `rows` sets another.
  const rowOf = (id: string) => playlistRow(id, { slide_count: slidesOf(id).length, ...rows[id] });
  return {
    'pl:get-all': () => Object.keys(stored).map(rowOf),
    'pl:get-with-slides': (id: string) => (stored[id] ? { ...rowOf(id), slides: slidesOf(id) } : null),
    'pl:validate': () => ({ valid: true, issues: [] }),
    'pl:get-bg-issues': () => NO_ISSUES,
    'pl:media-coverage': () => ({ uncoveredSlideIds: [] }),
    'pl:transition-facts': () => null,
    'pl:mark-engaged': () => ({ success: true }),
    'pl:update': ({ id, data }) => ({ ...rowOf(id), ...data }),
    'defaults:awaiting-details': () => [],
    'cloud:list-stubs': () => [],
    'playback:get-session': () => null,
    'playback:prepare-slide': () => null,
    'files:get-by-id': () => null,
  } satisfies Answers;
}
