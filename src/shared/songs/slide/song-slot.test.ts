/*
 * Checks reading a stored song slot and writing it back. One complete slot serves as the base, and
 * the helpers lay changes over it or over its arrangement, so a case shows just what differs. The
 * cases follow a split in the reader: a bad song id or arrangement makes the whole slot
 * unreadable, while other bad members fall back to a default.
 */
import { expect, it } from 'vitest';
import { read, type SongSlideContent, write } from './song-slot';

const ID = '0F8FAD5B-D9CB-469F-A165-70867728950E';
const channel = { level: 0.5, muted: false, soloed: true };

const arrangement = {
  items: [{ id: ID, sectionId: 'verse-1', padAfter: true }],
  groups: { vocals: channel, drums: { level: 1, muted: true, soloed: false } },
  stems: { 'bass.m4a': channel },
  master: 0.8,
  fullMixer: false,
};

/**
 * The keys stand in the order in which `write` puts them out; moving one breaks the comparisons of
 * text and of keys below.
 */
const stored = {
  songId: 'song-1',
  fileId: 'file-1',
  arrangement,
  backgroundType: 'color',
  backgroundId: '#102030',
  keyOffset: -2,
  tempoPercent: 5,
  capoFret: 3,
  linesPerPage: 2,
  chordMode: 'inline',
  musiciansView: 'pageTurn',
  sourceId: 'saved-1',
  sourceRevision: 4,
  sourceName: 'Sunday',
  basedOn: null,
};

const readWith = (changes: object) => read({ ...stored, ...changes });
/**
 * Null here means that the whole slot was refused, since `read` returns no content without an
 * arrangement.
 */
const readArrangementWith = (changes: object) =>
  readWith({ arrangement: { ...arrangement, ...changes } })?.arrangement ?? null;

it('reads a whole slot and writes the same text back', () => {
  const content = read(stored);
  expect(content).toEqual({
    songId: 'song-1',
    fileId: 'file-1',
    arrangement,
    background: { type: 'color', id: '#102030' },
    keyOffset: -2,
    tempoPercent: 5,
    capoFret: 3,
    lyrics: { linesPerPage: 2, chords: 'inline', musiciansView: 'pageTurn' },
    sourceId: 'saved-1',
    sourceRevision: 4,
    sourceName: 'Sunday',
    basedOn: null,
  });
  // Text is compared because equal content has to give equal text, key order included.
  expect(JSON.stringify(write(content as SongSlideContent))).toBe(JSON.stringify(stored));
});

// `fullMixer` is taken out only to get an arrangement without it.
it('plays on with a slot from before its optional members existed, and leaves unknown members behind', () => {
  const { fullMixer, ...olderArrangement } = arrangement;
  const content = read({ songId: 'song-1', arrangement: { ...olderArrangement, later: 1 }, later: 1 });
  // The strict comparison also fails on a `fullMixer` that is present but undefined, so the member
  // has to be truly absent.
  expect(content).toStrictEqual({
    songId: 'song-1',
    fileId: null,
    arrangement: olderArrangement,
    background: null,
    keyOffset: 0,
    tempoPercent: 0,
    capoFret: 0,
    lyrics: { linesPerPage: null, chords: null, musiciansView: null },
    sourceId: null,
    sourceRevision: null,
    sourceName: null,
    basedOn: null,
  });
  // Members that the old slot lacked are written as well, so the stored form has the same keys
  // whatever was read.
  expect(Object.keys(write(content as SongSlideContent))).toEqual(Object.keys(stored));
});

// Each row is a list of arguments, so `[[stored]]` passes an array around a good slot, which is
// refused.
it.each([[undefined], [null], [[stored]], ['song-1'], [{}], [{ ...stored, songId: '' }], [{ ...stored, songId: 5 }]])(
  'has no song to play in %j',
  (slot) => expect(read(slot)).toBeNull(),
);

// One bad part refuses the whole arrangement; nothing is dropped or repaired. The pattern for ids
// is anchored at both ends, so an extra digit, a line break or braces fail, and 1e39 lies beyond
// the largest level allowed.
it.each([
  { items: {} },
  { items: [null] },
  { items: [{ id: ID.slice(1), sectionId: 'a' }] },
  { items: [{ id: `${ID}0`, sectionId: 'a' }] },
  { items: [{ id: `${ID}\n`, sectionId: 'a' }] },
  { items: [{ id: `{${ID}}`, sectionId: 'a' }] },
  { items: [{ id: ID.replace('F', 'G'), sectionId: 'a' }] },
  { items: [{ id: ID }] },
  { items: [{ id: ID, sectionId: 'a', padAfter: 1 }] },
  { groups: undefined },
  { groups: [] },
  { groups: { drums: { level: 1, muted: 0, soloed: false } } },
  { stems: undefined },
  { stems: { 'bass.m4a': { level: 1, muted: false } } },
  { stems: { 'bass.m4a': { level: 1e39, muted: false, soloed: false } } },
  { master: undefined },
  { master: '1' },
  { master: Number.NaN },
  { fullMixer: 'true' },
])('refuses an arrangement with %j', (changes) => expect(readArrangementWith(changes)).toBeNull());

// A `fullMixer` of null reads as absent, and empty lists and groups are valid.
it('reads what an arrangement may hold', () => {
  expect(readArrangementWith({ items: [], groups: {}, stems: {}, fullMixer: null })).toStrictEqual({
    items: [],
    groups: {},
    stems: {},
    master: 0.8,
  });
  // The id comes back in upper case, a null `padAfter` becomes false, and an empty section id
  // passes because only its type is checked.
  expect(readArrangementWith({ items: [{ id: ID.toLowerCase(), sectionId: '', padAfter: null }] })?.items).toEqual([
    { id: ID, sectionId: '', padAfter: false },
  ]);
  // A level is limited by its size alone, so negative ones pass, and so does the very largest.
  for (const master of [-0.5, 2, 3.4028234663852886e38]) expect(readArrangementWith({ master })?.master).toBe(master);
});

// `JSON.parse` makes `__proto__` an ordinary key, where an object literal would set the prototype.
// The channel survives because the reader and the writer build with `Object.fromEntries`;
// assigning by key would lose it.
it('keeps a channel whatever its key', () => {
  const stems = JSON.parse('{"__proto__":{"level":0.5,"muted":false,"soloed":true}}');
  const content = readWith({ arrangement: { ...arrangement, stems } });
  expect(JSON.stringify(write(content as SongSlideContent).arrangement.stems)).toBe(JSON.stringify(stems));
});

// Numbers are cut toward zero, so -1.5 gives -1, and text is never converted to a number. The capo
// is cut before its range is checked: 7.9 becomes 7 and stays, while 8 becomes none. Choices must
// match exactly, including upper and lower case.
it.each([
  [{ keyOffset: 2.7 }, { keyOffset: 2 }],
  [{ keyOffset: -1.5 }, { keyOffset: -1 }],
  [{ keyOffset: -0.5 }, { keyOffset: 0 }],
  [{ keyOffset: '2' }, { keyOffset: 0 }],
  [{ tempoPercent: Number.POSITIVE_INFINITY }, { tempoPercent: 0 }],
  [{ capoFret: 7.9 }, { capoFret: 7 }],
  [{ capoFret: 8 }, { capoFret: 0 }],
  [{ capoFret: -1 }, { capoFret: 0 }],
  [{ capoFret: '3' }, { capoFret: 0 }],
  [{ linesPerPage: 4.5 }, { lyrics: { linesPerPage: 4, chords: 'inline', musiciansView: 'pageTurn' } }],
  [
    { linesPerPage: 3, chordMode: 'Inline', musiciansView: 'pageturn' },
    { lyrics: { linesPerPage: null, chords: null, musiciansView: null } },
  ],
  [{ backgroundType: null }, { background: { type: 'stock', id: '#102030' } }],
  [{ backgroundId: null }, { background: null }],
  [{ sourceId: null }, { sourceId: null, sourceRevision: null, sourceName: null }],
  [
    { sourceRevision: '4', sourceName: '' },
    { sourceId: 'saved-1', sourceRevision: null, sourceName: null },
  ],
])('reads %j as %j', (changes, expected) => expect(readWith(changes)).toMatchObject(expected));

// `write` clears the name when there is no source id but passes the revision on as given, whereas
// `read` drops both.
it("writes a saved arrangement's content without a source", () => {
  const { songId, background, lyrics, ...rest } = read(stored) as SongSlideContent;
  const content = { ...rest, songId, background, lyrics, sourceId: null, sourceRevision: 3, sourceName: 'Sunday' };
  expect(write(content)).toMatchObject({ sourceId: null, sourceRevision: 3, sourceName: null });
});
