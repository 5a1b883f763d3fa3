/*
 * Checks what happens to a slideshow's stored settings text that its document cannot fully
 * express. `groupConfigResiduePaths` names the dotted paths where that text differs from the
 * document's own projection, and `rebaseGroupConfig` takes the document's present values into the
 * carried text. The helpers lift settings into a document and project them back, so both functions
 * are tested against a real round trip.
 */
import { describe, expect, it } from 'vitest';
import { projectGroupConfig, readGroupConfig } from '../../slideshow/settings';
import { groupConfigResiduePaths, rebaseGroupConfig } from './settings-carry';

const noPicture = { type: 'none', file_id: null, color: null, fit: null };
const noBed = { file_id: null, volume: 1 };
const settings = {
  background: { audio: noBed, visual: noPicture },
  crossfade_seconds: 0,
  each_seconds: 8,
  end_mode: 'loop',
};
const withBed = (audio: unknown) => ({ ...settings, background: { visual: noPicture, audio } });
const withPicture = (visual: unknown) => ({ ...settings, background: { visual, audio: noBed } });
const image = { type: 'image', file_id: 'p', color: null };
const pool = { source: 'stock_pool', file_id: null, pool: { theme: 'all' }, crossfade_seconds: 4, volume: 0.2 };

/** The document that these settings are lifted into. */
function docOf(config: unknown, changes: Record<string, unknown> = {}) {
  const { rotation, backdrop, bed, text } = readGroupConfig(config);
  // The fill makes the document say `cover` where the settings had no fit, which is why a picture
  // without a fit is expected to leave `background.visual.fit` over.
  const filled = backdrop && { ...backdrop, fit: backdrop.fit ?? 'cover' };
  return { visual: { kind: 'children', rotation, backdrop: filled }, audio: { background: bed }, text, ...changes };
}

/**
 * Reads the settings into slots and projects them back to text. What differs from the input
 * afterwards is what the slots could not hold.
 */
function canonical(config: unknown): string {
  const { visual, audio, text } = docOf(config);
  return projectGroupConfig(visual, audio.background, text);
}

describe('groupConfigResiduePaths', () => {
  // Types count, so `'8'` is not 8, and members set to undefined are absent once serialised.
  // Leftovers of removed parts are tolerated: a level of 0.5 may stay where the bed has no file,
  // but a missing level beside file `f` is reported, since that bed still plays.
  it.each([
    ['sorted keys', settings, []],
    ['a number as text', { ...settings, each_seconds: '8' }, ['each_seconds']],
    ['no end mode', { ...settings, end_mode: undefined }, ['end_mode']],
    ['a background alone', { background: settings.background }, ['each_seconds', 'crossfade_seconds', 'end_mode']],
    ['an emptied field', { ...settings, total_seconds: '' }, ['total_seconds']],
    ['no background', { ...settings, background: undefined }, ['background']],
    ['half a background', { ...settings, background: { visual: noPicture } }, ['background.audio']],
    [
      'a backdrop taken away by its type alone',
      withPicture({ ...noPicture, file_id: 'p' }),
      ['background.visual.file_id'],
    ],
    [
      'a backdrop of a type nobody knows',
      withPicture({ ...image, type: 'pdf', file_id: null }),
      ['background.visual.type'],
    ],
    ['an unknown key', { ...settings, constructor: 1 }, ['constructor']],
    ['the fit of a removed backdrop', withPicture({ ...noPicture, fit: 'fill' }), []],
    ['a picture without a fit', withPicture(image), ['background.visual.fit']],
    ['words that are none', { ...settings, text: { text_font_size: 4 } }, []],
    [
      'a file bed with a selection and a seam',
      withBed({ file_id: 'f', volume: 1, pool: {}, crossfade_seconds: 4 }),
      [],
    ],
    ['a file bed without a level', withBed({ file_id: 'f' }), ['background.audio.volume']],
    ['a file bed with its level as text', withBed({ file_id: 'f', volume: '1' }), ['background.audio.volume']],
    ['a file bed that says so', withBed({ source: 'file', file_id: 'f', volume: 1 }), ['background.audio.source']],
    ['the level of a removed bed', withBed({ file_id: null, volume: 0.5 }), []],
    ['a package without a level', withBed({ ...pool, volume: null }), ['background.audio.volume']],
    ['a package with a file', withBed({ ...pool, file_id: 'f' }), ['background.audio.file_id']],
    [
      'a bed in the shape of a document',
      { rotation: settings, bed: { source: 'file', file_id: 'f', volume: 1 } },
      ['background.audio.file_id'],
    ],
  ])('judges %s', (_, config, paths) => {
    expect(groupConfigResiduePaths(JSON.stringify(config), canonical(config))).toEqual(paths);
  });

  it('has nothing to compare in a cell that holds no record, and all of it without a projection', () => {
    expect([null, '', '{', '[]', 5].flatMap((stored) => groupConfigResiduePaths(stored, '{}'))).toEqual([]);
    // The empty path stands for the whole record. A projection whose text is `null` counts the
    // same as none at all.
    expect(groupConfigResiduePaths('{}', null)).toEqual(['']);
    expect(groupConfigResiduePaths('{}', 'null')).toEqual(['']);
  });
});

describe('rebaseGroupConfig', () => {
  const sorted = JSON.stringify(settings);

  it('keeps a text in which nothing changes, byte for byte', () => {
    // Same values, other whitespace: only handing back the carried text itself passes, since
    // serialising it again would lose the spacing.
    const spaced = JSON.stringify(settings, null, 1);
    expect(rebaseGroupConfig(spaced, docOf(settings))).toBe(spaced);
  });

  it('takes a changed value into the carried spelling', () => {
    const changed = { ...settings, each_seconds: 12 };
    expect(rebaseGroupConfig(sorted, docOf(changed))).toBe(JSON.stringify(changed));
  });

  it('keeps what a removed bed left and drops removed words', () => {
    // The document has no bed and no words, so `file_id` becomes null and `text` goes. The level
    // of 0.5, the selection and the seam stay, although the document's own level is 1.
    const carried = {
      ...withBed({ file_id: 'f', volume: 0.5, pool: {}, crossfade_seconds: 4 }),
      text: { text_content: 'Hi' },
    };
    expect(rebaseGroupConfig(JSON.stringify(carried), docOf(settings))).toBe(
      JSON.stringify(withBed({ file_id: null, volume: 0.5, pool: {}, crossfade_seconds: 4 })),
    );
  });

  it('gives a new bed or backdrop every value, even one that readers would fill in', () => {
    const changed = {
      ...settings,
      background: { visual: { ...image, fit: 'cover' }, audio: pool },
    };
    // Parsed before comparing, so member order is left open here. A null result would turn into a
    // parsed null and fail when `background` is read.
    const rebased = JSON.parse(rebaseGroupConfig(JSON.stringify(withBed({ file_id: null })), docOf(changed)) ?? 'null');
    expect(rebased.background).toEqual({
      visual: { ...image, fit: 'cover' },
      audio: pool,
    });
  });

  it('forgets the file of a backdrop that is taken away', () => {
    const carried = JSON.stringify(withPicture({ ...image, fit: 'fill' }));
    // The type and file follow the document, while `fill` stays because a fit may outlive its
    // picture.
    expect(rebaseGroupConfig(carried, docOf(settings))).toBe(
      JSON.stringify(withPicture({ ...noPicture, fit: 'fill' })),
    );
  });

  it("leaves nothing to carry where the document's own text says it all", () => {
    // The stale `fill` gives way to the document's `cover`, after which the text equals the
    // projection and null is returned. The replacement depends on the projection spelling out
    // `"fit":null`.
    const stale = canonical(settings).replace('"fit":null', '"fit":"fill"');
    expect(rebaseGroupConfig(stale, docOf(withPicture(image)))).toBeNull();
    // None of these cells is text that holds a record; the last one is a record itself, not its
    // text.
    expect(['{', '', '[]', null, settings].map((cell) => rebaseGroupConfig(cell, docOf({})))).toEqual(
      Array(5).fill(null),
    );
  });
});
