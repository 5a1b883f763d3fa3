/*
 * Checks the schema validator from two sides: which issues a manifest's fields give under the
 * package's own schema, and how faults in a schema itself are met. Faults of a document come back
 * as issues with a path, while faults of a schema throw. The small schemas passed in by hand take
 * the place of the default one.
 */
import { describe, expect, it } from 'vitest';
import { fullBandSong } from '../fixtures/full-band';
import { pianoVersion } from '../fixtures/piano-version';
import { withValues } from '../fixtures/with-values';
import { validateSchema } from './schema-check';

const issuesOf = (doc: unknown) => validateSchema(doc).map(({ field, message }) => `${field}: ${message}`);
/**
 * Repeating this sum breaks only the item count: repeated roles and file ids are left to the
 * explicit rules.
 */
const sum = fullBandSong.audio.coreTier[0];

describe('the shape of a manifest', () => {
  // The bounds differ in kind: bpm excludes both 20 and 300, while coreTierGain excludes 0 but
  // takes 1. An id with a trailing line break fails because $ matches only at the very end without
  // the m flag. For ccli null is a value and passes, but undefined counts as absent.
  it.each<[path: string, value: unknown, issues: string[]]>([
    ['bpm', 20, ['bpm: must exceed 20']],
    ['bpm', 300, ['bpm: must be below 300']],
    ['bpm', 20.5, []],
    ['firstBar', 1.5, ['firstBar: expected integer']],
    ['audio.coreTierGain', 1, []],
    ['audio.coreTierGain', 0, ['audio.coreTierGain: must exceed 0']],
    ['audio.coreTierGain', 1.5, ['audio.coreTierGain: above maximum 1']],
    ['cues.click.ruleFit.fraction', 0.97, ['cues.click.ruleFit.fraction: below minimum 0.98']],
    ['sections[1].vocalOffsetBeats', -8, []],
    ['sections[1].vocalOffsetBeats', -8.5, ['sections[1].vocalOffsetBeats: below minimum -8']],
    ['audio.coreTier', [sum], ['audio.coreTier: fewer than 2 items']],
    ['audio.coreTier', [sum, sum, sum, sum], ['audio.coreTier: more than 3 items']],
    [
      'sections[1]',
      { ...fullBandSong.sections[1], id: 'Intro', label: '' },
      ['sections[1].id: must match ^[a-z0-9][a-z0-9-]{0,63}$', 'sections[1].label: shorter than 1'],
    ],
    ['id', 'song\n', ['id: must match ^[a-z0-9][a-z0-9-]{0,63}$']],
    ['extra', 1, ['extra: not a known field']],
    ['constructor', 1, ['constructor: not a known field']],
    ['ccli', undefined, ['ccli: required']],
    ['ccli', null, []],
    ['ccli', 42, ['ccli: expected string | null']],
    ['sections[2].lines[0].chords[0].word', 1.5, ['sections[2].lines[0].chords[0].word: expected integer | null']],
    ['sections[2].lines[0].chords[0].word', -1, ['sections[2].lines[0].chords[0].word: below minimum 0']],
    ['lyricVariant', 'en-US', ['lyricVariant: must equal "en-GB"']],
    [
      'defaultBackground.still',
      { type: 'image', background: 'x' },
      ['defaultBackground.still.type: must be one of "video", "color"'],
    ],
    [
      'defaultBackground.Still',
      { type: 'color', background: '#000000' },
      ['defaultBackground.Still: key must match ^[a-z][a-z0-9-]{0,31}$'],
    ],
    [
      'defaultBackground.standard',
      { type: 'color', background: '#000000' },
      ['defaultBackground.standard: must be absent'],
    ],
    ['audio.fullStems', undefined, ['audio.groups: only together with audio.fullStems']],
    ['audio.groups', undefined, ['audio.fullStems: only together with audio.groups']],
    ['audio', 5, ['audio: expected object']],
  ])('%s as %j', (path, value, issues) => {
    expect(issuesOf(withValues(fullBandSong, { [path]: value }))).toEqual(issues);
  });

  it('takes the keys of an open record as they come', () => {
    // JSON.parse makes "__proto__" an own key, where an object literal would set the prototype
    // instead. The key is accepted; only its value, with a space in it, breaks the pattern.
    const samples: unknown = JSON.parse('{"__proto__": "a b", "2": "two"}');
    expect(issuesOf(withValues(pianoVersion, { 'cues.voice.samples': samples }))).toEqual([
      'cues.voice.samples.__proto__: must match ^[A-Za-z0-9_-]{1,64}$',
    ]);
  });
});

describe('a fault of the schema', () => {
  it.each([
    [{ properties: { a: { maxLength: 3 } } }, 'unsupported keyword "maxLength" at a'],
    [{ maxLength: 3 }, 'unsupported keyword "maxLength" at <root>'],
    [{ type: 'text' }, 'unknown type "text"'],
    [{ $ref: 'other.json' }, 'only local $ref supported (other.json)'],
    [{ $ref: '#/$defs/none' }, '#/$defs/none names nothing'],
  ])('%j throws', (schema, message) => {
    // The document holds an "a", so the check reaches the nested node with the unsupported
    // keyword.
    expect(() => validateSchema({ a: 'text' }, schema)).toThrow(`song-package schema: ${message}`);
  });

  // Nodes are examined only as the document leads to them: without an "a" its unsupported keyword
  // goes unnoticed. In a JSON pointer ~1 stands for a slash, so a~1b finds the definition "a/b".
  it('stays silent where no document goes', () => {
    expect(
      validateSchema(
        { b: 1 },
        { properties: { a: { maxLength: 3 }, b: { $ref: '#/$defs/a~1b' } }, $defs: { 'a/b': {} } },
      ),
    ).toEqual([]);
  });
});

it('refuses any value under a node that is false, and names a shape that requires nothing', () => {
  expect(validateSchema({ a: 1 }, { properties: { a: false } })).toEqual([
    { field: 'a', message: 'no value is permitted here' },
  ]);
  // An empty object matches the excluded shape, and the empty field stands for the root.
  expect(validateSchema({}, { not: { type: 'object' } })).toEqual([
    { field: '', message: 'must not match the excluded shape' },
  ]);
});
