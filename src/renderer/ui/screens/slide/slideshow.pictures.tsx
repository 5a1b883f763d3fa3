/*
 * Sets up pictures of the slideshow panel inside the whole playlists screen, with canned answers
 * in place of the real bridge. One playlist, `evening`, holds four slideshows that differ in what
 * they contain, and each picture opens one of them by clicking through the screen. The ids tie the
 * data together: slides name their slideshow, backgrounds name their files, and the reported issue
 * names a slide.
 */
import { fileIdFor } from '../../../../shared/files/stock-files';
import { connector } from '../../../../shared/testing/slide-rows';
import dawnArt from '../../pictures/art/dawn.svg';
import fieldsArt from '../../pictures/art/fields.svg';
import nightArt from '../../pictures/art/night.svg';
import seaArt from '../../pictures/art/sea.svg';
import windowArt from '../../pictures/art/window.svg';
import type { Picture, Pictures } from '../../pictures/picture';
import { art, settled } from '../../pictures/tools';
import { allDownloads, downloadedFile } from '../../window/downloads/testing/downloaded-file';
import { PlaylistsScreen } from '../playlists/playlists-screen';
import { playlistAnswers, type StoredSlide } from '../playlists/test-rig';

/**
 * The names go by position, so both lists must keep the same order; the window drawing is the one
 * called `hall`.
 */
const [dawn, fields, night, sea, hall] = [dawnArt, fieldsArt, nightArt, seaArt, windowArt].map(art);

/**
 * The settings are stored as text, hence the `JSON.stringify`. `more` is spread last and may
 * replace any of the columns above it.
 */
const slideshow = (id: string, config: object, more: Partial<StoredSlide> = {}): StoredSlide => ({
  id,
  slide_type: 'group',
  group_config: JSON.stringify(config),
  transition: connector('crossfade'),
  ...more,
});
/**
 * A slide inside the `welcome` slideshow. Its id gets that prefix, so `poster` is stored as
 * `welcome/poster`; a slide without a drawing gets null as its preview path.
 */
const picture = (id: string, custom_title: string, url: string | undefined, more: Partial<StoredSlide> = {}) => ({
  id: `welcome/${id}`,
  group_id: 'welcome',
  media_type: 'image',
  custom_title,
  preview_image_path: url ?? null,
  ...more,
});

/**
 * Used by two slideshows: `welcome` adds a volume of its own, while `music` takes it without one.
 */
const package_ = { source: 'stock_pool', pool: { theme: 'reflective', piano: true } };
/**
 * `welcome` is the full case: a timed loop of 900 seconds, which is 15 minutes, over a video and
 * music, with pictures, a video, a text slide on a colour and one whose file is missing. `new` has
 * empty settings, `prelude` has a colour, a sound file and words but no slides, and `music` has
 * nothing but music.
 */
const SLIDES: readonly StoredSlide[] = [
  slideshow(
    'welcome',
    {
      each_seconds: 8,
      crossfade_seconds: 1.5,
      end_mode: 'timed',
      total_seconds: 900,
      background: { visual: { type: 'video', file_id: 'stars' }, audio: { ...package_, volume: 0.2 } },
    },
    { custom_title: 'Welcome' },
  ),
  picture('window', 'East window', hall),
  picture('tea', '', undefined, {
    slide_type: 'background',
    media_type: null,
    background_color: '#7c9cb4',
    text_content: 'Tea and coffee in the hall afterwards, everyone welcome',
  }),
  picture('harvest', 'Harvest morning', fields, { media_type: 'video', duration_seconds: 24 }),
  picture('poster', 'youth-weekend-poster.png', undefined, { availability_status: 'missing_local' }),
  picture('tide', 'Evening tide', sea),
  picture('morning', 'Morning over the hills', dawn),
  slideshow('new', {}),
  slideshow('prelude', {
    background: { visual: { type: 'color', color: '#1A1A2E' }, audio: { file_id: 'organ', volume: 0.7 } },
    text: { content: 'Welcome' },
  }),
  slideshow('music', { background: { audio: package_ } }, { service_role: 'post' }),
];

/**
 * The `file_id`s must match those in `SLIDES`: `stars` lies behind `welcome`, and `organ` plays
 * under `prelude`.
 */
const files = [
  downloadedFile({
    file_id: 'stars',
    filename: 'Slow stars.mp4',
    media_type: 'video',
    status: 'completed',
    file_size: 64_000_000,
    resolution: '1080p',
    duration_seconds: 20,
    preview_image_path: night ?? null,
  }),
  downloadedFile({
    file_id: 'organ',
    filename: 'Organ voluntary.mp3',
    media_type: 'audio',
    status: 'completed',
    user_media: true,
    file_size: 7_000_000,
    duration_seconds: 312,
  }),
];

/**
 * The tags match the theme and the piano choice in `package_`, so that these tracks belong to the
 * music chosen there.
 */
const track = (id: string, file_size: number) => ({ id: `service_${id}`, tags: ['reflective', 'piano'], file_size });

/**
 * The answers have to agree with the slides. Only `service_one` is among the completed downloads,
 * so one of the two tracks is here and the other isn't. The issue in `pl:validate` points to the
 * same slide that is stored as `missing_local`. Any file id other than the two above is answered
 * with null.
 */
const answers = {
  ...playlistAnswers({ evening: SLIDES }, { evening: { title: 'Evening prayer' } }),
  'files:get-by-id': (id: string) => files.find(({ file_id }) => file_id === id) ?? null,
  'store:get': () => null,
  'service-music:get-tracks': () => [track('one', 10_000_000), track('two', 212_000_000)],
  'dm:get-all-downloads': () =>
    allDownloads({ completed: [downloadedFile({ file_id: fileIdFor('service_one'), media_type: 'audio' })] }),
  'pl:validate': () => ({
    valid: false,
    issues: [
      {
        slideId: 'welcome/poster',
        position: 0,
        title: '',
        status: 'missing_local',
        reason: 'File not found on disk',
        cloudBacked: false,
        refindable: true,
      } as const,
    ],
  }),
} satisfies Picture['answers'];

/**
 * Makes a picture of the screen with one slideshow open. The sizes are pairs of width and height,
 * with one tall default.
 */
const panel = (slideId: string, sizes: Picture['sizes'] = [[1280, 1500]]): Picture => ({
  view: <PlaylistsScreen />,
  answers,
  sizes,
  // The order matters: the playlist has to be opened and drawn before its running order has a row
  // to click. The `>` picks the row of the slide itself, not that of a slide nested in it.
  async act(page) {
    await settled();
    page.querySelector<HTMLElement>('.qx-playlist-list .shared-slide-row')?.click();
    await settled();
    page.querySelector<HTMLElement>(`[data-slide-id="${slideId}"] > .qx-order-row`)?.click();
    await settled(400);
  },
});

/**
 * The full slideshow is taken at three sizes, from a small window to one tall enough for more of
 * the panel; the others need one each.
 */
export default {
  slideshow: () =>
    panel('welcome', [
      [1280, 800],
      [1000, 640],
      [1280, 1700],
    ]),
  new: () => panel('new', [[1280, 1500]]),
  entry: () => panel('prelude', [[1280, 1200]]),
  music: () => panel('music', [[1280, 1200]]),
} satisfies Pictures;
