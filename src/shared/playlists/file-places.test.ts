/*
 * Feeds slide documents to `filePlaces` and compares the whole list it returns, so the order of
 * the places is checked along with their content. `told` flattens each place to one string: the
 * file's id, else the awaited hash, else "?", with " awaited" added when a place has both. The
 * table runs one slide at a time with no connectors and no song here. The last test uses two
 * slides with two connectors and every song here.
 */
import { expect, it } from 'vitest';
import { type FilePlace, filePlaces, type PlacedSlide } from './file-places';

const song = { songId: 'grace', fileId: 'pack', arrangement: { items: [], groups: {}, stems: {}, master: 1 } };
const own = { type: 'user_file', hash: 'aa' };
const film = { visual: { kind: 'video', file_id: 'film' } };

/** What a slide lacks or names, each as "slot: file", with what it waits for instead where there is no name. */
const told = (places: readonly FilePlace[]) =>
  places.map(
    ({ slot, fileId, awaited }) => `${slot}: ${fileId ?? awaited?.hash ?? '?'}${fileId && awaited ? ' awaited' : ''}`,
  );

// Each row gives a name, the slide's layers, overrides for its columns and the expected places.
// "hall" is an `audio_background` because the document plays an audio file, which puts its picture
// behind the sound. The file that has not come is told once, by its hash, since a waiting
// `primary` rules out the nameless entry that the missing status would add. A slideshow's backdrop
// does name a file, so "theirs" stands beside what it waits for.
it.each<[string, object, Partial<PlacedSlide>, string[]]>([
  ['a film', film, {}, ['primary: film']],
  [
    'a sound over a picture, with a bed',
    {
      visual: { kind: 'image', file_id: 'hall' },
      audio: { primary: { source: 'file', file_id: 'organ' }, background: { source: 'file', file_id: 'bed' } },
    },
    {},
    ['audio_background: hall', 'primary: organ', 'audio_background: bed'],
  ],
  [
    'a file that has not come',
    { visual: { kind: 'image', file_id: null, pending: true }, awaited: { primary: own } },
    { availabilityStatus: 'missing_local' },
    ['primary: aa'],
  ],
  ['a file that an earlier version has left without a word', {}, { availabilityStatus: 'missing' }, ['primary: ?']],
  [
    'a slideshow whose picture has not come',
    {
      visual: { kind: 'children', backdrop: { kind: 'image', file_id: 'theirs' } },
      audio: { background: { source: 'file', file_id: 'bed' } },
      awaited: { 'group_background:visual': own },
    },
    {},
    ['group_background:visual: theirs awaited', 'group_background:audio: bed'],
  ],
  [
    'a song with a background of its own',
    { song: { ...song, backgroundType: 'image', backgroundId: 'lake' } },
    {},
    ['document:song.backgroundId: lake', 'song_package: pack'],
  ],
  ['words', { text: { text_content: 'Welcome' } }, {}, []],
])('finds the files of %s', (_, layers, given, places) => {
  // `given` is spread last so that a row's status replaces the null default.
  const slide = { id: 'a', layers: { ...layers }, primaryFileId: null, availabilityStatus: null, ...given };
  expect(told(filePlaces([slide], [], () => false))).toEqual(places);
});

it('asks for no package of a song that is here, and for what lies behind a pad last', () => {
  const slide = (id: string, layers: object) => ({
    id,
    layers: { ...layers },
    primaryFileId: null,
    availabilityStatus: null,
  });
  // What the pad waits for is stored on slide "a", the one its connector leaves, and is looked up
  // by `fromSlideId`.
  const slides = [slide('a', { song, awaited: { auto_pad_background: own } }), slide('b', film)];
  const autoPadConfig = JSON.stringify({ background: { type: 'image', file_id: 'pad' } });
  // Both connectors carry the same settings, so only the type can keep the cut from adding a
  // second place.
  const connectors = ['auto_pad', 'cut'].map((type) => ({ fromSlideId: 'a', type, autoPadConfig }));
  // The film of slide "b" precedes the pad of slide "a" because connectors are walked after all
  // slides.
  expect(told(filePlaces(slides, connectors, () => true))).toEqual([
    'primary: film',
    'auto_pad_background: pad awaited',
  ]);
});
