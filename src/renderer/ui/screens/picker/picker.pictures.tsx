/*
 * Sets up pictures of the picker in its various states. Each one shows the whole playlists' screen
 * with the same made-up answers, opens the first playlist and then the picker, and gets to its
 * page by pressing buttons by their words. Those words have to agree with the titles in the data
 * here and on the tiles, so a title that is changed in one place has to be changed in the other.
 */
import type { LegacyFileRow } from '../../../../shared/ipc/user-media';
import { connector, songView } from '../../../../shared/testing/slide-rows';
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
 * Taken by place, so the names must keep the order of the drawings: `hall` is the window. The
 * empty defaults make each of them a plain string for the type checker.
 */
const [dawn = '', fields = '', night = '', sea = '', hall = ''] = [dawnArt, fieldsArt, nightArt, seaArt, windowArt].map(
  art,
);

/**
 * A picture, a song and a sound, so that the open playlist beside the picker shows three sorts of
 * rows.
 */
const SLIDES: readonly StoredSlide[] = [
  {
    id: 'call',
    media_type: 'image',
    custom_title: 'Call to worship',
    preview_image_path: dawn,
    transition: connector('crossfade'),
  },
  { id: 'lanterns', slide_type: 'song', song: songView({ artworkUrl: night, arrangementName: 'Piano and choir' }) },
  { id: 'organ', media_type: 'audio', file_id: 'organ', custom_title: 'Organ voluntary', duration_seconds: 312 },
];

/**
 * A film unless `more` says otherwise: it is spread last, so its `media_type` replaces the one
 * above it.
 */
const item = (id: string, title: string, thumbnail_url: string, more: object = {}) => ({
  id,
  title,
  thumbnail_url,
  media_type: 'video',
  download_url: 'https://site.example/film.mp4',
  ...more,
});
/**
 * Gives 'Sky 1' to 'Sky 4', with the ids `sky-0` to `sky-3`.
 */
const sky = [sea, dawn, night, fields].map((url, index) => item(`sky-${index}`, `Sky ${index + 1}`, url));

/**
 * The ids have underscores where the icon table has hyphens; `slug` turns 'motion_backgrounds'
 * into 'motion-backgrounds', which finds 'film'. The first folder is laid out as pictures, and its
 * two inner folders take that over because they name no layout. Where any type may be chosen, its
 * face counts 4 items of its own and 7 from the inner folders, 11 in all, and shows the 4 of its
 * own.
 */
const STOCK = {
  categories: [
    {
      id: 'motion_backgrounds',
      title: 'Motion Backgrounds',
      item_layout: 'medium-landscape-thumbs',
      sub_folders: [
        { title: 'Sky and sea', items: sky },
        { title: 'Light through glass', items: [item('a', 'A', hall), item('b', 'B', night), item('c', 'C', dawn)] },
      ],
      items: [
        item('morning', 'Morning over the hills', dawn),
        item('stars', 'Slow stars', night),
        item('waves', 'Waves on the shore, sound only', fields, { media_type: 'audio' }),
        item('tide', 'Evening tide', sea),
      ],
    },
    {
      id: 'static_backgrounds',
      title: 'Still Backgrounds',
      items: [item('still', 'Still', sea, { media_type: 'image' })],
    },
    { id: 'pads', title: 'Pads', items: [item('pad', 'Pad in D', night, { media_type: 'audio' })] },
    {
      id: 'reflective_instrumental_music',
      title: 'Reflective Instrumental Music',
      items: [item('still-waters', 'Still waters', sea, { media_type: 'audio' })],
    },
  ],
};

/**
 * The same size for each track, so the four come to 20,000,000 bytes.
 */
const track = (slug: string, ...tags: string[]) => ({ id: `service_${slug}`, tags, file_size: 5_000_000 });
const TRACKS = [
  track('one', 'reflective', 'piano'),
  track('two', 'upbeat'),
  track('three', 'reflective'),
  track('four', 'ambient'),
];

/**
 * Healthy and saved in the app unless `more` says otherwise; being spread last, it can also
 * replace the empty id.
 */
const own = (more: Partial<LegacyFileRow>): LegacyFileRow => ({
  ...downloadedFile({ file_id: '', status: 'completed', user_media: true, access_type: 'user_media' }),
  file_missing: false,
  saved_in_app: true,
  ...more,
});
/**
 * One row for each thing that a line can tell: a given title above the file's own name, a file
 * that isn't saved in the app, one that is missing, one with a playback fault, and a sound with
 * its length. The missing and the faulty one get their words from `mediaIssue`.
 */
const MEDIA = [
  own({
    file_id: 'notices',
    custom_title: 'Harvest notices',
    filename: 'IMG_20260914_final (3).png',
    media_type: 'image',
    local_path: fields,
    file_size: 1_800_000,
  }),
  own({
    file_id: 'morning',
    filename: 'Morning over the hills.jpg',
    media_type: 'image',
    local_path: dawn,
    file_size: 2_400_000,
    saved_in_app: false,
  }),
  own({ file_id: 'weekend', filename: 'Youth weekend.mov', media_type: 'video', file_missing: true }),
  own({ file_id: 'phone', filename: 'IMG_5002.MOV', media_type: 'video', playback_fault: 'picture' }),
  own({
    file_id: 'prelude',
    filename: 'Organ prelude.mp3',
    media_type: 'audio',
    file_size: 7_000_000,
    duration_formatted: '3:12',
  }),
];

/**
 * The cast lets a row with just these fields stand for the full type. It also silences the
 * checker, so a field that the picker comes to need has to be added by hand.
 */
const product = (product_id: string, product_title: string, thumbnail_url: string, variant_title: string | null) =>
  ({
    product_id,
    product_title,
    thumbnail_url,
    variant_title,
    variant_id: null,
    updated_at: 0,
    thumbnail_path: null,
  }) as never;

/**
 * The playlist's answers come first, so a channel named below replaces one of theirs. A product
 * and its files belong together by `product_id`: 'lanterns' has a multitrack and leads to a song,
 * 'countdown' has a film and leads to files.
 */
const answers = {
  ...playlistAnswers({ evening: SLIDES }, { evening: { title: 'Evening prayer' } }),
  'catalogue:stock-feed': () => ({ ok: true, data: STOCK }),
  'service-music:get-tracks': () => TRACKS,
  'user-media:list': () => MEDIA,
  'user-media:allowed-extensions': () => ['mp4', 'jpg'],
  'user-media:keep-copy-state': () => ({ on: true, copying: null, stopped: null }),
  'user-media:unsaved-count': () => 2,
  'store:get': () => true,
  'dm:get-downloaded-media-items': () => [
    product('lanterns', 'Lanterns on the Hill', night, 'Piano and choir'),
    product('countdown', 'Harvest countdown', fields, '5 minutes'),
  ],
  'dm:get-all-downloads': () =>
    allDownloads({
      completed: [
        downloadedFile({ file_id: 'song', product_id: 'lanterns', variant_id: null, media_type: 'multitrack' }),
        downloadedFile({
          file_id: 'countdown',
          product_id: 'countdown',
          variant_id: null,
          media_type: 'video',
          extension: 'mp4',
          filename: 'countdown.mp4',
          preview_image_path: fields,
          local_path: '/films/countdown.mp4',
        }),
      ],
    }),
  'dm:get-decorations': (ids: readonly string[]) =>
    ids.map((fileId) => ({
      fileId,
      playlistTitle: null,
      thumbnailUrl: null,
      thumbnailLocal: null,
      musicKey: fileId === 'countdown' ? 'D' : null,
    })),
  'library:fetch-item-details': () => ({ success: false, error: '' }),
  'songs:arrangements': () => ({
    songId: 'lanterns',
    title: 'Lanterns on the Hill',
    author: 'Ruth Ellwood',
    ccli: '22324',
    copyright: 'Public domain',
    key: 'D',
    offersFullMixer: false,
    arrangements: ['Evening, quietly', 'Sunday band'].map((name) => ({
      id: name,
      name,
      lastUsedAt: null,
      durationSec: 242,
      keyOffset: 0,
      background: { type: 'color', id: '#1A1A2E' } as never,
      fullMixer: false,
      fullMixerWithoutFullMix: false,
    })),
  }),
} satisfies Picture['answers'];

/** Presses what says so, in the panel if it is there. */
function press(page: HTMLElement, words: string): void {
  // The matches come in the order of the document, whatever the order of the two selectors, and
  // the last one is pressed. Where none has the words, nothing happens and no error is thrown, so
  // a misspelt word shows up as a picture of the page before.
  const places = page.querySelectorAll<HTMLElement>('.qx-side-panel button, .qx-editor-head button');
  [...places].findLast(({ textContent }) => textContent?.includes(words))?.click();
}

/** The picker beside an open playlist, after some presses in it. */
const picker = (...presses: readonly string[]): Picture => ({
  view: <PlaylistsScreen />,
  answers,
  // Each press has to settle before the next, because the button that follows is drawn only by the
  // page that the press opens.
  async act(page) {
    await settled();
    page.querySelector<HTMLElement>('.qx-playlist-list .shared-slide-row')?.click();
    await settled();
    // The picker is opened by the first press, so a call without words of its own stays on the
    // first page.
    for (const word of ['Add song or slide', ...presses]) {
      press(page, word);
      await settled();
    }
  },
});

/**
 * Part of a button's text is enough: 'Lanterns' finds 'Lanterns on the Hill'.
 */
export default {
  picker: () => picker(),
  // One press is enough, for once the feed has answered `landingTiles` gives each folder a tile of
  // its own.
  stock: () => picker('Motion Backgrounds'),
  item: () => picker('Motion Backgrounds', 'Slow stars'),
  music: () => picker('Pre & Post', 'Slow'),
  media: () => picker('My Media'),
  previews: () => picker('My Media', 'Previews'),
  // The tile's title where slides are added; for a background it would be 'Text background'.
  colour: () => picker('Text slide'),
  downloads: () => picker('Songs & Downloads'),
  song: () => picker('Songs & Downloads', 'Lanterns'),
  files: () => picker('Songs & Downloads', 'Harvest'),
  slideshow: () => picker('Slideshow'),
} satisfies Pictures;
