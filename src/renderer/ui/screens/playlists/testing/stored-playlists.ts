/*
 * Answers the bridge's channels from a plain record of playlists, so that a test states only the
 * slides and fields it cares about. The rows are built afresh from that record at each call, which
 * is why a change to it shows in the next read.
 */
import type { LegacyPlaylistRow, LegacySlideWithTransition } from '../../../../../shared/playlists/playlist-rows';
import { playlistRow } from '../../../../../shared/testing/playlist-row';
import { wireSlide } from '../../../../../shared/testing/slide-rows';
import type { Answers } from '../../../testing/test-bridge';

export type StoredSlide = Partial<LegacySlideWithTransition> & Pick<LegacySlideWithTransition, 'id'>;

/** Playlists as the main process holds them, by id: what a write changes here, the next read answers. */
export type StoredPlaylists = Record<string, readonly StoredSlide[]>;

const NO_ISSUES = {
  canDownload: false,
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
  // The slide's fields are spread last, so a position given by the test wins over its place.
  // Slides "a" and "b" without one get 0 and 1; an unknown playlist has no slides.
  const slidesOf = (id: string) => stored[id]?.map((slide, position) => wireSlide({ position, ...slide })) ?? [];
  // The count follows the stored slides unless the rows override it.
  const rowOf = (id: string) => playlistRow({ id, slide_count: slidesOf(id).length, ...rows[id] });
  // An unknown id reads as null, while a playlist stored with no slides still answers its row and
  // an empty list. An update answers the merged row but leaves the record as it was.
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
