/*
 * Pins how a change in the older columns lands in a slide's document. Results are compared as
 * documents where no column could show the difference, and projected back to columns where one
 * can. Ordinary slides come first, which may be replaced whole; song slides refuse what they can't
 * hold. The last test covers pointing slots at another file, which goes by slot paths and not by
 * columns.
 */
import { describe, expect, it } from 'vitest';
import { legacyRows } from '../../../shared/slides/legacy/fixtures/legacy-rows';
import { liftWhole } from '../../../shared/slides/legacy/lift';
import { project } from '../../../shared/slides/legacy/project';
import { normalise } from '../../../shared/slides/normalise';
import { editedDocument } from './edited-document';
import { repointed } from './repointed';

describe('an ordinary slide', () => {
  it.each(legacyRows)('of any kind changes only what it is told to: $name', ({ row, mediaType }) => {
    const slide = liftWhole(row, row.group_config, mediaType);
    // An empty change rewrites the document from its own columns, so nothing is left to move and
    // the answer is null.
    expect(editedDocument(slide, {}, { mediaType })).toBeNull();
    const edited = editedDocument(slide, { playback_rate: 1.25 }, { mediaType });
    // Both sides are projected, so a column that moved along with the rate would show up here.
    expect(project(edited)).toEqual({ ...project(slide), playback_rate: 1.25 });
  });

  it('keeps what no column tells', () => {
    // Neither field has a column, and `later` stands both in the visual and at the root, as the
    // two may fare differently.
    const link = { preview_url: 'https://media.example/small', later: { a: 1 } };
    const picture = normalise({ visual: { kind: 'image', file_id: 'away', ...link }, later: [1] });
    const edited = editedDocument(picture, { image_fit: 'cover', text_content: 'Hi' });
    expect(edited).toMatchObject({ visual: { ...link, fit: 'cover' }, later: [1], text: { text_content: 'Hi' } });
    // Another file takes the place of the visual, so what was said of the old picture goes with
    // it, while the root's `later` stays. The media type has to be given, as the document still
    // tells `image`.
    const replaced = editedDocument(picture, { file_id: 'film' }, { mediaType: 'video' });
    expect(replaced).toMatchObject({ visual: { kind: 'video', file_id: 'film' }, later: [1] });
    expect(replaced?.visual).not.toHaveProperty('later');
  });

  it('keeps what a later version made of it', () => {
    // An edited document that fails validation is accepted as long as the current one failed
    // already, so a source that is unknown here needn't cause a replacement.
    const audio = { background: { source: 'radio', station: 'organ', volume: 1 } };
    const slide = normalise({ visual: { kind: 'color', color: '#102030' }, audio });
    expect(editedDocument(slide, { text_content: 'Hi' })).toMatchObject({ audio, text: { text_content: 'Hi' } });
  });

  it('keeps a picture that is still awaited', () => {
    const awaited = normalise({ visual: { kind: 'image', reference: { type: 'user_file', hash: 'a1' } } });
    expect(editedDocument(awaited, { text_content: 'Hi' })).toEqual({
      ...awaited,
      text: expect.objectContaining({ text_content: 'Hi' }),
    });
  });

  it('forgets what a place waited for once something else is there', () => {
    // The first two are tied to columns: `primary` to the slide type and file, `audio_background`
    // to the bed's type and id. The third is tied to none.
    const awaited = { primary: { hash: 'a1' }, audio_background: { hash: 'a2' }, auto_pad_background: { hash: 'a3' } };
    const visual = { kind: 'image', file_id: null, fit: 'contain', pending: true };
    const waiting = normalise({ visual, audio: { background: { source: 'file', file_id: 'bed' } }, awaited });
    expect(editedDocument(waiting, { text_content: 'Hi' })).toMatchObject({ awaited });
    // Another file moves `file_id`, so `primary` alone is forgotten.
    const { primary: _, ...others } = awaited;
    expect(editedDocument(waiting, { file_id: 'mine' }, { mediaType: 'image' })?.awaited).toEqual(others);
    const quiet = { audio_background_type: null, audio_background_id: null };
    // Clearing the bed drops `audio_background`; the pad's entry is passed on whatever changes.
    expect(Object.keys(editedDocument(waiting, quiet)?.awaited ?? {})).toEqual(['primary', 'auto_pad_background']);
  });

  it('keeps the trim of a video under music', () => {
    // The start time stands under `legacy`, beside the audio, and a change of the fit must not
    // move or drop it.
    const legacy = { start_time_seconds: 42 };
    const visual = { kind: 'video', file_id: 'film' };
    const audio = { primary: { source: 'visual' }, background: { source: 'file', file_id: 'bed' } };
    const imported = normalise({ visual, audio, legacy });
    expect(editedDocument(imported, { image_fit: 'cover' })).toMatchObject({ legacy, visual: { fit: 'cover' } });
  });
});

describe('a song slide of an earlier version', () => {
  const song = { arrangement: 'older' };
  const stems = { source: 'stems', file_id: 'pack' };
  const slide = normalise({
    audio: { primary: stems },
    song,
    text: { text_content: 'Grace' },
    legacy: { file_id: '' },
  });

  it('takes what it can hold, and is otherwise the same', () => {
    const edited = editedDocument(slide, { text_content: 'Amazing' });
    // Comparing the text of the JSON also pins the order of the keys, which `toEqual` would let
    // pass.
    expect(JSON.stringify(edited)).toBe(JSON.stringify(slide).replace('Grace', 'Amazing'));
    expect(editedDocument(slide, {})).toBeNull();
  });

  // The two fail at different checks. The track would push the stems out as primary audio, which
  // is tested first; the photo leaves the song whole, but the edited document doesn't give
  // `file_id` back as `photo`.
  it.each([
    ['would lose its song', { file_id: 'track' }, 'audio', /without losing its song \(.*file_id/],
    ['does not fit it', { file_id: 'photo' }, 'image', /file_id.* cannot be changed on a song slide/],
  ])('refuses what %s', (_, changes, mediaType, reason) => {
    expect(() => editedDocument(slide, changes, { mediaType })).toThrow(reason);
  });
});

it('points slots at another file, and leaves those that are not there', () => {
  const doc = {
    song: { songId: 's', backgroundId: 'old' },
    visual: { kind: 'children', backdrop: { file_id: 'old' } },
  };
  // The document has no audio, so the last slot must be left alone and not be created.
  const slots = ['song.backgroundId', 'visual.backdrop.file_id', 'audio.primary.file_id'];
  // Swapping the word in the JSON gives the expected document, with everything else untouched.
  expect(repointed(doc, slots, 'new')).toEqual(JSON.parse(JSON.stringify(doc).replaceAll('old', 'new')));
});
