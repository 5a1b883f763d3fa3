/*
 * Checks what a slide's panel shows: which sections it lists and in what order, how a backdrop is
 * kept in columns, and what its header says. Slides are built as partial rows over the test
 * defaults, then passed through the same steps: row, file state, form, section list. The backdrop
 * tests write a value to cells and read it back, and the header tests cover both a slide's own
 * name and a backdrop that takes its place.
 */
import { expect, it } from 'vitest';
import { audioBackgroundDisplay } from '../../../../../shared/playlists/editor/backdrop-display';
import type { LegacySlideWithTransition } from '../../../../../shared/playlists/playlist-rows';
import { BACKGROUND_NONE, colourBackground, fileBackground } from '../../../../../shared/slides/look/background-value';
import { backgroundColourTitle } from '../../../../../shared/slides/look/colour-presets';
import { slideRow, songView } from '../../../../../shared/testing/slide-rows';
import { downloadedFile } from '../../../window/downloads/testing/downloaded-file';
import { backdropCells, slideFill, soundBackdrop } from './backdrop';
import { formFromSlide } from './form/slide-form';
import { slidePanelHeader } from './panel-header';
import { fileStateOf, slideSettingsSections } from './sections';

const FLAGS = { keyTempoPillsEnabled: true, splitTrackMixerEnabled: false, vocalControlsEnabled: true };
const rowOf = (slide: Partial<LegacySlideWithTransition>) => slideRow({ id: 'slide', ...slide });

// Each row gives a label, the slide, its sections in order, then optional flag overrides and
// whether a download is under way. A film in a slideshow loses addAudio, volume and loop but keeps
// its trim. The song's video is stored as missing, yet shows downloading rather than availability,
// because a download under way outranks the stored status. With the mixer on, a film marked
// vocal_gated has no splitTrack.
it.each<[string, Partial<LegacySlideWithTransition>, string, object?, boolean?]>([
  [
    'a song to be reviewed',
    { slide_type: 'song', song: songView({ needsReview: true, simpleControls: true }) },
    'songNotice songPreview songSimple',
  ],
  [
    'a song in an order of its own',
    { slide_type: 'song', song: songView({ simpleControls: false }) },
    'songPreview songArrangement',
  ],
  [
    'a song that is on its way',
    { slide_type: 'song', song: songView({ title: null }) },
    'downloading songPreview',
    {},
    true,
  ],
  [
    'a film in a slideshow',
    { media_type: 'video', file_id: 'f', group_id: 'show' },
    'fileCard textOverlay splitTrack trim',
  ],
  ['a colour', { slide_type: 'background' }, 'backgroundPreview backgroundColour addAudio textOverlay timing'],
  [
    'a sound with a picture',
    { media_type: 'audio', file_id: 'f', audio_background_type: 'image', audio_background_id: 'p' },
    'audioBackground slideAudio textOverlay splitTrack loop trim',
  ],
  [
    'a sound alone',
    { media_type: 'audio', file_id: 'f' },
    'fileCard audioBackground textOverlay volume splitTrack loop trim',
  ],
  [
    'a song’s video that is being downloaded',
    { media_type: 'video', file_id: 'f', catalogue_song: true, music_key: 'D', availability_status: 'missing' },
    'downloading fileCard volume splitTrack loop trim keyTempo',
    {},
    true,
  ],
  [
    'a film without vocals of its own, under a mixer',
    { media_type: 'video', file_id: 'f', vocal_gated: true, availability_status: 'missing' },
    'availability fileCard addAudio textOverlay volume loop trim',
    { splitTrackMixerEnabled: true },
  ],
  [
    'the church’s own picture',
    { media_type: 'image', file_id: 'f', access_type: 'user_media' },
    'fileCard addAudio textOverlay timing imageFit',
  ],
  ['a video that waits for its song', { media_type: 'video', file_id: 'f', awaits_song: true }, 'fileCard'],
])('lays out %s', (_, slide, sections, flags, isComing = false) => {
  const row = rowOf(slide);
  const listed = slideSettingsSections(row, fileStateOf(row, isComing), formFromSlide(row), { ...FLAGS, ...flags });
  // Joining the list makes the order part of the check. The closing notes and actions are added
  // here because every branch ends with them.
  expect(listed.join(' ')).toBe(`${sections} notes actions`);
});

it('keeps what lies behind a slide in the columns of its kind', () => {
  const sound = rowOf({ media_type: 'audio' });
  const colour = rowOf({ slide_type: 'background' });
  // No backdrop, a colour and a file must each survive the trip into a sound's cells and back
  // unchanged.
  for (const value of [BACKGROUND_NONE, colourBackground('#8FBC8F'), fileBackground('video', 'sea')]) {
    expect(soundBackdrop(backdropCells(value, sound))).toEqual(value);
  }
  // The same colour on a colour slide goes to background_color instead, and the sound's column
  // stays empty.
  expect(backdropCells(colourBackground('#8FBC8F'), colour)).toMatchObject({
    background_color: '#8FBC8F',
    audio_background_id: null,
  });
  const fill = (stored: string | null, inSlideshow: boolean) =>
    slideFill(formFromSlide({ ...colour, background_color: stored }), inSlideshow);
  // With no stored colour, a slide by itself falls back to black, while one in a slideshow has no
  // fill. A stored colour counts in both its letter cases and comes out in capitals.
  expect([fill(null, false), fill(null, true), fill('#8fbc8f', true)]).toMatchObject([
    { kind: 'colour', colour: '#000000' },
    { kind: 'none', colour: null },
    { kind: 'colour', colour: '#8FBC8F' },
  ]);
});

it('is headed by the slide’s name, or by what is seen first', () => {
  // A null backdrop makes the header fall through to the slide's own titles.
  const head = (slide: Partial<LegacySlideWithTransition>) => slidePanelHeader(rowOf(slide), null);
  const store = { product_title: 'Lanterns', variant_title: 'Piano', thumbnail_url: 'https://a.example/t.jpg' };
  // A sound shows its variant as the subtitle; the video below has the same variant but leaves it
  // out.
  expect(head({ ...store, media_type: 'audio' })).toMatchObject({ title: { name: 'Lanterns' }, subtitle: 'Piano' });
  expect(head({ ...store, media_type: 'video', catalogue_song: true })).toMatchObject({
    ...{ subtitle: null, thumbnail: 'https://a.example/t.jpg', videoFormat: true, compact: true },
  });
  // The row does have a thumbnail address, but stock media drops it.
  expect(head({ ...store, media_type: 'image', stock: true }).thumbnail).toBeNull();
  // Without a custom title, a colour slide's heading is given as copy rather than as a name.
  expect(head({ slide_type: 'background', background_color: '#8FBC8F' }).title).toEqual({
    copy: backgroundColourTitle('#8FBC8F'),
  });

  // With a picture behind the sound, the heading is the picture's file name instead of the slide's
  // title.
  const sound = rowOf({ media_type: 'audio', audio_background_type: 'image', audio_background_id: 'sea' });
  const file = downloadedFile({ file_id: 'sea', filename: 'sea.jpg', status: 'completed', media_type: 'image' });
  const backdrop = audioBackgroundDisplay(sound, { file, isComing: false, hasFailed: false }, backgroundColourTitle);
  expect(slidePanelHeader(sound, backdrop).title).toEqual({ name: 'sea.jpg' });
  // A pending backdrop is answered before the slide is looked at, so the sound's own title doesn't
  // appear in the meantime.
  expect(slidePanelHeader(sound, 'pending').title).toEqual({ copy: 'Untitled' });
});
