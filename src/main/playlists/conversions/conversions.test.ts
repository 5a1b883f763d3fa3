/*
 * Runs the slide conversions through the playlists service on a test rig and checks the legacy
 * rows they answer, the stored documents, the reported changes and the log. Round trips show that
 * a visual survives going behind a sound or service music and coming back. Tables of refusals pair
 * a call with the message it must fail with. The rig is built anew before each test, so tests
 * share no slides or reports.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { PlaylistsService } from '../service';
import { createPlaylistRig, type PlaylistRig } from '../testing/playlist-rig';

let rig: PlaylistRig;
let service: PlaylistsService;
let playlistId: string;
beforeEach(() => {
  rig = createPlaylistRig();
  service = rig.createService();
  playlistId = rig.playlistId;
  // The ids are used as file names throughout: hall is the picture, film the video, and track and
  // other are two sounds, which a change from audio to audio needs.
  for (const [fileId, type] of [
    ['hall', 'image'],
    ['film', 'video'],
    ['track', 'audio'],
    ['other', 'audio'],
  ] as const) {
    rig.addFile(fileId, type);
  }
});

const add = (fileId: string) => service.addSlide(playlistId, fileId).id;
/**
 * The document itself and not the legacy row, so that a comparison covers the slots as they are
 * stored.
 */
const stored = (slideId: string) => rig.playlists.getSlide(slideId)?.layers;
/**
 * A valid choice of a music package. It names no volume and no crossfade.
 */
const music = { source: 'stock_pool', pool: { theme: 'upbeat', piano: false, christmas: false } };

describe('a picture with a sound', () => {
  it.each(['hall', 'film'])('gives %s back when the sound goes', (fileId) => {
    const id = add(fileId);
    // A fit other than the default contain, and a text, so that losing either on the way would
    // show.
    service.updateSlide(id, { image_fit: 'cover', text_content: 'Hi' });
    const before = stored(id);
    expect(service.rearrangeSlideToAudio(id, 'track')).toMatchObject({
      file_id: 'track',
      audio_background_id: fileId,
      audio_background_image_fit: 'cover',
      text_content: 'Hi',
    });
    expect(rig.changes.at(-1)).toEqual({ kind: 'audio-added', playlistId });
    service.removeAudioFromSlide(id);
    // Timing is split off, so the equality covers the other slots; for timing, the policy from
    // before the round trip is checked.
    const { timing, ...slots } = stored(id) ?? {};
    const { timing: was, ...given } = before ?? {};
    expect(slots).toEqual(given);
    expect(was).toMatchObject({ policy: fileId === 'hall' ? 'hold' : 'media' });
  });

  it('gives a colour back too', () => {
    // No colour is given here, and #000000 is what has to come out.
    const { id } = service.addBackgroundSlide(playlistId, {});
    expect(service.rearrangeSlideToAudio(id, 'track')).toMatchObject({
      slide_type: 'media',
      audio_background_type: 'color',
      audio_background_id: '#000000',
    });
    expect(service.removeAudioFromSlide(id)).toMatchObject({
      slide_type: 'background',
      file_id: null,
      background_color: '#000000',
      frame_duration_seconds: 30,
    });
  });

  it('is refused where there is nothing to keep or nothing to play', () => {
    const { id: show } = service.addSlideshow(playlistId, {});
    // The picture would be accepted outside a slideshow, so the refusal comes from its place
    // inside one.
    const child = service.addSlide(playlistId, 'hall', null, show).id;
    const picture = add('hall');
    // The calls are wrapped in functions because expect has to make them itself to catch the
    // error.
    const refusals: [() => unknown, string][] = [
      [() => service.rearrangeSlideToAudio(child, 'track'), 'A slide inside a slideshow cannot have its own audio'],
      [() => service.rearrangeSlideToAudio(show, 'track'), 'Only image, video and colour slides can have audio added'],
      [() => service.rearrangeSlideToAudio(picture, 'gone'), 'Audio file not found'],
      [() => service.rearrangeSlideToAudio(picture, 'film'), 'Selected file is not an audio file'],
      [() => service.removeAudioFromSlide(picture), 'This slide has no visual to keep'],
    ];
    for (const [refused, reason] of refusals) expect(refused).toThrow(reason);
  });

  it('never takes the bed of a picture for its backdrop', () => {
    const id = add('hall');
    // The type file marks a bed. It is neither color, image nor video, so the id beside it does
    // not count as a visual.
    service.updateSlide(id, { audio_background_type: 'file', audio_background_id: 'track' });
    expect(() => service.removeAudioFromSlide(id)).toThrow('This slide has no visual to keep');
  });
});

describe('other media', () => {
  const file = (fileId: string) => ({ kind: 'file', fileId }) as const;
  const colour = { kind: 'colour', colour: '#102030' } as const;

  it('keep the settings that they share with the old', () => {
    const id = add('hall');
    service.rearrangeSlideToAudio(id, 'track');
    service.updateSlide(id, { volume: 0.5, start_time_seconds: 4, key_offset: 1 });
    // Audio to audio: the settings stay, the picture stays behind, and only the music key is
    // emptied.
    expect(service.changeSlideMedia(id, file('other'))).toMatchObject({
      file_id: 'other',
      volume: 0.5,
      start_time_seconds: 4,
      key_offset: 1,
      music_key: null,
      audio_background_id: 'hall',
    });
    // Audio to picture shares nothing, so volume returns to 1, the start to 0, and the slide gets
    // 30 seconds and a hold.
    expect(service.changeSlideMedia(id, file('hall'))).toMatchObject({
      file_id: 'hall',
      volume: 1,
      start_time_seconds: 0,
      audio_background_id: null,
      frame_duration_seconds: 30,
      hold_until_advanced: 1,
    });
    // Twelve differs from the default of 30, so the next change proves that the length is carried
    // from picture to colour.
    service.updateSlide(id, { frame_duration_seconds: 12, image_fit: 'cover' });
    expect(service.changeSlideMedia(id, colour)).toMatchObject({
      slide_type: 'background',
      background_color: '#102030',
      frame_duration_seconds: 12,
    });
    expect(rig.log.lines.at(-1)).toMatchObject({
      name: 'playlists.slide.media-changed',
      payload: { from: 'image', to: 'colour', keptAudioBackground: false },
    });
    // The slide is a colour by now; the unknown file is refused whatever the slide holds.
    expect(() => service.changeSlideMedia(id, file('gone'))).toThrow('File not found');
  });

  it("take the name of the operator's own file off the slide, and no other", () => {
    rig.addFile('own', 'image', { accessType: 'user_media', filename: 'b.jpg', customTitle: 'Harvest' });
    // The same file told in two ways: with a row here, and as one that the document still awaits.
    const here = { visual: { kind: 'image', file_id: 'own' } };
    const away = { awaited: { primary: { type: 'user_file', filename: 'b.jpg', title: 'Harvest' } } };
    // Six slides, the three titles for the present file and then the same three for the awaited
    // one. File name and title are both cleared, while Welcome was typed by hand and stays.
    const names = [here, away].flatMap((layers) =>
      ['b.jpg', 'Harvest', 'Welcome'].map((customTitle) => {
        const { id } = rig.playlists.addSlide({ playlistId, layers, customTitle });
        return service.changeSlideMedia(id, file('hall')).custom_title;
      }),
    );
    expect(names).toEqual([null, null, 'Welcome', null, null, 'Welcome']);
  });

  // Outside a slideshow, a picture in place of a film would get a hold of 1; inside one it must be
  // 0.
  it('never hold a slide of a slideshow', () => {
    const { id: show } = service.addSlideshow(playlistId, {});
    const { id } = service.addSlide(playlistId, 'film', null, show);
    expect(service.changeSlideMedia(id, file('hall'))).toMatchObject({ hold_until_advanced: 0 });
  });

  it('take the place of a song', () => {
    const song = { songId: 'grace', arrangement: { items: [], groups: {}, stems: {}, master: 1 } };
    const { id } = rig.playlists.addSlide({ playlistId, layers: { song }, customTitle: 'Grace' });
    // Sets a reset mark first, so that the null expected below shows it was cleared.
    rig.playlists.setSongReset(id, 5);
    const changed = service.changeSlideMedia(id, colour);
    expect(changed).toMatchObject({ slide_type: 'background', custom_title: null, song_reset_at: null });
    expect(changed.layers).not.toHaveProperty('song');
  });
});

describe('service music under a picture', () => {
  it('makes an entry of the slide, and a slide of the entry', () => {
    const id = add('film');
    const before = stored(id);
    // The volume of 0.2 and the crossfade of 4 seconds are filled in by the conversion, as the
    // choice names neither.
    expect(service.convertSlideToGroupEntry(id, music)).toMatchObject({
      slide_type: 'group',
      layers: {
        visual: { kind: 'children', backdrop: { kind: 'video', file_id: 'film', fit: 'contain' } },
        audio: { background: { source: 'pool', pool: music.pool, volume: 0.2, seam_crossfade_seconds: 4 } },
      },
    });
    // The report must carry the document from before the change, which is why it was kept above.
    expect(rig.changes.at(-1)).toMatchObject({ kind: 'slide-rewritten', before: { layers: before } });
    // The video sounds again.
    expect(service.convertGroupEntryToSlide(id).layers).toEqual(before);
  });

  it('is refused where it does not fit', () => {
    // An empty slideshow without a backdrop, which serves two refusals: it already is a slideshow,
    // and it has no visual to keep.
    const { id: show } = service.addSlideshow(playlistId, {});
    const picture = add('hall');
    const refusals: [() => unknown, string][] = [
      [() => service.convertSlideToGroupEntry(show, music), 'This entry is already a slideshow'],
      [
        () => service.convertSlideToGroupEntry(picture, { source: 'file', file_id: 'track' }),
        'Pre & Post Service Music selection is not valid',
      ],
      [
        () => service.convertSlideToGroupEntry(add('track'), music),
        'Only image, video and colour slides can take Pre & Post Service Music',
      ],
      [() => service.convertGroupEntryToSlide(picture), 'This slide is not a slideshow'],
      [() => service.convertGroupEntryToSlide(show), 'This slideshow has no visual to keep'],
    ];
    for (const [refused, reason] of refusals) expect(refused).toThrow(reason);
    // Added after the loop, because the count of children is checked before the backdrop and would
    // hide the refusal for a missing visual.
    service.addSlide(playlistId, 'hall', null, show);
    expect(() => service.convertGroupEntryToSlide(show)).toThrow('cannot become a single slide');
  });
});
