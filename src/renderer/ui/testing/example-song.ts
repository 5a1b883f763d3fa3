/*
 * Builds one example song, its running order and a slide that plays it, for screens and tests. The
 * section table gives the bar numbers, the order string gives the items, and the slide carries
 * both, so their ids have to match. Several times are written out as numbers and must be worked
 * out again when the table or the order changes.
 */
import type { PlayableSlide } from '../../../shared/playback/prepared-slide';
import type { StripItem } from '../../../shared/playback/song-on-air';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import type { SongPackage, SongSection } from '../../../shared/songs/package/manifest';
import { preparedSlide } from '../../../shared/testing/prepared-slide';

type Recorded = readonly [id: string, type: string, label: string, bars: number];

/** Two seconds a bar. */
const RECORDED: readonly Recorded[] = [
  ['start', 'start', 'Start', 1],
  ['intro', 'intro', 'Intro', 5],
  ['verse-1', 'verse', 'Verse 1', 17],
  ['chorus', 'chorus', 'Chorus', 16],
  ['verse-2', 'verse', 'Verse 2', 17],
  ['link', 'link', 'Link', 5],
  ['verse-3', 'verse', 'Verse 3', 17],
  ['tag', 'tag', 'Tag', 7],
  ['end', 'end', 'End', 0],
];

/**
 * Bars count from 1: 'start' is at bar 1, 'intro' at 2, 'verse-1' at 2 + 5 = 7. 'end' comes to bar
 * 86, so 85 bars or 170 seconds lie before it, and ten more give `EXAMPLE_END_SEC`.
 */
const barBefore = (index: number) => RECORDED.slice(0, index).reduce((bar, [, , , bars]) => bar + bars, 1);

/** The song that the screens are drawn and tested with. */
export const exampleSong: SongPackage = {
  ...fullBandSong,
  id: 'lanterns',
  title: 'Lanterns on the Hill',
  key: 'D',
  author: 'Ruth Ellwood',
  ccli: '22324',
  copyright: 'Public domain',
  sections: RECORDED.map(
    ([id, type, label], index): SongSection => ({
      ...{ id, type, label, startBar: barBefore(index), startSec: 0 },
      ...{ vocalOffsetBeats: 0, lines: [], pages: [] },
    }),
  ),
};

/** Ends ten seconds after its last downbeat. */
export const EXAMPLE_END_SEC = 180;

/**
 * A trailing + sets `padAfter` and is cut from the section's id. 'chorus' comes three times, so
 * item ids go by position: item-3, item-5 and item-8. Sung through, this is 116 bars or 232
 * seconds, and with the ten at the end 242, the slide's `durationSec`.
 */
const ORDER = 'intro verse-1 chorus verse-2 chorus link verse-3 chorus+ tag end'.split(' ');

/** Its running order as it is sung; a pad holds after the last chorus. */
export const exampleItems: readonly Required<StripItem>[] = ORDER.map((section, index) => ({
  id: `item-${index + 1}`,
  sectionId: section.replace('+', ''),
  padAfter: section.endsWith('+'),
}));

type Song = NonNullable<PlayableSlide['song']>;

/** A slide that plays it, as the windows are given it. */
export function exampleSongSlide(changes: Partial<PlayableSlide> = {}, song: Partial<Song> = {}): PlayableSlide {
  // `song` is merged one level deep, so a `content` given there replaces the whole of it.
  // `changes` comes last: a `song` inside it replaces everything built here for the song.
  return preparedSlide({
    id: 'song-slide',
    title: exampleSong.title,
    slideType: 'song',
    mediaType: 'stems',
    musicKey: exampleSong.key,
    song: {
      content: {
        songId: exampleSong.id,
        fileId: 'song-file',
        arrangement: { items: exampleItems, groups: {}, stems: {}, master: 1 },
        background: null,
        keyOffset: 0,
        tempoPercent: 0,
        capoFret: 0,
        lyrics: { linesPerPage: null, chords: null, musiciansView: null },
        sourceId: null,
        sourceRevision: null,
        sourceName: null,
        basedOn: null,
      },
      download: {
        fileId: 'song-file',
        song: exampleSong,
        mixes: { hasSimple: true, hasFull: true },
        recordingEndSec: EXAMPLE_END_SEC,
        membersUrl: 'qxmedia://song-file/',
      },
      durationSec: 242,
      credits: { logoImage: null, licenceLine: null },
      display: { linesPerPage: 4, chords: 'off', musiciansView: 'pages' },
      lyricSpelling: null,
      plays: { songDownloads: 'full' },
      padUrl: 'file:///pad-d.mp3',
      padKey: 'D',
      padLevel: 1,
      ...song,
    },
    ...changes,
  });
}
