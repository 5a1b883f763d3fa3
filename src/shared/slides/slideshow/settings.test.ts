/*
 * Checks how a stored `group_config` is read into document slots and how slots are written back.
 * The reading cases go through `readGroupConfig`, which takes text or a parsed value and answers
 * null for each slot that the settings say nothing of. The writing cases compare exact JSON text,
 * so the order of the members counts as much as their values. Beds have two vocabularies, "pool"
 * with `seam_crossfade_seconds` in a document and "stock_pool" with `crossfade_seconds` in
 * storage, and the cases pin the translation both ways.
 */
import { describe, expect, it } from 'vitest';
import { projectBedConfig, projectGroupConfig, readGroupConfig } from './settings';

const nothing = { rotation: null, backdrop: null, bed: null, text: null };
/**
 * Literals rather than the constants of `./defaults`, so a changed default fails here.
 */
const defaults = { each_seconds: 8, crossfade_seconds: 0, end_mode: 'loop', total_seconds: null };

describe('readGroupConfig', () => {
  // Two ways lead here: '' and '{' don't parse, while '[]' and '5' parse to something that isn't a
  // settings object.
  it.each(['', '{', 'null', '[]', '5', null, undefined, 5])('finds nothing in %j', (stored) => {
    expect(readGroupConfig(stored)).toEqual(nothing);
  });

  // Only an unreadable member falls back to its default: 0 and an empty `end_mode` are kept as
  // stored. In the last row the nested `rotation` replaces the flat members altogether, so the 3
  // is ignored and `true` reads as 1.
  it.each([
    ['{}', defaults],
    ['{"each_seconds":"12"}', { ...defaults, each_seconds: 12 }],
    ['{"each_seconds":"abc","end_mode":5}', defaults],
    ['{"each_seconds":0,"end_mode":"","total_seconds":"90"}', { each_seconds: 0, end_mode: '', total_seconds: 90 }],
    ['{"each_seconds":3,"rotation":{"each_seconds":true}}', { ...defaults, each_seconds: 1 }],
  ])('reads the rotation of %s', (stored, rotation) => {
    expect(readGroupConfig(stored)).toMatchObject({ ...nothing, rotation });
  });

  // The type decides alone: without "image", "video" or "color" even a stored file gives no
  // backdrop. Absent members come back as null, and only a video gets a seam.
  it.each([
    [{ type: 'none', file_id: 'f', fit: 'fill' }, null],
    [{ file_id: 'f' }, null],
    [
      { type: 'image', file_id: 'f' },
      { kind: 'image', color: null, file_id: 'f', fit: null },
    ],
    [
      { type: 'video', fit: 'fill' },
      { kind: 'video', color: null, file_id: null, fit: 'fill', seam_crossfade_seconds: 0 },
    ],
  ])('reads the backdrop of %j', (visual, backdrop) => {
    expect(readGroupConfig({ background: { visual } }).backdrop).toEqual(backdrop);
  });

  // A package bed is known by "stock_pool" alone and loses its `file_id`; missing numbers become
  // volume 0.2 and a seam of 4. A bed without that source is a file bed, and its `pool` is
  // dropped. "pool" is the document's word, so in storage it marks no package, and without a file
  // there is no bed.
  it.each([
    [
      { source: 'stock_pool', file_id: 'f', pool: { theme: 'all' } },
      { source: 'pool', pool: { theme: 'all' }, volume: 0.2, seam_crossfade_seconds: 4, persist_key: null },
    ],
    [
      { file_id: 'f', volume: '0.5', pool: {} },
      { source: 'file', file_id: 'f', volume: 0.5, seam_crossfade_seconds: 0 },
    ],
    [{ source: 'pool' }, null],
    [{ file_id: null, volume: 0.5 }, null],
  ])('reads the bed of %j', (audio, bed) => {
    expect(readGroupConfig({ background: { audio } }).bed).toEqual(bed);
  });

  // An empty `rotation` object still counts as one and gives the defaults. The backdrop is cloned
  // whole, unknown members included, whereas the bed is read from `background.audio` and nowhere
  // else.
  it("reads the document's own shape, but never its bed", () => {
    const backdrop = { kind: 'image', file_id: 'f', later: 1 };
    const bed = { source: 'file', file_id: 'f' };
    expect(readGroupConfig({ rotation: {}, backdrop, bed })).toEqual({ ...nothing, rotation: defaults, backdrop });
  });
});

describe('projectGroupConfig', () => {
  const audio = '{"file_id":null,"volume":1}';
  const visual = '{"type":"none","file_id":null,"color":null,"fit":null}';
  const rotation = '"each_seconds":8,"crossfade_seconds":0,"end_mode":"loop","total_seconds":null';

  // An explicit null is written as null, because destructuring defaults replace only undefined.
  // Words without content leave `text` out, and a package bed without a selection has no `pool`
  // member at all, though its missing volume is written as null.
  it.each([
    ['no settings', {}, null, null, `{${rotation},"background":{"visual":${visual},"audio":${audio}}}`],
    [
      'an explicit null and words last',
      { rotation: { each_seconds: null } },
      null,
      { text_font_size: 4, text_content: 'Hi' },
      `{${rotation.replace('8', 'null')},"background":{"visual":${visual},"audio":${audio}},` +
        '"text":{"text_font_size":4,"text_content":"Hi"}}',
    ],
    [
      "a file bed without its seam, a backdrop without its video's",
      { backdrop: { kind: 'video', file_id: 'v', fit: 'fill', seam_crossfade_seconds: 2 } },
      { source: 'file', file_id: 'f', volume: 0.5, seam_crossfade_seconds: 2 },
      { text_content: '' },
      `{${rotation},"background":{"visual":{"type":"video","file_id":"v","color":null,"fit":"fill"},` +
        '"audio":{"file_id":"f","volume":0.5}}}',
    ],
    [
      'a package bed without a selection',
      {},
      { source: 'pool', seam_crossfade_seconds: 4 },
      undefined,
      `{${rotation},"background":{"visual":${visual},` +
        '"audio":{"source":"stock_pool","file_id":null,"crossfade_seconds":4,"volume":null}}}',
    ],
  ])('writes %s', (_, slots, bed, text, written) => {
    expect(projectGroupConfig({ kind: 'children', ...slots }, bed, text)).toBe(written);
  });
});

describe('projectBedConfig', () => {
  // In a file bed the seam comes last under its stored name and unknown members stay. A
  // `crossfade_seconds` already in the document's bed is overwritten, here 9 by null as there is
  // no seam, but keeps its place in the member order. A package bed is rebuilt from known members,
  // so `persist_key` goes.
  it.each([
    [null, 'null'],
    [
      { source: 'file', file_id: 'f', volume: 0.8, seam_crossfade_seconds: 2, unknown_type: 'x' },
      '{"source":"file","file_id":"f","volume":0.8,"unknown_type":"x","crossfade_seconds":2}',
    ],
    [{ crossfade_seconds: 9, source: 'file' }, '{"crossfade_seconds":null,"source":"file"}'],
    [
      { source: 'pool', pool: { theme: 'all' }, volume: 0.2, seam_crossfade_seconds: 4, persist_key: null },
      '{"source":"stock_pool","file_id":null,"pool":{"theme":"all"},"crossfade_seconds":4,"volume":0.2}',
    ],
  ])('gives %j in the stored vocabulary', (bed, stored) => {
    expect(JSON.stringify(projectBedConfig(bed))).toBe(stored);
  });
});
