/*
 * Pins down how the panel's typed fields become stored columns: trim times, loop warnings and the
 * patch of changed columns. The cases start from rows whose exact values are finer than what the
 * fields show, so they prove that an untouched field never rounds its column. Trim is tested first
 * by itself, then the loop notice that builds on it, and last the patch, where a form made from a
 * row gets a few typed changes laid over it.
 */
import { expect, it } from 'vitest';
import type { SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import { slideRow } from '../../../../../../shared/testing/slide-rows';
import { loopNotice } from './loop-notice';
import { formFromSlide, type SlideForm } from './slide-form';
import { changedColumns } from './slide-patch';
import { formatSecondsToTime, resolveTrim, settledTrim, trimEndHint } from './trim';

it('writes a time as it is read', () => {
  // Null and zero both give empty text, while 0.5 is above zero and so shows as 0:00. Fractions
  // are dropped rather than rounded: 65.9 reads 1:05.
  expect([null, 0, 0.5, 5, 65.9, 3600, 3909].map(formatSecondsToTime)).toEqual([
    ...['', '', '0:00', '0:05', '1:05', '1:00:00', '1:05:09'],
  ]);
});

/**
 * Both stored times show as 0:10. Reading that text back would give 10 and 10, an end not after
 * its start, and the end would be cleared; matching text must therefore yield the stored 10.2 and
 * 10.8.
 */
const clip = { start_time_seconds: 10.2, end_time_seconds: 10.8, duration_seconds: 200 };
const at = { startTime: '0:10', endTime: '0:10', trimEndMode: 'at' } as const;

// Each row holds a label, the typed fields, the trim they resolve to and what the fields show
// afterwards. With a clip of 200 seconds, a start of 3:30 is 210 and falls back to the stored one,
// while an end of 4:00 is 240 and is cut to 200. Counted from the end, 20 resolves to 180 but
// still settles as 0:20, because the field keeps showing the offset.
it.each([
  ['what nobody has touched', at, { startSec: 10.2, endSec: 10.8, warning: null }, at],
  [
    'a start beyond the clip',
    { ...at, startTime: '3:30' },
    { startSec: 10.2, endSec: 10.8, warning: 'Start must be before the clip ends (3:20)' },
    { startTime: '0:10', endTime: '0:10' },
  ],
  [
    'an end beyond it',
    { ...at, endTime: '4:00' },
    { startSec: 10.2, endSec: 200, warning: 'End clamped to the clip length (3:20)' },
    { startTime: '0:10', endTime: '3:20' },
  ],
  [
    'an end before the start',
    { ...at, startTime: '1:00', endTime: '0:30' },
    { startSec: 60, endSec: null, warning: 'End must be after start — end cleared' },
    { startTime: '1:00', endTime: '' },
  ],
  [
    'an end from the end',
    { startTime: '90', endTime: '20', trimEndMode: 'from_end' },
    { startSec: 90, endSec: 180, warning: null },
    { startTime: '1:30', endTime: '0:20' },
  ],
  ['a slip of the finger', { ...at, startTime: '1:x0' }, { startSec: 10.2, endSec: 10.8, warning: null }, at],
] as const)('trims by %s', (_, fields, trim, settled) => {
  expect(resolveTrim(fields, clip)).toEqual(trim);
  // Compared by the two times alone, since some rows reuse the whole field object, whose
  // trimEndMode settledTrim doesn't return.
  expect(settledTrim(fields, clip)).toMatchObject({ startTime: settled.startTime, endTime: settled.endTime });
});

it('tells where the end will be while it is typed', () => {
  const hint = (endTime: string, length: number | null = 200, trimEndMode: 'at' | 'from_end' = 'from_end') =>
    trimEndHint({ startTime: '', endTime, trimEndMode }, length);
  // An offset of 0:20 ends at 180 seconds, or 3:00, while 4:00 reaches back past the beginning.
  // Empty text counts as zero, the file's own end, but unreadable text gives no hint. An unknown
  // length is answered before the text is even read.
  expect([hint('0:20'), hint('4:00'), hint(''), hint('x'), hint('0:20', 200, 'at'), hint('1', null)]).toEqual([
    ...['Ends at 3:00', 'End must be after start', 'Plays to end', '', '', "Download to use 'from end'"],
  ]);
});

it('says when a loop is too short for its crossfade', () => {
  const notice = (loopCrossfade: string, duration_seconds: number | null, end_time_seconds: number | null = null) => {
    const row = slideRow({ id: 'film', duration_seconds, end_time_seconds });
    return loopNotice({ ...formFromSlide(row), loopCrossfade }, row);
  };
  // Silent for a fade that fits, for a fade of zero or no number, and for a clip whose end isn't
  // known.
  expect([notice('2', 60), notice('1.5', 4), notice('0', 4), notice('', 4), notice('2', null)]).toEqual(
    Array(5).fill(null),
  );
  // The span counts, not the file: 4 seconds of file and 60 seconds trimmed to end at 4 give the
  // same answer. The suggestion is the largest half-second step strictly below the limit.
  expect([notice('2', 4), notice('2', 60, 4)]).toEqual(Array(2).fill(expect.stringContaining('1.5s would fit')));
  // In one second no such step above zero is left, so no length is suggested.
  expect(notice('0.5', 1)).toMatch('too short to crossfade');
});

const FLAGS = { keyTempoPillsEnabled: true, splitTrackMixerEnabled: false, vocalControlsEnabled: true };
const MIXER = { ...FLAGS, splitTrackMixerEnabled: true };
/**
 * The level shows as 12 per cent and the start as 0:10, so either column would lose precision if
 * an untouched field were written back.
 */
const video = slideRow({ id: 'film', media_type: 'video', volume: 0.123, start_time_seconds: 10.2, music_key: 'D' });
const song = { ...video, catalogue_song: true };
const sound = slideRow({ id: 'sound', media_type: 'audio' });
const picture = slideRow({ id: 'picture', media_type: 'image', frame_duration_seconds: 20 });
const colour = slideRow({ id: 'colour', slide_type: 'background', background_color: '#000000' });

// Columns are compared exactly, so one written without need fails its row. A seam of 99 is held to
// 10, a still of 0.2 seconds is raised to 1, and a tempo of -4 becomes a rate of 0.96. Under the
// mixer the typed left level of 10 is ignored and stays at 1. A new font size on blank text stores
// nothing.
it.each<[string, SlideRow, Partial<SlideForm>, object, typeof FLAGS?]>([
  ['nothing for nothing', video, {}, {}],
  ['notes alone, whatever is exact beside them', video, { presenterNotes: ' Nod ' }, { presenter_notes: 'Nod' }],
  ['a level', video, { volume: 50 }, { volume: 0.5 }],
  ['a loop with its seam, held to its field', video, { loopMedia: true, loopCrossfade: '99' }, LOOP(10)],
  [
    'a loop that ends',
    video,
    { loopMedia: true, loopSetDuration: true, loopDuration: '20' },
    { loop_media: 1, frame_duration_seconds: 20 },
  ],
  ['no key that its panel hides', video, { keyOffset: 1, tempo: 5 }, {}],
  ['the key and tempo of a song', song, { keyOffset: 1, tempo: -4 }, { key_offset: 1, playback_rate: 0.96 }],
  ['both channels with their switch', video, { splitTrack: true, rightVolume: 40 }, SPLIT(0.4)],
  ['the vocals alone where there is a mixer', video, { leftVolume: 10, rightVolume: 40 }, SPLIT(0.4), MIXER],
  [
    'no vocals that this computer has switched off',
    video,
    { rightVolume: 40 },
    {},
    { ...MIXER, vocalControlsEnabled: false },
  ],
  ['a still that waits', picture, { autoAdvance: false }, { hold_until_advanced: 1 }],
  ['a still’s own length for no length', picture, { frameDuration: 'x' }, { frame_duration_seconds: null }],
  ['at least a second', picture, { frameDuration: '0.2' }, { frame_duration_seconds: 1 }],
  ['a colour in its own column', colour, { background_color: '#FFFFFF' }, { background_color: '#FFFFFF' }],
  [
    'a colour behind a sound',
    sound,
    { audio_background_type: 'color', audio_background_id: '#FFFFFF', background_color: null },
    { audio_background_type: 'color', audio_background_id: '#FFFFFF' },
  ],
  ['no words of spaces', colour, { text_content: '  ', text_font_size: 80 }, {}],
  [
    'words with all that sets them',
    colour,
    { text_content: 'Welcome ' },
    {
      text_content: 'Welcome',
      text_font_size: 64,
      text_font_color: '#FFFFFF',
      text_font_family: 'Inter',
      text_alignment: 'center',
      text_vertical_alignment: 'middle',
    },
  ],
])('stores %s', (_, row, typed, columns, flags = FLAGS) => {
  // The typed fields go over the form that the row itself gives, so the patch holds just what they
  // alter.
  expect(changedColumns({ ...formFromSlide(row), ...typed }, row, flags)).toEqual(columns);
});

/**
 * A function declaration, because the table above calls it while the module is still loading; a
 * const would not be initialised yet.
 */
function LOOP(seam: number) {
  return { loop_media: 1, loop_crossfade_seconds: seam };
}

/**
 * Holds all three columns, since a change to one split column sends the others along with it.
 */
function SPLIT(right: number) {
  return { split_track_enabled: 1, split_track_left_volume: 1, split_track_right_volume: right };
}
