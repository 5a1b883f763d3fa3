/*
 * Checks the way back from a document to the older columns, and which record counts as the slide's
 * main file. Partial documents go into `project`, which normalises them, reads the slots and lays
 * the carried cells on top; a case compares just the columns it names. The last table counts the
 * columns that belong to a document path.
 */
import { describe, expect, it } from 'vitest';
import { canonicalLegacy, LEGACY_CONTENT_COLUMNS } from './columns';
import { primaryFileId, primaryFileSlot, project } from './project';
import { legacyColumnsForSlot } from './slot-columns';

const track = { source: 'file', file_id: 't' };
/**
 * "fill" is neither of the defaults, "contain" and "cover", so a test can tell which column the
 * picture's fit went to.
 */
const picture = { kind: 'image', file_id: 'p', fit: 'fill' };
const pool = { source: 'pool', pool: { theme: 'worship' } };

describe('project', () => {
  it('gives every column of the empty document', () => {
    const empty = {
      ...canonicalLegacy(null),
      slide_type: 'background',
      image_fit: 'contain',
      loop_crossfade_seconds: 0,
      volume: 1,
      playback_rate: 1,
      key_offset: 0,
      split_track_enabled: 0,
      split_track_left_volume: 1,
      split_track_right_volume: 1,
      audio_background_image_fit: 'cover',
      start_time_seconds: 0,
      frame_duration_seconds: 30,
      hold_until_advanced: 1,
      loop_media: 0,
    };
    expect(project('{')).toEqual(empty);
    // `toEqual` doesn't see the order of members, so the column order needs a check of its own.
    expect(Object.keys(project({}))).toEqual([...LEGACY_CONTENT_COLUMNS]);
  });

  // The bed takes the type and id columns from the picture, whose fit still lands beside them. A
  // slideshow's bed and words go into `group_config`, so their own columns stay null. A split
  // without a right level gives null, not the 1 of a slide without a split. A carried null
  // replaces the slot's value, while `id` is no content column and is passed over.
  it.each([
    [
      'a picture behind a track, with a bed as well',
      { visual: picture, audio: { primary: track, background: pool } },
      { audio_background_type: 'service_music', audio_background_id: 'worship', audio_background_image_fit: 'fill' },
    ],
    [
      'a slideshow with a bed and words',
      { visual: { kind: 'children' }, audio: { background: track }, text: { text_content: 'Hi' } },
      { slide_type: 'group', audio_background_type: null, text_content: null },
    ],
    [
      'a colour behind a track',
      { visual: { kind: 'color', color: '#112233', demoted: true }, audio: { primary: track } },
      { slide_type: 'media', background_color: null, audio_background_type: 'color', audio_background_id: '#112233' },
    ],
    ['a song', { song: { songId: 's' } }, { slide_type: 'song', file_id: null }],
    [
      'a split',
      { audio: { primary: { ...track, split: { enabled: true, left: 0.2 } } } },
      { split_track_enabled: 1, split_track_left_volume: 0.2, split_track_right_volume: null },
    ],
    [
      'carried cells, null among them, over what the slots give',
      { visual: picture, legacy: { volume: null, file_id: 'carried', id: 'x' } },
      { volume: null, file_id: 'carried', id: undefined },
    ],
  ])('gives the cells of %s', (_, doc, cells) => {
    const projected: Record<string, unknown> = project(doc);
    expect(Object.fromEntries(Object.keys(cells).map((column) => [column, projected[column]]))).toEqual(cells);
  });
});

describe('the main file', () => {
  // A track with neither an id nor `pending` gives way to the picture, and a slideshow's backdrop
  // is never looked at.
  it.each([
    [{ visual: picture, audio: { primary: track } }, 't'],
    [{ visual: picture, audio: { primary: { source: 'file' } } }, 'p'],
    [{ visual: { kind: 'video', file_id: 'v' }, audio: { primary: { source: 'visual', file_id: 'x' } } }, 'v'],
    [{ audio: { primary: { source: 'stems', file_id: 's' } } }, 's'],
    [{ visual: { kind: 'children', backdrop: picture, file_id: 'x' }, audio: { background: track } }, null],
    [{ visual: { kind: 'color', file_id: 'x' } }, null],
    [null, null],
  ])('of %j is %j', (doc, fileId) => {
    expect(primaryFileSlot(doc)?.file_id ?? null).toBe(fileId);
    expect(primaryFileId(doc)).toBe(fileId);
  });
});

describe('legacyColumnsForSlot', () => {
  // The 27 for `legacy` is the full number of content columns, as any of them can be carried.
  // `text` has 7 because `projectSlots` uses the words for six text cells and for `group_config`.
  it.each([
    ['visual', 9],
    ['visual.file_id', 9],
    ['visual.rotation.each_seconds', 1],
    ['audio', 14],
    ['audio.primary', 13],
    ['audio.primary.file_id', 13],
    ['audio.primary.split.left', 3],
    ['audio.background', 3],
    ['text', 7],
    ['timing', 6],
    ['song', 0],
    ['song.fileId', 0],
    ['legacy', 27],
    ['legacy.volume', 27],
    ['v', 0],
    ['', 0],
  ])('names the columns of %j', (path, count) => {
    const columns = legacyColumnsForSlot(path);
    // The size of the set and the length together rule out a column named twice.
    expect(new Set(columns).size).toBe(count);
    expect(columns).toHaveLength(count);
  });
});
