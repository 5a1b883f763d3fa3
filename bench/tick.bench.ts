/*
 * Measures how much real time the playback session needs for one simulated minute, once with long
 * songs and once with a big slideshow. Each round sets up a fresh session on a rig with a clock of
 * its own, starts a playlist and lets the minute pass in a single call. Pushes are encoded for two
 * windows on the way, so that this work is part of the result. The median of the rounds is
 * printed, and for songs also its share of the minute.
 */
import { createPushEncoder } from '../src/desktop/messages/push-encoder';
import { createSongOnAir } from '../src/main/playback/features/song/song-on-air';
import { createSessionRig } from '../src/main/playback/testing/session-rig';
import { connector, playlistOf, songSlide, still } from '../src/main/playback/testing/slides';
import type { PreparedSlide } from '../src/shared/playback/prepared-slide';

// The main process's time for a minute of a service of songs, against that minute: the window that plays reports on
// every frame, and every push is encoded for two windows.
const MINUTE_MS = 60_000;
/**
 * Has to be even, as half of it is used as an index.
 */
const ROUNDS = 20;

/** A song with as much to tell as one of four minutes. */
function longSong() {
  const slide = songSlide({ transition: connector() });
  const { song } = slide;
  if (!song?.download) throw new Error('The song has no package');
  const { sections, cues } = song.download.song;
  // Copies each level that changes, so the fixture's own song stays as it was. Each section gets
  // its lines ten times, and the measured clicks are there six times.
  const longer = {
    ...song.download.song,
    sections: sections.map((section) => ({ ...section, lines: repeated(section.lines, 10) })),
    cues: { ...cues, click: { ...cues.click, measured: repeated(cues.click.measured, 6) } },
  };
  return { ...slide, song: { ...song, download: { ...song.download, song: longer } } };
}

/**
 * Puts the whole list behind itself: a, b three times becomes a, b, a, b, a, b. The entries are
 * shared and not copied.
 */
function repeated<Entry>(entries: readonly Entry[], times: number): Entry[] {
  return Array.from({ length: times }, () => entries).flat();
}

const slide = longSong();
const songs = Array.from({ length: 30 }, (_, place) => ({ ...slide, id: `song-${place}` }));
const inShow = { isGroupChild: true, groupId: 'show', isPseudo: true, frameDuration: 5, transition: connector() };
const pictures = Array.from({ length: 7200 }, (_, place) => still(`picture-${place}`, inShow));

function playMinute(slides: readonly PreparedSlide[]): number {
  const encode = createPushEncoder();
  // Two distinct objects are enough to stand for windows, as the encoder is handed one with each
  // push.
  const windows = [{}, {}];
  const { session, time } = createSessionRig({
    features: (offered, log) => ({
      song: createSongOnAir({
        session: offered,
        asQueued: (song) => song,
        savedInService: () => undefined,
        renewBridges: () => undefined,
        log,
      }),
    }),
    countIn: 'twoBars',
    fileSeconds: { 'package-1': 20 },
    alsoPush: (channel, payload) => {
      for (const window of windows) encode(window, channel, payload);
    },
  });
  session.start(playlistOf(slides));
  session.play();
  // Taken after the start, so that setting up the rig and the playlist doesn't count.
  const start = performance.now();
  time.pass(MINUTE_MS);
  return performance.now() - start;
}

function medianMs(slides: readonly PreparedSlide[]): number {
  // The comparison is needed because a plain sort goes by text and would put 100 before 20.
  const rounds = Array.from({ length: ROUNDS }, () => playMinute(slides)).sort((a, b) => a - b);
  // Of 20 sorted times this is the one at index 10, the upper of the two in the middle.
  return rounds[ROUNDS / 2] ?? Number.NaN;
}

const songsMs = medianMs(songs);
console.log(
  `a song is told in ${(JSON.stringify(slide).length / 1000).toFixed(0)} kB, a minute in ${songsMs.toFixed(0)} ms`,
);
console.log(`a slideshow of ${pictures.length} pictures: a minute in ${medianMs(pictures).toFixed(0)} ms`);
// 600 ms of work for the minute would be a ratio of 0.0100.
console.log(`tick ratio ${(songsMs / MINUTE_MS).toFixed(4)}`);
