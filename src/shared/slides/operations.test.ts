/*
 * Runs the operations on a slide document against small partial documents: reading facts from it,
 * listing and repointing its files, and patching it. The last group follows a stored row the whole
 * way, through `lift` into a document, `applyPatch` on that and `project` back to a row. The
 * sample slots are shared by many cases, so an operation that changed its argument would spoil
 * later ones; several tests check that none does. Vitest's `describe` is imported as `group`
 * because the operation under test has that name.
 */
import { expect, describe as group, it } from 'vitest';
import { applyPatch } from './apply-patch';
import { capabilities, describe } from './describe';
import { fileRefs, repointing } from './file-refs';
import { lift } from './legacy/lift';
import { project } from './legacy/project';
import { normalise } from './normalise';

const image = { kind: 'image', file_id: 'p' };
const video = { kind: 'video', file_id: 'v' };
const colour = { kind: 'color', color: '#112233' };
const track = { source: 'file', file_id: 't' };
const pool = { source: 'pool', pool: { theme: 'all' } };
const text = { text_content: 'Hi' };
const slideshow = { kind: 'children', rotation: { end_mode: 'timed' } };

group('describe', () => {
  // The columns after the document are headline, sounding, infinite and keyable. A bed sounds in
  // place of the primary audio, yet a slide stays keyable as long as it has a primary: the video
  // with both sounds 'background' and is still keyable. Words change a headline too: a colour over
  // a track is 'music', and with text it is 'color'. A rotation that ends in 'loop' is infinite,
  // while a 'loop' timing policy of 20 seconds is not.
  it.each([
    [{}, 'color', null, true, false],
    [{ visual: image, text, audio: { background: pool } }, 'image', 'background', true, false],
    [{ visual: image, text, audio: { primary: track } }, 'audio', 'primary', false, true],
    [{ visual: video, audio: { primary: { source: 'visual' } } }, 'video', 'primary', false, true],
    [{ visual: video, audio: { primary: { source: 'visual' }, background: track } }, 'video', 'background', true, true],
    [{ visual: video }, 'video', null, false, false],
    [{ visual: colour, audio: { background: track } }, 'music', 'background', true, false],
    [{ visual: colour, text, audio: { background: track } }, 'color', 'background', true, false],
    [{ song: { songId: 's' }, audio: { primary: { source: 'stems' } } }, 'song', 'primary', false, true],
    [{ audio: { primary: { source: 'stems' } } }, 'audio', 'primary', false, true],
    [{ visual: slideshow }, 'slideshow', null, false, false],
    [{ visual: { ...slideshow, rotation: { end_mode: 'loop' } } }, 'slideshow', null, true, false],
    [{ visual: video, timing: { policy: 'loop', seconds: 20 } }, 'video', null, false, false],
    [{ visual: image, timing: { policy: 'fixed' } }, 'image', null, false, false],
  ])('tells what %j is', (doc, headline, sounding, infinite, keyable) => {
    // The document goes in as JSON text here and as an object in the next test; both forms must be
    // read.
    expect(describe(JSON.stringify(doc))).toMatchObject({ headline, sounding, keyable, timing: { infinite } });
  });

  it('gives every fact in one record', () => {
    // Compares the whole record, so a fact added to `describe` has to be added here as well. The
    // child count comes from the second argument and not from the document, and a held slide
    // reports 30 seconds although it is infinite.
    expect(describe({ visual: image, text, audio: { background: pool } }, { childCount: 3 })).toEqual({
      visual: 'image',
      primaryAudio: null,
      backgroundAudio: 'pool',
      hasText: true,
      isRotation: false,
      childCount: 3,
      timing: { policy: 'hold', decidedBy: null, seconds: 30, infinite: true },
      sounding: 'background',
      headline: 'image',
      keyable: false,
      bindsPadKeyAtRuntime: true,
      refs: [{ slot: 'visual.file_id', file_id: 'p' }],
      capabilities: capabilities({ visual: image, text, audio: { background: pool } }),
    });
  });
});

group('capabilities', () => {
  // A bed can be added beside a video's own sound but not beside a separate track. A picture that
  // has just a bed can't be trimmed or looped, since those go with the primary sound.
  it.each([
    ['nothing', {}, ['canAddAudio', 'canAddBed', 'canAddVisual', 'canAddText', 'canHold']],
    ['a picture with a bed', { visual: image, audio: { background: pool } }, ['canAddText', 'canHold', 'hasLevel']],
    [
      'a picture with a track',
      { visual: image, audio: { primary: track } },
      ['canAddText', 'canTrim', 'canLoop', 'canHold', 'hasLevel'],
    ],
    [
      "a video's own sound",
      { visual: video, audio: { primary: { source: 'visual' } } },
      ['canAddBed', 'canAddText', 'canTrim', 'canLoop', 'canHold', 'hasLevel'],
    ],
    ['a slideshow', { visual: slideshow }, ['canAddBed']],
  ])('offers for %s', (_, doc, offered) => {
    const all = Object.entries(capabilities(doc));
    // Filtering keeps the order of the entries, so the lists above also fix the order in which
    // `capabilities` names its members.
    expect(all.filter(([, can]) => can).map(([name]) => name)).toEqual(offered);
  });
});

group('fileRefs', () => {
  // An empty file id is no reference, and neither are files named in `legacy` or in `song.fileId`.
  // The song's background counts when its type is 'video'; a stock item or an id without a type
  // gives nothing.
  it.each([
    [
      {
        visual: { ...slideshow, file_id: '', backdrop: video },
        audio: { background: track },
        legacy: { file_id: 'x' },
      },
      ['visual.backdrop.file_id v', 'audio.background.file_id t'],
    ],
    [
      { visual: image, audio: { primary: track }, song: { fileId: 'x', backgroundType: 'video', backgroundId: 'b' } },
      ['visual.file_id p', 'audio.primary.file_id t', 'song.backgroundId b'],
    ],
    [{ song: { backgroundId: 'b' } }, []],
    [{ song: { backgroundType: 'stock', backgroundId: 'b' } }, []],
  ])('lists the files of %j', (doc, refs) => {
    expect(fileRefs(doc).map(({ slot, file_id }) => `${slot} ${file_id}`)).toEqual(refs);
  });
});

group('repointing', () => {
  // The last step of a path may be a new member, as 'later' is, but the record before it must
  // already exist: without a backdrop the document comes back unchanged. Names that lead to a
  // prototype are passed over in the same way.
  it.each([
    ['visual.file_id', { visual: { kind: 'image', file_id: 'new' } }],
    ['visual.backdrop.file_id', { visual: image }],
    ['visual.later', { visual: { ...image, later: 'new' } }],
    ['__proto__.polluted', { visual: image }],
    ['constructor.polluted', { visual: image }],
  ])('points %s at another file', (slot, expected) => {
    const doc = { visual: image };
    expect(repointing(doc, slot, 'new')).toEqual(expected);
    expect(doc).toEqual({ visual: image });
    expect('polluted' in {}).toBe(false);
  });
});

group('applyPatch', () => {
  const primary = { ...track, music_key: 'Am' };

  // A patch of 'audio.primary' replaces the whole record, so 'Am' is lost even when the file is
  // still 't', unless the patch brings a key. A patch of 'audio.primary.file_id' touches that one
  // member, and 'Am' stays.
  it.each([
    ['another file without a key', { 'audio.primary': { source: 'file', file_id: 'u' } }, 'u', null],
    ['another file with its key', { 'audio.primary': { ...track, file_id: 'u', music_key: 'C' } }, 'u', 'C'],
    ['the same file', { 'audio.primary': track }, 't', null],
    ['a file id alone', { 'audio.primary.file_id': 'u' }, 'u', 'Am'],
  ])('keeps no key of a replaced file: %s', (_, patch, fileId, key) => {
    const doc = applyPatch({ audio: { primary } }, patch);
    expect(doc.audio).toMatchObject({ primary: { file_id: fileId, music_key: key } });
  });

  it('overwrites a slot whole, makes missing records and leaves its arguments alone', () => {
    const doc = { v: 1, audio: { primary, background: { ...pool, volume: 1 } }, later: 1 };
    // A deep copy, because a change inside a nested slot would show in a shallow one too.
    const before = structuredClone(doc);
    const bed = { source: 'file', file_id: 'b' };
    const patched = applyPatch(doc, { 'audio.background': bed, 'visual.backdrop.file_id': 'x' });
    expect(patched).toMatchObject({ later: 1, visual: { backdrop: { file_id: 'x' } } });
    // The new bed had no volume and gets the default of 1. `normalise` adds a null `music_key` to
    // the primary sound alone, so the one on this bed comes from patching.
    expect(patched.audio).toMatchObject({ background: { ...bed, volume: 1, music_key: null } });
    // Would still be there if the slot were merged and not overwritten.
    expect(patched.audio).not.toHaveProperty('background.pool');
    expect(doc).toEqual(before);
    expect(bed).toEqual({ source: 'file', file_id: 'b' });
  });

  // `normalise` sets `muted` from whether a bed exists, so removing the bed unmutes the primary
  // sound. The carried cell about the background audio has to go with it, while the one about the
  // picture's fit is left, as the patch doesn't touch that.
  it('gives the sound back when the bed goes, and drops the cells that spoke for it', () => {
    const legacy = { audio_background_type: 'stock_pool', image_fit: 'fill' };
    const doc = applyPatch({ audio: { primary, background: pool }, legacy }, { 'audio.background': null });
    expect(doc).toMatchObject({ audio: { primary: { muted: false } }, legacy: { image_fit: 'fill' } });
    expect(doc.legacy).not.toHaveProperty('audio_background_type');
  });

  it('changes nothing that every object inherits', () => {
    const patched = applyPatch({}, { '__proto__.polluted': 1, 'constructor.prototype.polluted': 1 });
    expect('polluted' in {}).toBe(false);
    // JSON text holds an object's own members only, so finding the name here proves it was stored
    // as plain data and not set as the prototype.
    expect(JSON.stringify(patched)).toContain('"__proto__":{"polluted":1}');
  });

  it('normalises and changes no more under an empty patch', () => {
    // The carried cells include an unknown one and settings cut off in the middle, neither of
    // which an empty patch may repair or drop. Comparing the JSON text checks the order of members
    // as well as their values.
    const doc = { visual: slideshow, legacy: { text_font_size: 4, later: 1, group_config: '{"each_sec' } };
    expect(JSON.stringify(applyPatch(doc, {}))).toBe(JSON.stringify(normalise(doc)));
  });
});

group("a slideshow's carried cells", () => {
  // Stored settings are compared as text after `project`, so the order of the members here matters
  // as much as their values.
  const config = (each_seconds: number) =>
    JSON.stringify({
      end_mode: 'loop',
      each_seconds,
      crossfade_seconds: 0,
      background: { visual: { type: 'none', fit: 'fill' }, audio: { file_id: null, volume: 1 } },
    });
  const row = { slide_type: 'group', group_config: config(8), text_font_size: 40, hold_until_advanced: 1, volume: 0.5 };
  const doc = lift(row, row.group_config, null);

  // The step goes from 8 to 12 seconds in the carried settings too. The font size of 40 and the
  // hold flag survive although text and timing are cleared, as a slideshow has no other place for
  // them.
  it('stay through a change, its settings brought in line', () => {
    const patched = applyPatch(doc, { 'visual.rotation.each_seconds': 12, text: null, timing: null });
    expect(project(patched)).toMatchObject({ ...row, group_config: config(12) });
  });

  // Once a picture replaces the slideshow, its settings are gone and the new words don't inherit
  // the old font size of 40. The volume isn't tied to the slideshow and stays 0.5.
  it('go with the slideshow', () => {
    const patched = applyPatch(doc, { visual: image, text, timing: null });
    expect(project(patched)).toMatchObject({
      volume: 0.5,
      group_config: null,
      text_content: 'Hi',
      text_font_size: null,
    });
  });

  // A patch that states `legacy` has the last word: the cells it leaves out are gone, and none is
  // brought in line afterwards.
  it('are left as stated by a patch that names them', () => {
    expect(applyPatch(doc, { legacy: { volume: 1 }, text: null }).legacy).toEqual({ volume: 1 });
  });
});
