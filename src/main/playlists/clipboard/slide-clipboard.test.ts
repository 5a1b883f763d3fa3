import { beforeEach, describe, expect, it } from 'vitest';
import type { FileRow } from '../../db/schema';
import type { SlideClipboard } from '../channels/ports';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';
import { createSlideClipboard } from './slide-clipboard';

let rig: PlaylistRig;
let clipboard: SlideClipboard;
let evening: string;
/** Files that were added again, by the id that they had. */
let addedAgain: Record<string, string>;
beforeEach(() => {
  rig = createPlaylistRig();
  evening = rig.playlists.create({ title: 'Evening' }).id;
  addedAgain = {};
  clipboard = createSlideClipboard({
    ...rig,
    ...rig.order,
    // Only this path exists, so a test makes a file unreachable by giving it another, such as
    // '/gone'.
    fileExists: (path) => path === '/here',
    refs: {
      referenceFor(fileId) {
        const file = rig.files.getById(fileId);
        // A user_media file is called user_file in a reference; the other access types keep their
        // names.
        return file && { type: file.accessType === 'user_media' ? 'user_file' : file.accessType, file_id: fileId };
      },
      // `Object` turns null or a plain value into an object, so that reading file_id from it can't
      // throw.
      resolveFileReference: (fileRef) => addedAgain[String(Object(fileRef).file_id)] ?? null,
    },
  });
});
/**
 * The clone fails on anything that isn't plain data, such as a function, and cuts the copy off
 * from the store's own objects.
 */
const copy = (slideId: string) => structuredClone(clipboard.serialiseSlideForClipboard(slideId));
const paste = (slide: unknown, position: number | null = null) => clipboard.pasteSlide(evening, slide, position, {});
/**
 * Adds a video file that is present unless `file` says otherwise, and a slide that shows it. The
 * id returned is the slide's, not the file's.
 */
const film = (fileId: string, file: Partial<FileRow> = {}) => {
  rig.addFile(fileId, 'video', { localPath: '/here', ...file });
  return rig.playlists.addSlide({ playlistId: rig.playlistId, fileId }).id;
};

it('a slide is pasted with all that it holds', () => {
  const service = rig.createService();
  const id = film('film');
  rig.addFile('hall', 'image');
  service.updateSlide(id, {
    volume: 0.4,
    text_content: 'Hi',
    audio_background_type: 'file',
    audio_background_id: 'bed',
  });
  service.updateSlide(id, { custom_title: 'Opening', presenter_notes: 'Softly' });
  rig.addCards('Card');
  const { slide, needsDownload } = paste(copy(id), 0);
  const pasted = rig.playlists.getSlide(slide.id);
  expect(pasted).toMatchObject({ customTitle: 'Opening', presenterNotes: 'Softly', availabilityStatus: 'available' });
  expect([pasted?.layers, pasted?.playlistId, needsDownload]).toEqual([
    rig.playlists.getSlide(id)?.layers,
    evening,
    false,
  ]);

  const song = { songId: 'grace', arrangement: { items: [], groups: {}, stems: {}, master: 1 }, later: 1 };
  const layers = rig.playlists.addSlide({ playlistId: rig.playlistId, layers: { song } });
  // Compared with what the store holds for the source, so whatever it keeps of the song must come
  // through the copy.
  expect(rig.playlists.getSlide(paste(copy(layers.id)).slide.id)?.layers).toEqual(layers.layers);
});

it('a slideshow is pasted with its slides in their order', () => {
  // The titles that begin with a space are slides of Show. After stands outside the slideshow and
  // must not come along.
  const { Show = '' } = rig.addCards('Show', ' one', ' two', 'After');
  rig.playlists.addBackgroundSlide({ playlistId: evening, customTitle: 'Before' });
  const { slide } = paste(copy(Show), 0);
  expect(slide).toMatchObject({ slide_type: 'group', position: 0 });
  // Pasted at 0, the slideshow goes in as one block, and Before moves behind its last slide.
  expect(rig.titles(evening)).toEqual(['Show', ' one', ' two', 'Before']);
});

describe('a slide whose file', () => {
  // Each row gives the file's state, the status of the pasted slide and whether it waits for a
  // download. A pending file is coming already, so its slide counts as available and nothing more
  // is asked for.
  it.each<[string, Partial<FileRow>, string, boolean]>([
    ['is on its way', { status: 'pending', localPath: null }, 'available', false],
    ['is not here', { status: 'failed', localPath: null }, 'missing', true],
    ['was withdrawn', { contentRemovedAt: 5 }, 'content_removed', false],
    ["is the operator's and can't be opened", { accessType: 'user_media', localPath: '/gone' }, 'missing_local', false],
  ])('%s keeps it, and waits for it if it can come', (_, file, availability, waits) => {
    const { slide, needsDownload, pending } = paste(copy(film('film', file)));
    expect(slide).toMatchObject({ file_id: 'film', availability_status: availability });
    const fileRef = { type: 'store', file_id: 'film' };
    expect([needsDownload, pending]).toEqual([waits, waits ? [{ slideId: slide.id, slot: 'primary', fileRef }] : []]);
  });

  it('was deleted since waits for it too, unless only its owner has it', () => {
    // Copied before the rows are deleted, since `referenceFor` reads them. Afterwards the copy
    // alone can tell what kind of file it was.
    const copies = [copy(film('film')), copy(film('own', { accessType: 'user_media' }))];
    rig.sqlite.exec('DELETE FROM files');
    const pasted = copies.map((slide) => paste(slide));
    // The first file can be fetched again, so its slide waits for it. The operator's own can't, so
    // that slide is missing_local and asks for nothing.
    expect(pasted.map(({ slide }) => slide.availability_status)).toEqual(['missing', 'missing_local']);
    expect(pasted.map(({ needsDownload }) => needsDownload)).toEqual([true, false]);
  });

  it('was added again since plays that', () => {
    const slide = copy(film('old', { accessType: 'user_media' }));
    rig.sqlite.exec('DELETE FROM files');
    rig.addFile('new', 'video', { accessType: 'user_media', localPath: '/here' });
    // The old id now leads to the new file, so the paste must put the new id in both file_id and
    // primary_file_id.
    addedAgain = { old: 'new' };
    expect(paste(slide).slide).toMatchObject({
      file_id: 'new',
      primary_file_id: 'new',
      availability_status: 'available',
    });
  });

  // Without a file id there is nothing to look up, so the status comes over with the copy instead
  // of being worked out again.
  it('had never come is as it was', () => {
    const layers = { visual: { kind: 'image', file_id: null, pending: true } };
    const { id } = rig.playlists.addSlide({ playlistId: rig.playlistId, layers, availabilityStatus: 'media_expired' });
    expect(paste(copy(id)).slide).toMatchObject({ availability_status: 'media_expired', layers });
  });
});

it('nothing is pasted where there is no playlist or no slide', () => {
  const slide = copy(film('film'));
  // A slideshow that is sound itself, with one good child and one whose visual can't be read.
  const bad = { ...copy(rig.addCards('Show', ' one').Show ?? ''), children: [slide, { layers: { visual: 5 } }] };
  expect(() => clipboard.pasteSlide('gone', slide, null, {})).toThrow('Playlist not found');
  for (const nothing of [null, {}, { layers: { visual: { kind: 'hologram' } } }, bad]) {
    expect(() => paste(nothing)).toThrow('No clipboard slide');
  }
  // The refusal must come before anything is written: not even the slideshow or its good child may
  // be left behind.
  expect(rig.playlists.getSlides(evening)).toEqual([]);
  expect(() => copy('gone')).toThrow('Slide not found');
});
