/*
 * Describes pictures of the side panel as it stands for different slides, for a connector and for
 * the end of the playlist. One made-up playlist and one set of bridge replies serve them all, and
 * a picture can add replies, sizes or further clicks. Each is reached as a user would reach it, by
 * opening the playlist and clicking a row, so the selectors depend on the ids given to the slides
 * here.
 */
import type { SongEditorOpening } from '../../../../shared/ipc/songs';
import type { TransitionFacts } from '../../../../shared/playlists/editor/connectors/transition-facts';
import type { LegacySlideWithTransition } from '../../../../shared/playlists/playlist-rows';
import { connector, songView } from '../../../../shared/testing/slide-rows';
import dawnArt from '../../pictures/art/dawn.svg';
import fieldsArt from '../../pictures/art/fields.svg';
import nightArt from '../../pictures/art/night.svg';
import seaArt from '../../pictures/art/sea.svg';
import windowArt from '../../pictures/art/window.svg';
import type { Picture, Pictures } from '../../pictures/picture';
import { art, settled } from '../../pictures/tools';
import { EXAMPLE_END_SEC, exampleItems, exampleSong } from '../../testing/example-song';
import { downloadedFile } from '../../window/downloads/testing/downloaded-file';
import { PlaylistsScreen } from '../playlists/playlists-screen';
import { playlistAnswers, type StoredSlide } from '../playlists/test-rig';

/**
 * Taken out of a mapped array, a name may count as undefined under strict index checks, which is
 * why its uses fall back to null.
 */
const [dawn, fields, night, sea, hall] = [dawnArt, fieldsArt, nightArt, seaArt, windowArt].map(art);

/**
 * Shared by the slides 'film' and 'gone'. Each spreads it and then adds its own settings, so a
 * change here shows in both pictures.
 */
const film: Partial<LegacySlideWithTransition> = {
  file_id: 'harbour',
  media_type: 'video',
  custom_title: 'Letters from the harbour school, read by this year’s leavers',
  file_title: 'harbour-school_final_v3 (2).mp4',
  extension: 'mp4',
  file_size: 118_000_000,
  resolution: '1080p',
  duration_seconds: 200,
  preview_image_path: fields ?? null,
  user_media: true,
  access_type: 'user_media',
  local_path: '/films/harbour.mp4',
};

/**
 * The selectors further down find slides by these ids. Between them the rows cover a picture, two
 * songs, a film that is there and one that is missing, a sound with a picture behind it, and a
 * plain colour. The connectors after 'lanterns' and 'film' have pictures of their own, so their
 * kinds matter too.
 */
const SLIDES: readonly StoredSlide[] = [
  {
    id: 'call',
    file_id: 'morning',
    media_type: 'image',
    custom_title: 'Call to worship',
    file_title: 'Morning over the hills.jpg',
    extension: 'jpg',
    file_size: 2_400_000,
    resolution: '3840 × 2160',
    preview_image_path: dawn ?? null,
    user_media: true,
    access_type: 'user_media',
    image_fit: 'cover',
    text_content: 'O come, let us sing\nPsalm 95',
    text_font_size: 128,
    text_vertical_alignment: 'bottom',
    presenter_notes: 'Miriam welcomes everyone from the lectern. Wait for her nod, then Next.',
    transition: connector('crossfade'),
  },
  {
    id: 'lanterns',
    slide_type: 'song',
    variant_title: 'Piano and choir',
    thumbnail_url: night ?? null,
    presenter_notes: 'Quietly. Verse 3 without the drums.',
    song: songView({
      simpleControls: true,
      hasVocals: true,
      master: 0.85,
      vocalLevel: 0.35,
      tempoPercent: -4,
      arrangementName: 'Evening, quietly',
      ccli: '22324',
      copyright: 'Public domain',
      background: { type: 'stock', id: 'night', fileId: 'night' },
    }),
    transition: connector('auto_pad', {
      auto_pad_config: JSON.stringify({ purpose: 'link', mode: 'timed', totalTime: 30 }),
      presenter_notes: 'Tom prays over this. Next when he steps back.',
    }),
  },
  {
    id: 'well',
    slide_type: 'song',
    variant_title: 'Full band',
    thumbnail_url: sea ?? null,
    song: songView({
      title: 'It Is Well with My Soul',
      author: 'Horatio Spafford',
      key: 'D',
      keyOffset: 1,
      durationSec: 200,
      simpleControls: false,
      newerArrangement: 'Choir version',
      arrangementName: 'Choir version',
      background: { type: 'image', id: 'sea', fileId: 'sea' },
    }),
    transition: connector('pause_until_advanced'),
  },
  {
    id: 'film',
    ...film,
    volume: 0.8,
    split_track_enabled: 1,
    split_track_right_volume: 0.4,
    start_time_seconds: 10,
    end_time_seconds: 180,
    transition: connector('crossfade'),
  },
  { id: 'gone', ...film, availability_status: 'missing_local', volume: 0, loop_media: 1, frame_duration_seconds: 600 },
  {
    id: 'organ',
    file_id: 'organ',
    media_type: 'audio',
    custom_title: 'Organ voluntary',
    duration_seconds: 312,
    audio_background_type: 'image',
    audio_background_id: 'sea',
    preview_image_path: hall ?? null,
  },
  { id: 'prayer', slide_type: 'background', background_color: '#1A1A2E', hold_until_advanced: 1 },
];

/**
 * Looked up by id for what lies behind the songs and the sound: 'sea' serves both 'well' and
 * 'organ', 'night' serves 'lanterns'. An id that isn't listed is answered with null.
 */
const files = [
  downloadedFile({
    file_id: 'sea',
    filename: 'Evening tide.jpg',
    extension: 'jpg',
    media_type: 'image',
    status: 'completed',
    file_size: 3_100_000,
    preview_image_path: sea ?? null,
    access_type: 'user_media',
  }),
  downloadedFile({ file_id: 'night', media_type: 'video', status: 'completed', preview_image_path: night ?? null }),
];

/**
 * The item at index 5 goes and another takes its place. With six or more items the count stays the
 * same and every other item keeps its position, so the two orders differ at that one place.
 */
const order = exampleItems
  .filter((_, index) => index !== 5)
  .toSpliced(5, 0, { id: 'again', sectionId: 'chorus', padAfter: true });
/**
 * The flag changes two things only: the order of the items, and whether the drums are muted.
 * Everything else is the same in both openings, so any other difference between the song pictures
 * comes from their slides.
 */
const opening = (changed: boolean): SongEditorOpening => ({
  id: 'song',
  target: { kind: 'newArrangement' },
  song: exampleSong,
  recordingEndSec: EXAMPLE_END_SEC,
  packageFileId: 'song-file',
  mixes: { hasSimple: true, hasFull: true },
  lyricDefaults: { linesPerPage: 4, chords: 'off', musiciansView: 'pages' },
  songDownloads: null,
  standardColour: null,
  content: {
    arrangement: {
      items: changed ? order : exampleItems,
      groups: changed ? { drums: { level: 1, muted: true, soloed: false } } : {},
      stems: {},
      master: 1,
    },
    background: null,
    keyOffset: 0,
    tempoPercent: 0,
    capoFret: 0,
    lyrics: { linesPerPage: null, chords: null, musiciansView: null },
  },
});

/**
 * The replies shared by all the pictures. Only 'well' opens with a changed arrangement, and the
 * one issue reported belongs to 'gone', whatever slide is being shown.
 */
const answers = {
  ...playlistAnswers({ evening: SLIDES }, { evening: { title: 'Evening prayer' } }),
  'files:get-by-id': (id: string) => files.find(({ file_id }) => file_id === id) ?? null,
  'pl:song-editor-open': (id: string) => opening(id === 'well'),
  'store:get': () => null,
  'pl:validate': () => ({
    valid: false,
    issues: [
      {
        slideId: 'gone',
        position: 0,
        title: '',
        status: 'missing_local',
        reason: 'File not found on disk',
        cloudBacked: true,
        refindable: true,
      } as const,
    ],
  }),
} satisfies Picture['answers'];

/** The panel of a slide, or of the connector after it, as tall as it is. */
const panel = (target: string, more: Partial<Picture> = {}): Picture => ({
  view: <PlaylistsScreen />,
  answers: { ...answers, ...more.answers },
  sizes: more.sizes ?? [[1280, 1500]],
  // The order is needed: the slide's row exists only once its playlist has been opened, and the
  // panel only once the row has been clicked. Further clicks come last, when the panel is there to
  // receive them. A selector that finds nothing is passed over without an error, so a mistaken id
  // shows only in the picture.
  async act(page, frame) {
    await settled();
    page.querySelector<HTMLElement>('.qx-playlist-list .shared-slide-row')?.click();
    await settled();
    page.querySelector<HTMLElement>(target)?.click();
    await settled(300);
    await more.act?.(page, frame);
  },
});

/** What the pad after "Lanterns" leads from and to. */
const padFacts: TransitionFacts = {
  outgoingKey: 'D',
  incomingKey: 'Eb',
  outgoingBinding: 'slide',
  incomingBinding: 'slide',
  thumbnails: { outgoing: night ?? null, incoming: dawn ?? null },
  missingPads: ['Eb'],
  dormantTitle: null,
  unavailableTitle: null,
  holdTitle: null,
};

/**
 * Finds the connector at any depth inside the slide's element, while the row selector below
 * accepts a direct child only, so it can't pick up a row nested deeper.
 */
const connectorAfter = (slideId: string) => `[data-slide-id="${slideId}"] .qx-connector`;
const row = (slideId: string) => `[data-slide-id="${slideId}"] > .qx-order-row`;

/**
 * Each entry is a function, so a picture is put together only when it is asked for.
 */
export default {
  picture: () =>
    panel(row('call'), {
      sizes: [
        [1280, 800],
        [1000, 640],
        [1280, 1500],
      ],
    }),
  video: () => panel(row('film')),
  missing: () => panel(row('gone')),
  sound: () => panel(row('organ')),
  colour: () => panel(row('prayer')),
  song: () => panel(row('lanterns')),
  changed: () => panel(row('well')),
  // Starts from the same slide as 'changed' and then clicks the control labelled "Running order"
  // in the opened panel.
  order: () =>
    panel(row('well'), { act: (page) => page.querySelector<HTMLElement>('[aria-label="Running order"]')?.click() }),
  // The one picture that answers for the facts of a transition; its reply is laid over the shared
  // ones. The key it reports as missing, Eb, is also the incoming one.
  pad: () =>
    panel(connectorAfter('lanterns'), {
      answers: { 'pl:transition-facts': () => padFacts },
      sizes: [
        [1280, 800],
        [1000, 640],
        [1280, 1500],
      ],
    }),
  crossfade: () =>
    panel(connectorAfter('film'), {
      // The search is kept to the side panel, so a switch elsewhere on the screen can't be hit;
      // within the panel, the first one is clicked.
      act: (page) => page.querySelector<HTMLElement>('.qx-side-panel [role="switch"]')?.click(),
    }),
  // The last step is no slide and has no slide id, so it is found by its label.
  final: () => panel('[aria-label="End of playlist"]', { sizes: [[1280, 1500]] }),
} satisfies Pictures;
