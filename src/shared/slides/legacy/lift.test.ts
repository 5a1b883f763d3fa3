/*
 * Runs slide rows through `lift` and `liftWhole` and pins which cells become slots, ride in the
 * carry, are set apart or are refused. The fixture rows make the whole trip from row to document
 * to text and back. The smaller tables lay a few cells over the schema's defaults and look at the
 * slots or the error. The comparison that decides whether a cell came back has its own table at
 * the end.
 */
import { describe, expect, it } from 'vitest';
import { recordOf } from '../../values/json';
import { canonicalLegacy, LEGACY_COLUMN_DEFAULTS, type LegacyCells, type LegacyColumn, sameCell } from './columns';
import { legacyRows } from './fixtures/legacy-rows';
import { LiftResidueError, lift, liftWhole } from './lift';
import { primaryFileId, projectWhole } from './project';

/**
 * A null in `cells` wins over the default; a column without a default stays absent.
 */
const stored = (cells: Partial<LegacyCells>) => ({ ...LEGACY_COLUMN_DEFAULTS, ...cells });

describe('lift', () => {
  it.each(legacyRows)('takes $name and gives it back', ({ row, mediaType, carried, apart }) => {
    const doc = liftWhole(row, row.group_config, mediaType);
    // Pairs instead of a record, because `toEqual` ignores the order of a record's members and the
    // carried cells have to come in column order.
    const cells = (columns: readonly LegacyColumn[]) => columns.map((column) => [column, row[column]]);
    expect(Object.entries(recordOf(doc.legacy))).toEqual(cells(carried));
    expect(Object.entries(recordOf(doc.set_apart))).toEqual(cells(apart));
    expect(projectWhole(JSON.stringify(doc))).toEqual(row);
    // `lift` throws once a cell is refused, so the two can agree just where nothing was set apart.
    if (apart.length === 0) expect(lift(row, row.group_config, mediaType)).toEqual(doc);
  });

  // `toString` is a member that plain objects inherit, so it must still come out as an unknown
  // type. In the last case the video has a sound to loop: `liftPolicy` drops the hold and keeps
  // the 30 seconds, and the start of 5 becomes a trim with an open end.
  it.each([
    [
      'a track with a picture behind it',
      { file_id: 't', audio_background_type: 'image', audio_background_id: 'p', audio_background_image_fit: null },
      'audio',
      {
        visual: { kind: 'image', file_id: 'p', fit: 'cover' },
        audio: {
          primary: {
            source: 'file',
            file_id: 't',
            volume: 1,
            muted: false,
            key_offset: 0,
            music_key: null,
            split: { enabled: false, left: 1, right: 1 },
            seam_crossfade_seconds: 0,
          },
        },
        timing: {
          policy: 'media',
          seconds: null,
          decided_by: 'audio.primary',
          rate: 1,
          authored: false,
          trim: { start: 0, end: null },
        },
      },
    ],
    [
      'a colour behind a track',
      { file_id: 't', audio_background_type: 'color', audio_background_id: '#112233' },
      'audio',
      { visual: { kind: 'color', color: '#112233', demoted: true } },
    ],
    [
      'a bed of a type nobody knows',
      { file_id: 'p', audio_background_type: 'toString', audio_background_id: 'f', frame_duration_seconds: 20 },
      'image',
      {
        visual: { kind: 'image', file_id: 'p', fit: 'contain' },
        audio: { background: { source: 'file', file_id: 'f', volume: 1, unknown_type: 'toString' } },
        timing: { policy: 'fixed', seconds: 20, decided_by: null, rate: 1, authored: false },
      },
    ],
    [
      'a service-music bed without a theme',
      { file_id: 'p', audio_background_type: 'pool', audio_background_id: '' },
      'image',
      {
        audio: {
          background: {
            source: 'pool',
            pool: { theme: 'all', piano: false, christmas: false },
            volume: 0.2,
            seam_crossfade_seconds: 4,
            persist_key: null,
          },
        },
      },
    ],
    [
      'a video that holds and loops',
      { file_id: 'v', hold_until_advanced: 1, loop_media: 1, frame_duration_seconds: 30, start_time_seconds: 5 },
      'video',
      {
        audio: { primary: { source: 'visual' } },
        timing: { policy: 'loop', seconds: 30, decided_by: 'audio.primary', trim: { start: 5, end: null } },
      },
    ],
  ])('reads %s', (_, cells, mediaType, doc) => {
    expect(lift(stored(cells), null, mediaType)).toMatchObject(doc);
  });

  // With "video" as the media type, a file that was taken up would bring a sound, so the missing
  // `audio` shows that it wasn't. The slots give null for `file_id`, and "stray" rides in
  // `legacy`, where `primaryFileId` doesn't look.
  it.each(['group', 'background'])('leaves the file that a row of type "%s" names to its carry', (type) => {
    const doc = lift(stored({ slide_type: type, file_id: 'stray', background_color: '#112233' }), null, 'video');
    expect(doc).toMatchObject({ legacy: { file_id: 'stray' } });
    expect(doc).not.toHaveProperty('audio');
    expect(primaryFileId(doc)).toBeNull();
  });

  // The infinite length becomes null before the slots are read and the cells compared, so null
  // meets null and nothing is refused.
  it('reads a number that no document can hold as none', () => {
    const row = stored({ file_id: 'p', frame_duration_seconds: Number.POSITIVE_INFINITY, hold_until_advanced: 1 });
    expect(lift(row, null, 'image')).toMatchObject({ timing: { policy: 'hold', seconds: null } });
  });

  const config = { each_seconds: 8, crossfade_seconds: 0, end_mode: 'loop' };
  const background = { visual: { type: 'none' }, audio: { file_id: null } };
  // The first refused cell in column order is the one reported, so `slide_type` comes before
  // `playback_rate`. On a media row the slots give no settings at all, hence the path "". The last
  // row leaves out `total_seconds`, which counts as null and adds no path.
  it.each<[string, Partial<LegacyCells> | null, string | null, LegacyColumn, string[]]>([
    ['an empty row', null, null, 'slide_type', []],
    ['several faults', { slide_type: 'hologram', file_id: 'p', playback_rate: 'x' }, 'image', 'slide_type', []],
    ['settings on a plain slide', { file_id: 'p', group_config: '{}' }, 'image', 'group_config', ['']],
    [
      'seconds stored as a text',
      { slide_type: 'group', group_config: JSON.stringify({ ...config, each_seconds: '8', background }) },
      null,
      'group_config',
      ['each_seconds'],
    ],
  ])('refuses %s', (_, cells, mediaType, column, paths) => {
    const row = canonicalLegacy(cells && stored(cells));
    const failure = failureOf(() => lift(row, row.group_config, mediaType));
    expect(failure).toBeInstanceOf(LiftResidueError);
    expect(failure).toMatchObject({ name: 'LiftResidueError', column, paths, expected: row[column] });
  });

  it('names the column, the places in its settings and both cells', () => {
    expect(new LiftResidueError('slide_type', null, 'background').message).toBe(
      'slide-layers: the lift did not reproduce \'slide_type\' (row null → document "background") and that column is ' +
        'not on the carry allow-list for this row shape',
    );
    expect(new LiftResidueError('group_config', '{}', null, ['', 'text.x']).message).toContain(
      "'group_config' at (the whole blob), text.x (row",
    );
  });
});

// A number on either side turns both into numbers: "" gives 0, true gives 1, "one" gives NaN, and
// so does an object, although `Number([])` is 0. Without a number, "1" and "1.0" are two different
// texts.
describe('sameCell', () => {
  it.each([
    [1, '1', true],
    [0, '', true],
    [1, true, true],
    [undefined, null, true],
    [0, -0, true],
    [null, 0, false],
    [null, '', false],
    ['1', '1.0', false],
    ['1', true, false],
    [1, 'one', false],
    [0, [], false],
  ])('compares %j with %j', (left, right, same) => {
    expect(sameCell(left, right)).toBe(same);
    expect(sameCell(right, left)).toBe(same);
  });
});

/**
 * Returns the result when `run` doesn't throw, so a missing refusal fails at the instance check
 * instead of passing unnoticed.
 */
function failureOf(run: () => unknown): unknown {
  try {
    return run();
  } catch (failure) {
    return failure;
  }
}
