import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { defaultTiming } from './default-timing';
import { toDoc } from './document';
import { hash } from './hash';
import { normalise } from './normalise';
import { validate } from './validate';

/**
 * The timing that `normalise` derives when the document has none. Its member order, with
 * `decided_by` before `rate`, is part of the expectation.
 */
const held = { policy: 'hold', seconds: 30, decided_by: null, rate: 1, authored: false };
const timing = { policy: 'hold', seconds: 30 };
/**
 * A stored timing keeps its own `policy` and `seconds` first, and the missing members are
 * appended. Rearranging this to match `held` would break the comparisons by text.
 */
const filled = { ...timing, rate: 1, authored: false, decided_by: null };

// Only text or a record in `layers` is unwrapped, so `{ layers: null }` comes back as it is.
// Unparsable text, or text that holds an array, gives the empty document.
describe('toDoc', () => {
  it.each([
    ['{"v":1}', { v: 1 }],
    ['[]', {}],
    ['{', {}],
    [null, {}],
    [{ layers: '{"v":1}' }, { v: 1 }],
    [{ layers: { v: 1 } }, { v: 1 }],
    [{ layers: null }, { layers: null }],
  ])('reads %j', (input, doc) => {
    expect(toDoc(input)).toEqual(doc);
  });
});

describe('validate', () => {
  // The order of errors counts: `v`, then `text`, then `timing` in the case with three. A source
  // named `toString` must fail, which a lookup that reaches inherited members would miss.
  it.each([
    [{ v: 1, timing }, []],
    [{ v: 2, timing: {}, legacy: [], song: 5, later: {} }, []],
    [{ v: 1, visual: {} }, [['visual', 'a slot is absent, never empty']]],
    [{ v: 1, visual: { kind: 'pdf' } }, [['visual.kind', 'kind must be one of color|image|video|children']]],
    [
      { v: 1, visual: { kind: 'children', backdrop: { kind: 'children' } } },
      [['visual.backdrop.kind', 'a backdrop is a colour, an image or a video']],
    ],
    [{ v: 1, audio: { later: 1, primary: {} } }, [['audio', 'audio present means at least one of primary/background']]],
    [
      { v: 1, audio: { primary: { source: 'pool' }, background: { source: 'stems' } } },
      [
        ['audio.primary.source', 'pool cannot be a primary in v1'],
        ['audio.background.source', 'stems cannot be a background in v1'],
      ],
    ],
    [
      { v: 1, audio: { primary: 'file', background: { source: 'toString' } } },
      [
        ['audio.primary.source', 'unknown source'],
        ['audio.background.source', 'unknown source'],
      ],
    ],
    [{ v: 1, text: 'Hi' }, [['text.text_content', 'the text slot is absent when there is no text']]],
    [
      { v: 1, timing: { policy: 'media', decided_by: 'audio.background' } },
      [['timing.decided_by', 'a background bed never decides the length in v1']],
    ],
    [{ v: 1, legacy: 'x' }, [['legacy', 'the migration carry is an object of legacy column names']]],
    [{ v: 1, legacy: { volume: 1, id: 2 } }, [['legacy.id', 'not a legacy content column']]],
    [
      { text: [], timing: { policy: 'never' } },
      [
        ['v', 'v must be a number'],
        ['text', 'a slot is absent, never empty'],
        ['timing.policy', 'policy must be one of fixed|hold|loop|media|rotation'],
      ],
    ],
    [[], [['', 'the document is not an object']]],
    [null, [['', 'the document is not an object']]],
  ])('judges %j', (doc, errors) => {
    expect(validate(doc)).toEqual({
      ok: errors.length === 0,
      errors: errors.map(([field, message]) => ({ field, message })),
    });
  });
});

describe('normalise', () => {
  const bed = { source: 'pool', pool: { theme: 'all' } };
  // A missing `v` is appended after the members already there. Null and absent can differ: a null
  // `volume` becomes 1, but a null `key_offset` stays null and an absent one becomes 0. `muted` is
  // derived: a stored true turns false without a background, and a primary over a bed gets true.
  it.each([
    [null, { v: 1, timing: held }],
    [
      { visual: {}, audio: { primary: {}, background: [] }, text: [], timing: { policy: 'fixed', seconds: 5 } },
      { timing: { policy: 'fixed', seconds: 5, rate: 1, authored: false, decided_by: null }, v: 1 },
    ],
    [
      { v: '1', visual: { kind: 'video', fit: null, seam_crossfade_seconds: null }, timing: [] },
      {
        v: 1,
        visual: { kind: 'video', fit: 'contain', seam_crossfade_seconds: null },
        timing: { policy: 'media', seconds: null, decided_by: 'visual', rate: 1, authored: false },
      },
    ],
    [
      { v: 2, audio: { primary: { source: 'file', muted: true, later: [] } }, timing },
      {
        v: 2,
        audio: { primary: { source: 'file', muted: false, later: [], volume: 1, key_offset: 0, music_key: null } },
        timing: filled,
      },
    ],
    [
      { v: 1, audio: { primary: { source: 'file', volume: null, key_offset: null }, background: bed } },
      {
        v: 1,
        audio: {
          primary: { source: 'file', volume: 1, key_offset: null, music_key: null, muted: true },
          background: { ...bed, volume: 0.2, seam_crossfade_seconds: 4, persist_key: null },
        },
        timing: held,
      },
    ],
    [
      { v: 1, visual: { kind: 'children', backdrop: { file_id: 'f' } }, text: 'Hi', timing: { trim: {} } },
      {
        v: 1,
        visual: { kind: 'children', backdrop: { file_id: 'f', fit: 'cover' } },
        text: 'Hi',
        timing: { rate: 1, authored: false, seconds: null, decided_by: null },
      },
    ],
    [
      { v: 1, visual: { kind: 'children', backdrop: {} }, text: { text_content: '' }, audio: { later: 1 }, timing },
      { v: 1, visual: { kind: 'children' }, audio: { later: 1 }, timing: filled },
    ],
  ])('gives %j its normal form', (doc, normal) => {
    const before = JSON.stringify(doc);
    // Member order is part of the stored text.
    expect(JSON.stringify(normalise(doc))).toBe(JSON.stringify(normal));
    expect(JSON.stringify(doc)).toBe(before);
  });

  it('is stable on every JSON value', () => {
    // Random JSON alone would seldom look like a slot, so empty records and ones with `kind` or
    // `file_id` are mixed in.
    const slot = fc.oneof(
      fc.constant({}),
      fc.jsonValue(),
      fc.dictionary(fc.constantFrom('kind', 'file_id'), fc.string()),
    );
    const slots = { visual: slot, audio: slot, text: slot, timing: slot, song: slot, legacy: slot };
    fc.assert(
      fc.property(fc.oneof(fc.jsonValue(), fc.record(slots, { requiredKeys: [] })), (doc) => {
        const once = normalise(doc);
        expect(JSON.stringify(normalise(once))).toBe(JSON.stringify(once));
      }),
    );
  });
});

describe('defaultTiming', () => {
  const image = { kind: 'image' };
  const video = { kind: 'video' };
  const primary = { source: 'file' };
  const background = { source: 'file' };
  // The last two columns hold the policy and seconds expected with `isChild`. An image without a
  // bed holds for 30 seconds, but is fixed at 8 as a child; with a background it holds for 30 in
  // both. A muted primary decides nothing, so the video beside it does.
  it.each([
    [{ visual: { kind: 'children' } }, 'rotation', null, null, 'rotation', null],
    [{ song: {} }, 'media', null, 'song', 'media', null],
    [{ song: {}, audio: { primary } }, 'media', null, 'audio.primary', 'media', null],
    [{ visual: image, audio: { background } }, 'hold', 30, null, 'hold', 30],
    [{ visual: video, audio: { background, primary } }, 'loop', null, 'visual', 'loop', null],
    [{ visual: video, audio: { primary } }, 'media', null, 'audio.primary', 'media', null],
    [{ visual: video, audio: { primary: { muted: true } } }, 'media', null, 'visual', 'media', null],
    [{ visual: image, audio: { primary: { muted: true } } }, 'hold', 30, null, 'fixed', 8],
    [{}, 'hold', 30, null, 'fixed', 8],
    [null, 'hold', 30, null, 'fixed', 8],
  ])('decides the length of %j', (doc, policy, seconds, decided_by, childPolicy, childSeconds) => {
    const common = { decided_by, rate: 1, authored: false };
    expect(defaultTiming(doc)).toEqual({ ...common, policy, seconds });
    expect(defaultTiming(doc, { isChild: true })).toEqual({ ...common, policy: childPolicy, seconds: childSeconds });
  });
});

describe('hash', () => {
  it.each([{}, '', '{', null, '[]', { layers: '{}' }])('is that of the empty document for %j', (input) => {
    expect(hash(input)).toBe('e5c14e66');
  });

  it('changes with the content, not with its spelling', () => {
    // Both sides share one normal form: a `rate` of 1 is the default that the left side lacks, and
    // member order doesn't count.
    expect(hash({ timing, v: 1 })).toBe(hash({ v: 1, timing: { seconds: 30, policy: 'hold', rate: 1 } }));
    expect(hash({ later: 1 })).not.toBe(hash({}));
  });
});
