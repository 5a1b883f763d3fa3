/*
 * Tests how files find their place in a pulled playlist when they arrive after it. Most tests pull
 * one slide whose files have no rows yet, add rows with `arrive`, link them by slot and read the
 * stored slide again; the last ones look at expired files and at mending slides from the types of
 * their files. All share one `rig`, made anew before each test, so the same file ids can serve
 * throughout. A file's row has to be added before its link, as the link takes the media type from
 * that row.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { AwaitedSlot } from '../../../shared/slides/awaited-files';
import { recordOf } from '../../../shared/values/json';
import type { FileRow } from '../../db/schema';
import type { DownloadReference } from '../references/download-reference';
import { createPullRig } from '../testing/pull-rig';

/**
 * The helpers below read this when they are called, not when they are defined, so each works on
 * the rig of the running test.
 */
let rig: ReturnType<typeof createPullRig>;
beforeEach(() => {
  rig = createPullRig();
});

/**
 * Pulls a playlist of one slide as a new one and hands back what a test needs to link its files.
 * Two calls with the same entry make two separate playlists.
 */
const pull = (slide: object, transitions: readonly object[] = []) => {
  const pulled = rig.apply({ data: { slides: [{ position: 0, ...slide }], transitions } }, { mode: 'new' });
  const slideId = rig.playlists.getSlides(pulled.playlistId)[0]?.id ?? '';
  // Reads the slide again on each call, so that an expectation sees what the last link has
  // written.
  const stored = () => {
    const found = rig.playlists.getSlide(slideId);
    if (!found) throw new Error('The slide has gone');
    return found;
  };
  // Throws if the pull asked for no such file; otherwise a test could pass because nothing was
  // linked.
  const reference = (slot: AwaitedSlot) => {
    const found = pulled.filesToDownload.find((file) => file.slot === slot);
    if (!found) throw new Error(`Nothing to download for ${slot}`);
    return found;
  };
  // A file without a row is linked with the type null, as one whose type nobody knows.
  const link = (slot: AwaitedSlot, fileId: string) =>
    rig.linkDownloadedFile(pulled.playlistId, reference(slot), fileId, rig.files.getById(fileId)?.mediaType ?? null);
  return { ...pulled, slideId, stored, reference, link };
};

/**
 * These references tell a media type, while those from the store below tell none. So both ways are
 * covered: a type announced beforehand and one learned when the file arrives.
 */
const stock = (fileId: string, media_type: string) => ({ type: 'stock', file_id: fileId, media_type });
const store = (fileId: string) => ({ type: 'store', file_id: fileId });
/**
 * The ids used here stand for their types. An id outside this table, such as "film-2", is added
 * with an empty type, which linking takes for unknown.
 */
const types: Readonly<Record<string, string>> = { track: 'audio', bed: 'audio', film: 'video', photo: 'image' };
const arrive = (fileId: string, given: Partial<FileRow> = {}) => rig.addFile(fileId, types[fileId] ?? '', given);

/**
 * Settings for many columns at once: if writing a file into the slide loses one of them, the
 * comparison with a whole slide shows it.
 */
const settings = {
  ...{ volume: 0.25, music_key: 'Bb', start_time_seconds: 4, end_time_seconds: 90, image_fit: 'cover' },
  ...{ audio_background_image_fit: 'contain', text_content: 'Hi', background_color: '#102030' },
};

describe('the files of a slide', () => {
  // Each row gives the main file, the file behind it and the type that the columns tell for the
  // latter. In the last row the reference announces an image, but the row of "track" says audio:
  // the file's own type has to win.
  it.each<[string, object, object, string]>([
    ['a track before its picture', stock('track', 'audio'), stock('photo', 'image'), 'image'],
    ['a track from the store before its film', store('track'), store('film'), 'video'],
    ['a film over its bed', stock('film', 'video'), store('bed'), 'file'],
    ['a film from the store over its bed', store('film'), store('bed'), 'file'],
    ['a picture that was a track once', store('photo'), store('film'), 'video'],
    ['a track that was told to be a picture', stock('track', 'image'), store('photo'), 'image'],
  ])('make of it what they would have, had they been here, in any order: %s', (_, main, behind, type) => {
    const entry = {
      ...{ slide_type: 'media', file_reference: main, audio_background_type: type, audio_background_ref: behind },
      ...settings,
    };
    const orders: AwaitedSlot[][] = [
      ['primary', 'audio_background'],
      ['audio_background', 'primary'],
    ];
    // Both slides are pulled before any file has a row, one for each order of arrival.
    const waiting = orders.map(() => pull(entry));
    const ids = { primary: String(recordOf(main).file_id), audio_background: String(recordOf(behind).file_id) };
    Object.values(ids).forEach((fileId) => void arrive(fileId));
    waiting.forEach(({ link }, index) => {
      for (const slot of orders[index] ?? []) link(slot, slot === 'primary' ? ids.primary : ids.audio_background);
    });
    // The yardstick: the same entry pulled now that both files are here. Both late slides must end
    // with exactly its layers.
    const { stored } = pull(entry);
    expect(waiting.map((slide) => slide.stored().layers)).toEqual([stored().layers, stored().layers]);
    expect(waiting.map((slide) => slide.stored().availabilityStatus)).toEqual(['available', 'available']);
  });

  it('keep what the operator has set meanwhile', () => {
    const { link, slideId, stored } = pull({ slide_type: 'media', file_reference: store('track'), ...settings });
    // Changed while the file is still on its way. The link rebuilds the slide from its columns, so
    // it has to start from the present 0.75 and not from the pulled 0.25, and still keep the
    // pulled key.
    rig.createService().updateSlide(slideId, { volume: 0.75, frame_duration_seconds: 20 });
    arrive('track');
    link('primary', 'track');
    expect(stored().layers).toMatchObject({ audio: { primary: { file_id: 'track', volume: 0.75, music_key: 'Bb' } } });
    expect(rig.push(stored().playlistId).data.slides[0]).toMatchObject({ ...settings, volume: 0.75 });
  });

  it('come where the slide has moved to, and never into one that the operator has filled', () => {
    const { link, slideId, stored, playlistId } = pull({ slide_type: 'media', file_reference: store('film') });
    // Moves the waiting slide from position 0 to 1, while the reference dates from the time before
    // the move. The card now stands at 0 and must not get the film.
    const card = rig.playlists.addBackgroundSlide({ playlistId, position: 0, color: '#102030' });
    ['film', 'photo'].forEach((fileId) => void arrive(fileId));
    link('primary', 'film');
    expect([stored().position, stored().primaryFileId]).toEqual([1, 'film']);
    expect(rig.playlists.getSlide(card.id)?.layers).toEqual(card.layers);

    link('primary', 'photo');
    // A slide with a colour names no file that could clash with the film, so here it is the kind
    // of slide that has to turn the link down.
    rig.createService().changeSlideMedia(slideId, { kind: 'colour', colour: '#405060' });
    link('primary', 'film');
    expect(stored().layers).toMatchObject({ visual: { kind: 'color', color: '#405060' } });
  });

  it('can be played once the file itself is here, whatever else has come', () => {
    const refs = { file_reference: stock('track', 'audio'), audio_background_ref: store('photo') };
    const { link, stored } = pull({ slide_type: 'media', audio_background_type: 'image', ...refs });
    arrive('photo');
    link('audio_background', 'photo');
    // The photo lies behind the track. That it is here says nothing of the main file, so the slide
    // stays missing.
    rig.playlists.markFileSlidesAvailable('photo');
    expect(stored().availabilityStatus).toBe('missing');
    // A pending file is linked at once, so that the slide names it, but the slide becomes
    // available only when the file is reported as here.
    arrive('track', { status: 'pending' });
    link('primary', 'track');
    expect([stored().availabilityStatus, stored().primaryFileId]).toEqual(['missing', 'track']);
    rig.playlists.markFileSlidesAvailable('track');
    expect(stored().availabilityStatus).toBe('available');
  });

  it('take the place of one that was removed', () => {
    const { link, stored } = pull({ slide_type: 'media', file_reference: store('film') });
    ['film', 'photo'].forEach((fileId) => void arrive(fileId));
    link('primary', 'film');
    // Turned down, since "film" still has a row that isn't removed. After the soft delete below,
    // the same link goes through.
    link('primary', 'photo');
    expect(stored().primaryFileId).toBe('film');
    rig.files.softDelete('film');
    link('primary', 'photo');
    expect(stored().primaryFileId).toBe('photo');
  });

  it("take the name of the operator's own file off the slide", () => {
    const file = { type: 'user_file', hash: 'aa', filename: 'b.jpg', media_type: 'image' };
    // One slide without a title and one with its own. The first shows the file's name until the
    // file comes; a push must not send that name as if somebody had typed it.
    const [named, titled] = [{}, { custom_title: 'Hymn' }].map((title) =>
      pull({ slide_type: 'media', file_reference: file, ...title }),
    );
    expect(named?.stored().customTitle).toBe('b.jpg');
    const saved = [named, titled].map((slide) => rig.push(slide?.playlistId ?? '').data.slides[0]?.custom_title);
    expect(saved).toEqual([null, 'Hymn']);
    arrive('photo');
    named?.link('primary', 'photo');
    titled?.link('primary', 'photo');
    expect([named?.stored().customTitle, titled?.stored().customTitle]).toEqual([null, 'Hymn']);
  });
});

it('the files behind a slideshow and a pad go there, unless a colour or another file is there now', () => {
  const show = rig.playlists.addGroupSlide({
    playlistId: rig.playlistId,
    backdrop: { kind: 'image', file_id: 'photo' },
    bed: { source: 'file', file_id: 'bed' },
  });
  // The unknown key `later` has to survive when the file id inside this text is exchanged.
  const pad = JSON.stringify({ background: { type: 'image', file_id: 'photo' }, later: 1 });
  rig.playlists.setTransition({
    playlistId: rig.playlistId,
    fromSlideId: show.id,
    type: 'auto_pad',
    autoPadConfig: pad,
  });
  ['photo', 'bed', 'film'].forEach((fileId) => void arrive(fileId));
  const { data } = rig.push(rig.playlistId);
  // The push above ran while the files had rows. Without them, the pull finds none here and asks
  // for all three places.
  rig.sqlite.exec('DELETE FROM files');

  const pulled = rig.apply({ data }, { mode: 'new' });
  expect(pulled.filesToDownload.map(({ slot }) => slot)).toEqual([
    'group_background:visual',
    'group_background:audio',
    'auto_pad_background',
  ]);
  // Pushed before anything has arrived: the waiting pad must go back to the account unchanged.
  expect(rig.push(pulled.playlistId).data.transitions).toEqual(data.transitions);
  // Links all three files under new ids, "photo" as "photo-here" for instance. The type can be
  // null, because neither slideshows nor pads look at it.
  const link = (suffix: string) => {
    for (const reference of pulled.filesToDownload) {
      const fileId = `${reference.file_id}${suffix}`;
      // The photo is wanted twice, by the slideshow and by the pad, so its row may exist already.
      if (!rig.files.exists(fileId)) arrive(fileId);
      rig.linkDownloadedFile(pulled.playlistId, reference, fileId, null);
    }
    const [slide] = rig.playlists.getSlides(pulled.playlistId);
    return [slide?.layers, rig.playlists.getTransitionsByPlaylist(pulled.playlistId)[0]?.autoPadConfig];
  };
  const linked = link('-here');
  expect(linked).toMatchObject([
    { visual: { backdrop: { file_id: 'photo-here' } }, audio: { background: { file_id: 'bed-here' } } },
    pad.replace('photo', 'photo-here'),
  ]);
  expect(linked[0]).not.toHaveProperty('awaited');
  // The places now hold files that have rows here, so a second round with other ids changes
  // nothing.
  expect(link('-late')).toEqual(linked);
});

describe("a song's files", () => {
  const song = {
    ...{ songId: 'grace', fileId: 'pack', backgroundType: 'image', backgroundId: 'photo' },
    arrangement: { items: [], groups: {}, stems: {}, master: 1 },
  };
  const layers = { v: 1, visual: { kind: 'video', file_id: 'film', fit: 'contain' }, song, later: 1 };
  // The keys of `layer_refs` are paths in the document. The film's path is the slide's main file,
  // so it comes out as "primary" and not as a slot of its own.
  const entry = {
    ...{ slide_type: 'media', file_reference: store('film'), layers: JSON.stringify(layers) },
    layer_refs: { 'visual.file_id': store('film'), 'song.backgroundId': store('photo'), 'song.fileId': store('pack') },
  };

  it('are named in its document, and nothing else of it changes', () => {
    const { link, stored, filesToDownload } = pull(entry);
    expect(filesToDownload.map(({ slot }) => slot)).toEqual(['primary', 'document:song.backgroundId', 'song_package']);
    ['film-2', 'photo-2', 'pack-2'].forEach((fileId) => void arrive(fileId));
    const before = stored().layers;
    // The package is downloaded for the song, but its link leaves the document as it was.
    link('song_package', 'pack-2');
    expect(stored().layers).toEqual(before);
    link('document:song.backgroundId', 'photo-2');
    link('primary', 'film-2');
    expect(stored().layers).toMatchObject({
      visual: { file_id: 'film-2' },
      song: { ...song, backgroundId: 'photo-2' },
      later: 1,
    });
    expect(stored().availabilityStatus).toBe('available');

    // "photo-2" has a row by now, so "photo" is turned down, and the log tells of it.
    link('document:song.backgroundId', 'photo');
    expect(stored().layers.song).toMatchObject({ backgroundId: 'photo-2' });
    expect(rig.log.lines.at(-1)?.name).toBe('playlists.slide-shape.song-link-unplaced');
  });
});

it('a slide whose file the account has lost says so, under the name of the file if it has none', () => {
  const { stored, reference, playlistId } = pull({ slide_type: 'media', file_reference: store('film') });
  const expired: DownloadReference = { ...reference('primary'), filename: 'a.mp4' };
  rig.markSlideExpired(playlistId, expired);
  expect(stored()).toMatchObject({ availabilityStatus: 'media_expired', customTitle: 'a.mp4' });
  // The first call gave the slide the title "a.mp4"; a later name doesn't replace it.
  rig.markSlideExpired(playlistId, { ...expired, filename: 'b.mp4' });
  expect(stored().customTitle).toBe('a.mp4');
});

describe('a slide without the shape of its file', () => {
  it('is mended once the type of the file is known, and keeps what it had', () => {
    const { link, stored } = pull({ slide_type: 'media', file_reference: store('track'), ...settings });
    // With no type to go by, the link takes the file for a picture. Being a track, it then sits in
    // the wrong part of the slide.
    arrive('track', { mediaType: null, status: 'failed' });
    link('primary', 'track');
    expect(stored().layers).toMatchObject({ visual: { kind: 'image', file_id: 'track' } });
    expect(rig.relinkCompletedFile('track')).toBe(0);
    rig.files.update('track', { mediaType: 'audio' });
    // The first call moves the file to the audio, the second finds nothing left to do. Only the
    // shape is mended: the file has failed, so the slide stays missing.
    expect([rig.relinkCompletedFile('track'), rig.relinkCompletedFile('track')]).toEqual([1, 0]);
    expect(stored()).toMatchObject({
      availabilityStatus: 'missing',
      layers: { audio: { primary: { file_id: 'track', volume: 0.25, music_key: 'Bb' } } },
    });
  });

  it('has its sound and its picture put right, if both are known', () => {
    // Each file sits where the other belongs.
    const swapped = {
      visual: { kind: 'image', file_id: 'track' },
      audio: { primary: { source: 'file', file_id: 'photo', volume: 0.5 } },
    };
    const { id } = rig.playlists.addSlide({ playlistId: rig.playlistId, layers: swapped });
    arrive('track');
    const repair = () => rig.repairSlideShapes(rig.playlistId);
    // The photo has no row yet. Knowing the track's type alone isn't enough to exchange the two.
    expect(repair()).toBe(0);
    expect(rig.log.lines.at(-1)?.name).toBe('playlists.slide-shape.heal-type-unknown');
    arrive('photo');
    // One slide mended, then none. The volume of 0.5 belongs to the audio part and stays there
    // while the ids change places.
    expect([repair(), repair()]).toEqual([1, 0]);
    expect(rig.playlists.getSlide(id)?.layers).toMatchObject({
      visual: { kind: 'image', file_id: 'photo' },
      audio: { primary: { file_id: 'track', volume: 0.5 } },
    });
  });
});
