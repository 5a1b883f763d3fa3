/*
 * Builds the example song with words, an opening for the editor, the slide prepared from an edit,
 * and the bridge answers that serve them. The words become timed lines in the song's sections, and
 * that same song goes into both the opening and the prepared slide, so the two agree on lines and
 * times. `editorAnswers` joins them: a preview request gets the edit it has sent, prepared.
 */
import type { SongEditorOpening } from '../../../../../shared/ipc/songs';
import type { PlayableSlide } from '../../../../../shared/playback/prepared-slide';
import { lyricDisplayOf } from '../../../../../shared/songs/lyrics/lyric-display';
import type { SongPackage, SungLine } from '../../../../../shared/songs/package/manifest';
import type { ArrangementContent } from '../../../../../shared/songs/slide/song-slot';
import { EXAMPLE_END_SEC, exampleItems, exampleSong, exampleSongSlide } from '../../../testing/example-song';
import type { Answers } from '../../../testing/test-bridge';

/** Lines of eight seconds, from the second at which their section begins. */
const WORDS: Readonly<Record<string, readonly [fromSec: number, ...lines: string[]]>> = {
  'verse-1': [
    12,
    'Lanterns on the hillside, gathering the night,',
    'every hand that carries passes on the light.',
    'Children run before us, elders hold the door,',
    'kindled from each other, brighter than before.',
  ],
  chorus: [46, 'Shine on, shine on, till morning comes,', 'carry it homeward until it is done.'],
  'verse-2': [78, 'Windows in the harbour, quiet as a prayer,', 'someone left a candle for the travellers there.'],
  'verse-3': [122, 'Footsteps in the valley, following the flame,', 'no one is a stranger, every one a name.'],
  tag: [156, 'Carry it homeward until it is done.'],
};

/**
 * The chorus begins at 46, so its two lines start at 46 and 54 and end at 53 and 61, a second
 * before the next would start. A section without words gets an empty list.
 */
function linesOf(sectionId: string): SungLine[] {
  const [fromSec = 0, ...lines] = WORDS[sectionId] ?? [];
  return lines.map((text, index) => {
    const tSec = fromSec + index * 8;
    return { text, tSec, tSecRaw: tSec, tEndSec: tSec + 7, conf: 1, chords: [] };
  });
}

/** The example song with its words. */
const sungSong: SongPackage = {
  ...exampleSong,
  sections: exampleSong.sections.map((section) => ({ ...section, lines: linesOf(section.id) })),
};

/**
 * The nulls in `lyrics` choose nothing; `preparedEdit` hands them to `lyricDisplayOf` together
 * with the defaults of the example opening.
 */
export const exampleContent: ArrangementContent = {
  arrangement: { items: exampleItems, groups: {}, stems: {}, master: 1 },
  background: null,
  keyOffset: 0,
  tempoPercent: 0,
  capoFret: 0,
  lyrics: { linesPerPage: null, chords: null, musiciansView: null },
};

/**
 * Changes are laid over the top level only: whoever passes `mixes` or `target` has to pass the
 * whole object.
 */
export const exampleOpening = (changes: Partial<SongEditorOpening> = {}): SongEditorOpening => ({
  id: 'song-slide',
  target: {
    kind: 'slide',
    slideId: 'song-slide',
    follows: null,
    cameFrom: { id: 'sunday', name: 'Sunday morning' },
  },
  song: sungSong,
  recordingEndSec: EXAMPLE_END_SEC,
  packageFileId: 'song-file',
  mixes: { hasSimple: true, hasFull: true },
  content: exampleContent,
  lyricDefaults: { linesPerPage: 4, chords: 'off', musiciansView: 'pages' },
  songDownloads: 'full',
  standardColour: '#1d3a5f',
  ...changes,
});

/** The edit as the main process would prepare it. `sound` is the address of what all its stems play. */
export function preparedEdit(
  edit: ArrangementContent,
  changes: Partial<PlayableSlide> = {},
  sound = 'qxmedia://song-file/',
): PlayableSlide {
  const slide = exampleSongSlide();
  const { song } = slide;
  // Throws at once if the example has lost its song, and lets the spreads below rely on `content`
  // and `download`.
  if (!song?.content || !song.download) throw new Error('The example slide has a song');
  const { lyricDefaults } = exampleOpening();
  // `song` comes after `changes`, so a song passed in there is overwritten. Within the content the
  // edit wins over the example's own fields.
  return {
    ...slide,
    ...changes,
    song: {
      ...song,
      content: { ...song.content, ...edit },
      download: { ...song.download, song: sungSong, membersUrl: `${sound}#` },
      display: lyricDisplayOf(edit.lyrics, lyricDefaults),
    },
  };
}

/**
 * The state of the full mix follows the opening: one with `hasFull: false` answers 'notHere'. The
 * preview ignores the slide id and prepares whatever edit it is given.
 */
export const editorAnswers = (opening: SongEditorOpening = exampleOpening()): Answers => ({
  'pl:song-editor-open': () => opening,
  'playback:get-session': () => null,
  'playback:song-preview': (_slideId, edit) => preparedEdit(edit),
  'full-mix:state': () => ({ kind: opening.mixes.hasFull ? 'here' : 'notHere' }),
  'files:get-by-id': () => null,
  'store:get': () => null,
});
