/*
 * Checks that slides, song documents and transitions survive the trip to the account and back,
 * including on a computer that lacks their files. Most tests write an entry with one file lookup,
 * read it with the same or another one, and compare the document, the pending references and often
 * a second writing. Generated rows cover the combinations of old columns, while fixed cases pin
 * down single rules. The last two tests stand apart: one covers the version gate, the other the
 * collecting of file hashes.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import type { SlideDocument } from '../../../shared/slides/document';
import { incomingDocument } from '../../../shared/slides/incoming-document';
import { LEGACY_COLUMN_DEFAULTS } from '../../../shared/slides/legacy/columns';
import { lift } from '../../../shared/slides/legacy/lift';
import { project } from '../../../shared/slides/legacy/project';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { editedDocument } from '../../playlists/save/edited-document';
import type { FileLookup } from '../references/file-references';
import { collectUserFileHashes } from '../references/own-file-references';
import { lookupOf } from '../testing/library-files';
import { deserializeSlideEntry } from './read-slide';
import { readIncomingDocument } from './read-song-document';
import { deserializeTransitionEntry, serializeTransition, type Transition } from './transitions';
import { gatePayload } from './version-gate';
import { serializeSlide } from './write-slide';

/**
 * The fields decide how a file can be found again: photo by its hash 'aa', track by its stock key
 * 'C'. The tests below repeat these values in their references, so a change here must be made
 * there too.
 */
const files = {
  film: { mediaType: 'video', extension: 'mp4' },
  track: { mediaType: 'audio', accessType: 'stock', stockKey: 'C', filename: 'Track' },
  photo: { mediaType: 'image', accessType: 'user_media', contentHash: 'aa', filename: 'photo.jpg' },
  bed: { mediaType: 'audio' },
} as const;
const here = lookupOf(files);
/**
 * Knows no file at all, like a computer to which nothing has been downloaded yet.
 */
const elsewhere = lookupOf({});

/**
 * The last argument overrides single fields of an otherwise empty slide at position 0.
 */
const write = (layers: SlideDocument, lookup: FileLookup = here, given = {}) =>
  serializeSlide(
    { position: 0, groupIdToken: null, customTitle: null, presenterNotes: null, serviceRole: null, layers, ...given },
    lookup,
  );
/**
 * Reads a shallow copy, so the entry that a test compares later keeps its own top-level fields.
 */
const read = (entry: object, lookup: FileLookup = here) => deserializeSlideEntry({ ...entry }, lookup);

/** Rows as earlier versions stored them. */
const row = fc.record(
  {
    slide_type: fc.constantFrom('media', 'media', 'background'),
    file_id: fc.constantFrom('film', 'track', 'photo'),
    audio_background: fc.constantFrom(
      ['image', 'photo'],
      ['video', 'film'],
      ['file', 'bed'],
      ['color', '#102030'],
      ['service_music', 'ambient'],
      [null, null],
    ),
    background_color: fc.constantFrom('#000000', null),
    volume: fc.constantFrom(0, 0.25, 1),
    playback_rate: fc.constantFrom(1, 1.25),
    key_offset: fc.constantFrom(0, -2),
    music_key: fc.constantFrom('Bb', null),
    image_fit: fc.constantFrom('contain', 'cover'),
    audio_background_image_fit: fc.constantFrom('cover', 'contain'),
    text_content: fc.constantFrom('0', 'Hallelujah', null),
    text_font_size: fc.constantFrom(64, 0),
    frame_duration_seconds: fc.constantFrom(30, 5),
    start_time_seconds: fc.constantFrom(0, 4.5),
    end_time_seconds: fc.constantFrom(null, 90),
    hold_until_advanced: fc.constantFrom(0, 1),
    loop_media: fc.constantFrom(0, 1),
    loop_crossfade_seconds: fc.constantFrom(0, 2),
    split: fc.constantFrom([0, 1, 1], [1, 0.5, 0]),
  },
  { requiredKeys: ['slide_type', 'file_id', 'audio_background', 'split', 'frame_duration_seconds'] },
);

/**
 * Turns a generated row into a document as lift would from stored columns. The row's cells are
 * spread after the defaults, so a cell that the generator left out takes its default. A
 * 'background' row loses its file_id, though the media type of the generated file is still passed
 * to lift.
 */
const documentOf = ({
  audio_background: [type, id],
  split: [on, left, right],
  ...cells
}: typeof row extends fc.Arbitrary<infer Row> ? Row : never) =>
  lift(
    {
      ...LEGACY_COLUMN_DEFAULTS,
      ...cells,
      file_id: cells.slide_type === 'media' ? cells.file_id : null,
      audio_background_type: type,
      audio_background_id: id,
      split_track_enabled: on,
      split_track_left_volume: left,
      split_track_right_volume: right,
    },
    null,
    here.byId(cells.file_id)?.mediaType,
  );

describe('a slide', () => {
  it('comes back from the account as it went, whatever it holds', () => {
    fc.assert(
      fc.property(row, (cells) => {
        // Runs for each generated row; on failure fast-check shrinks the row to a smaller one that
        // still fails.
        const layers = documentOf(cells);
        const entry = write(layers);
        // The pass through JSON drops undefined fields and leaves just what could really be sent.
        const back = read(JSON.parse(JSON.stringify(entry)));
        expect(back.layers).toEqual(layers);
        // Compared as text, which is stricter than toEqual: the order of the keys has to stay the
        // same as well.
        expect(JSON.stringify(write(back.layers))).toBe(JSON.stringify(entry));
      }),
    );
  });

  it('is saved again with the files that never came', () => {
    fc.assert(
      fc.property(row, (cells) => {
        // Without layers and layer_refs the reader has to build the document from the columns and
        // their references alone.
        const { layers: _, layer_refs: __, ...entry } = write(documentOf(cells));
        const { layers } = read(entry, elsewhere);
        // toMatchObject allows the fields removed above to be there again, but each column and
        // reference of the first entry must return unchanged, though no file is known.
        expect(write(layers, elsewhere)).toMatchObject(entry);
      }),
    );
  });

  // Each row gives the end of the test's name, the file reference, the facts expected of the slide
  // and the part of its document that matters. In the last row the id 'old' is unknown, but stock
  // key 'C' leads to track.
  it.each<[string, object, object, object]>([
    [
      "of the operator's own that is away stands under its name",
      { type: 'user_file', hash: 'bb', filename: 'b.mp4', media_type: 'video' },
      { customTitle: 'b.mp4', availabilityStatus: 'missing_local' },
      { visual: { kind: 'video', file_id: null, pending: true } },
    ],
    [
      'of the store has no slot before its kind is known',
      { type: 'store', file_id: 'new' },
      { customTitle: null, availabilityStatus: 'missing' },
      { legacy: { slide_type: 'media' } },
    ],
    [
      'of a kind that a later version writes is a file that is not here',
      { type: 'rented', media_type: 'audio' },
      { customTitle: null, availabilityStatus: 'missing' },
      { audio: { primary: { source: 'file', file_id: null, pending: true } } },
    ],
    [
      'is found by its key once its id has changed',
      { type: 'stock', file_id: 'old', stock_key: 'C' },
      { availabilityStatus: 'available', pending: [] },
      { audio: { primary: { file_id: 'track' } } },
    ],
  ])('whose file %s', (_, ref, facts, layers) => {
    const entry = { position: 0, slide_type: 'media', file_reference: ref };
    const slide = read(entry);
    expect(slide).toMatchObject({ ...facts, layers });
    // What is not here must wait in the primary slot with its reference untouched, even one of the
    // unknown type 'rented', or it could not be asked for later.
    if (slide.availabilityStatus !== 'available') expect(slide.pending).toEqual([{ slot: 'primary', ref }]);
  });

  it('reads texts that came as numbers, and refuses a kind that no slide has', () => {
    // The number 0 is falsy yet has to become the text '0' and not an absent text. The 30 seconds
    // appear although the entry gives no duration.
    expect(read({ slide_type: 'background', text_content: 0, custom_title: 2024 })).toMatchObject({
      customTitle: '2024',
      layers: { text: { text_content: '0' }, timing: { seconds: 30 } },
    });
    // The error has to name the column at fault.
    expect(() => read({ slide_type: 'hologram' })).toThrow("'slide_type'");
  });

  it.each([
    ['leave something out', { each_seconds: 12 }, { rotation: { each_seconds: 12, end_mode: 'loop' } }],
    ['add something', { each_seconds: 12, end_mode: 'once', shuffle: true }, { rotation: { end_mode: 'once' } }],
  ])('of a slideshow opens when its settings %s, and gives them back as they came', (_, settings, visual) => {
    // The settings travel as a JSON string inside the entry, hence the stringify here and the
    // parse in sent.
    const { layers } = read({ slide_type: 'group', group_id: 'g', group_config: JSON.stringify(settings) });
    expect(layers).toMatchObject({ visual });
    const sent = (doc: SlideDocument) => JSON.parse(String(write(doc).group_config));
    // The first case is read with end_mode 'loop' filled in, but the entry written back must not
    // contain it: only what came is sent.
    expect(sent(layers)).toEqual(settings);
    const shown = JSON.parse(String(project(layers).group_config));
    // Edits as an editor would, from the full projected settings with one value changed. Just
    // each_seconds may differ afterwards, from 12 to 5; defaults shown to the editor must not slip
    // into what is sent.
    const edited = editedDocument(layers, { group_config: JSON.stringify({ ...shown, each_seconds: 5 }) });
    expect(sent(edited ?? {})).toEqual({ ...settings, each_seconds: 5 });
  });

  it('of a slideshow keeps its place in it, and no role of its own', () => {
    const visual = { kind: 'children', backdrop: { kind: 'image', file_id: 'photo' } };
    const { group_config: config } = write({ visual, audio: { background: { source: 'file', file_id: 'bed' } } });
    const refs = { visual: { type: 'user_file', hash: 'aa' }, audio: { type: 'store', file_id: 'no' } };
    // The config names photo and bed, while the references say hash 'aa' and store file 'no'. The
    // reader's lookup has the hash under the id 'mine', so the picture is replaced by that id and
    // the sound stays pending.
    const entry = { slide_type: 'group', group_id: 'g', group_config: config, group_background_refs: refs };
    const show = read(entry, lookupOf({ mine: { contentHash: 'aa', accessType: 'user_media' } }));
    expect(show).toMatchObject({
      isGroupParent: true,
      groupIdToken: 'g',
      layers: { visual: { backdrop: { file_id: 'mine' } } },
      pending: [{ slot: 'group_background:audio' }],
    });
    // A group_id alone makes a child; the parent above is told by its slide_type 'group'. The role
    // 'pre' that came with the child is dropped.
    const child = read({ slide_type: 'background', group_id: 'g', service_role: 'pre' });
    expect(child).toMatchObject({ isGroupParent: false, groupIdToken: 'g', serviceRole: null });
  });
});

describe("a song slide's document", () => {
  const song = {
    songId: 'grace',
    fileId: 'pack',
    arrangement: { items: [], groups: {}, stems: {}, master: 1 },
    backgroundType: 'image',
    backgroundId: 'photo',
  };
  // The key later stands for a field that this version does not know; it has to survive reading
  // and writing.
  const doc = { v: 1, visual: { kind: 'video', file_id: 'film' }, timing: { policy: 'media' }, song, later: { a: 1 } };
  // pack is added to the lookup so that the song's own file can be referenced when the entry is
  // written.
  const entry = write(doc, lookupOf({ ...files, pack: {} }));
  // holdsSong is the answer to whether the song's package has been fetched here. A document that
  // incomingDocument does not accept is read as an empty one, which makes the comparisons below
  // fail.
  const readDocument = (lookup: FileLookup, holdsSong = false) => {
    const verdict = incomingDocument(entry.layers);
    return readIncomingDocument(verdict.trusted ? verdict.doc : {}, entry.layer_refs, lookup, () => holdsSong);
  };

  it('comes as it was written, with the files of this computer', () => {
    // photo is known here too, but without a hash, so it is a different file under the same id.
    // The reference has to win over the id, which is why backgroundId becomes 'mine'.
    const known = lookupOf({ ...files, photo: {}, mine: { accessType: 'user_media', contentHash: 'aa' }, pack: {} });
    const { layers, pending, resolvedStoreRefs } = readDocument(known, true);
    expect(layers).toEqual({ ...doc, song: { ...song, backgroundId: 'mine' } });
    expect([pending, resolvedStoreRefs]).toEqual([[], []]);
    // Its download is known here, but was never fetched.
    expect(readDocument(known).resolvedStoreRefs).toMatchObject([{ file_id: 'pack' }]);
  });

  it('tells of what is missing beside what the columns tell, and saves it again', () => {
    const { layers, pending } = readDocument(elsewhere);
    // The missing film is not in this list, because the columns already tell of it; listing it
    // here would report it twice.
    expect(pending.map(({ slot }) => slot)).toEqual(['document:song.backgroundId', 'song_package']);
    // With the package already held, one of the two references is left to wait for.
    expect(readDocument(elsewhere, true).pending).toHaveLength(1);
    // Everything but file_reference is written as before, since the document and its references
    // keep what this computer cannot look up.
    expect(write(layers, elsewhere)).toEqual({ ...entry, file_reference: null });
  });
});

describe('a connector', () => {
  // autoPadConfig is a JSON string and is compared as one, so its key order and the unknown key
  // later have to come back exactly.
  const transition: Transition = {
    type: 'auto_pad',
    overlapDurationSeconds: 3,
    fadeOutDurationSeconds: null,
    fadeInDurationSeconds: 0.5,
    fadeOutStartSeconds: null,
    autoPadConfig: '{"background":{"type":"image","file_id":"photo"},"later":1}',
    presenterNotes: 'Softly',
  };
  const options = { isStaticTarget: false, lookup: here };

  // Each row overrides fields of the transition above. In the second, a backdrop of type 'color'
  // still carries a file_id, which must be kept without being awaited.
  it.each<Partial<Transition>>([
    {},
    { autoPadConfig: '{"background":{"type":"color","file_id":"photo"}}' },
    { type: 'crossfade', autoPadConfig: null, presenterNotes: null },
    { type: 'wipe', autoPadConfig: '{"later":1}' },
  ])('with %j comes back as it went', (given) => {
    const entry = serializeTransition(4, { ...transition, ...given }, here);
    const back = deserializeTransitionEntry(entry, options);
    expect(back.pending).toEqual([]);
    expect(back.transition).toEqual({ ...transition, ...given });
    expect(serializeTransition(4, back.transition, here)).toEqual(entry);
  });

  it('keeps the reference of a backdrop that is not here', () => {
    const entry = serializeTransition(4, transition, here);
    // Written where photo is known and read where it is not, so the reference becomes pending.
    const { transition: stored, pending } = deserializeTransitionEntry(entry, { ...options, lookup: elsewhere });
    expect(pending).toEqual([{ slot: 'auto_pad_background', ref: entry.auto_pad_background_ref }]);
    // The lookup cannot rebuild the reference here, so the pending one is passed back in; without
    // it the entry would lose its backdrop's reference.
    expect(serializeTransition(4, stored, elsewhere, pending[0]?.ref)).toEqual(entry);
  });

  it('that pauses after a still holds the still', () => {
    const pause = { type: 'pause_until_advanced' };
    // A still has no end of its own to pause at, so the pause turns into a cut with an overlap of
    // 2 seconds and the slide itself is told to hold.
    expect(deserializeTransitionEntry(pause, { ...options, isStaticTarget: true })).toMatchObject({
      transition: { type: 'cut', overlapDurationSeconds: 2 },
      forcesHoldOnSlide: true,
    });
    // For a target that is not static the pause keeps its type and nothing is forced on the slide.
    expect(deserializeTransitionEntry(pause, options)).toMatchObject({ transition: pause, forcesHoldOnSlide: false });
  });
});

// Columns are the stamp, whether the playlist opens, and whether a warning is logged. An equal
// version opens and a higher one does not; a stamp without a desktop version sets no limit. A bare
// string is read like a desktop version. A malformed stamp opens with a warning, so '2.0.1-beta'
// passes although 2.0.1 would be too high.
it.each<[unknown, boolean, boolean]>([
  [{ desktop: '2.0.0', ios: '2.0.0' }, false, false],
  [{ desktop: '1.0.31' }, true, false],
  [{ ios: '9.9.9' }, true, false],
  ['1.0.32', false, false],
  [null, true, false],
  [{ desktop: '   ' }, true, true],
  ['2.0.1-beta', true, true],
])('a playlist for %j opens in version 1.0.31: %s', (stamp, supported, warns) => {
  const log = createRecordingLog();
  expect(gatePayload(stamp, '1.0.31', log).supported).toBe(supported);
  // Compares the whole log, so a well-formed or absent stamp must leave no line at all.
  expect(log.lines.map(({ name }) => name)).toEqual(warns ? ['cloud.gate.version-malformed'] : []);
});

it("names each of the operator's own files once, wherever it lies", () => {
  const own = (hash: unknown) => ({ type: 'user_file', hash });
  // The hash '2' stands both in a layer reference and in a file_reference, and one reference has
  // no hash. The result has '2' once, skips the null, and puts slides before transitions although
  // the playlist object lists transitions first.
  const slides = [{ layer_refs: { a: own('2') }, file_reference: own('1') }, own(null), { file_reference: own('2') }];
  expect(collectUserFileHashes({ transitions: [{ ref: own('3') }], slides })).toEqual(['2', '1', '3']);
});
