/*
 * Makes the connectors, slides and playlists that playback tests run on. The slide builders fill
 * in what their kind needs and hand it to the shared preparedSlide, with a test's changes last so
 * that they win. The song slide carries a whole prepared song, complete enough for a count-in to
 * be worked out from it.
 */
import type { PreparedSlide, PreparedSong, PreparedTransition } from '../../../shared/playback/prepared-slide';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import { read } from '../../../shared/songs/slide/song-slot';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import type { PreparedPlaylist } from '../session/ports/start';

/**
 * Follows whatever the shared builder accepts, so a new slide field needs no edit here.
 */
type Changes = Parameters<typeof preparedSlide>[0];

/**
 * Timing tests count on the default of 2 seconds: on a 30-second slide such a fade begins at 28.
 */
export function connector(changes: Partial<PreparedTransition> = {}): PreparedTransition {
  return {
    type: 'crossfade',
    overlapDuration: 2,
    fadeOutDuration: null,
    fadeInDuration: null,
    autoPadConfig: null,
    ...changes,
  };
}

/** A picture on screen for 30 seconds. */
export function still(id: string, changes: Changes = {}) {
  return preparedSlide({ id, slideType: 'media', mediaType: 'image', ...changes });
}

/** A video that plays to the end of its file, which has the slide's id. */
export function film(id: string, changes: Changes = {}) {
  // Made from the id, not from a changed fileId: film('a', { fileId: 'b' }) still points at a,
  // unless the test changes mediaUrl too.
  const mediaUrl = `qxmedia://play/${id}`;
  return preparedSlide({
    id,
    slideType: 'media',
    mediaType: 'video',
    fileId: id,
    mediaUrl,
    frameDuration: null,
    ...changes,
  });
}

export function playlistOf(slides: readonly PreparedSlide[], finalAction: string | null = null): PreparedPlaylist {
  return { id: 'playlist-1', title: 'Sunday', description: null, finalAction, slides };
}

/** A downloaded song of one verse at 120 in 4/4: two bars of count take 4 seconds. */
export function songSlide(changes: Changes = {}) {
  // The spread is one level deep, so a changed song replaces the prepared one as a whole.
  return preparedSlide({
    slideType: 'song',
    mediaType: 'stems',
    fileId: 'package-1',
    frameDuration: null,
    song: preparedSong(),
    ...changes,
  });
}

/**
 * countInTiming reads both the arrangement's items and the download, and answers null without
 * either. The package id stands in the slot, in the download and on the slide itself, so change
 * all three together.
 */
function preparedSong(): PreparedSong {
  return {
    content: read({
      songId: fullBandSong.id,
      fileId: 'package-1',
      arrangement: {
        items: [{ id: '6F1C2F0A-0000-4000-8000-000000000001', sectionId: 'verse-1' }],
        groups: {},
        stems: {},
        master: 1,
      },
    }),
    download: {
      fileId: 'package-1',
      song: fullBandSong,
      mixes: { hasSimple: true, hasFull: false },
      recordingEndSec: null,
      membersUrl: 'qxmedia://song/package-1/',
    },
    durationSec: 20,
    credits: { logoImage: null, licenceLine: null },
    display: { linesPerPage: 4, chords: 'off', musiciansView: 'pages' },
    lyricSpelling: null,
    plays: { songDownloads: null },
    padUrl: null,
    padKey: null,
    padLevel: 0.25,
  };
}
