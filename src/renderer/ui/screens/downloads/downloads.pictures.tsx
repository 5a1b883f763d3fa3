/*
 * Draws the downloads screen in a number of set states, with made-up answers in place of the app's
 * own. The rows and answers at the top are shared by the pictures; drawn lays a picture's own
 * answers over them, and press clicks through the screen to what the picture is of. Times are
 * counted back from the moment of loading, so phrases such as when something was last used don't
 * drift with the calendar.
 */
import { AppRoot } from '../../frame/app-root';
import dawnPicture from '../../pictures/art/dawn.svg';
import fieldsPicture from '../../pictures/art/fields.svg';
import nightPicture from '../../pictures/art/night.svg';
import seaPicture from '../../pictures/art/sea.svg';
import windowPicture from '../../pictures/art/window.svg';
import type { Picture, Pictures } from '../../pictures/picture';
import { art } from '../../pictures/tools';
import type { Answers } from '../../testing/test-bridge';
import { allDownloads } from '../../window/downloads/testing/downloaded-file';
import { useShellApi } from '../../window/shell-api';
import { useShellStoreApi } from '../../window/shell-store';
import { DownloadsScreen } from './downloads-screen';
import {
  arranged,
  arrangement,
  decoration,
  held,
  holding,
  myMedia,
  song,
  stems,
  stock,
  upload,
} from './testing/example-downloads';

/** As an address: a bare path would be one on the disk. */

const dawn = art(dawnPicture);
const fields = art(fieldsPicture);
const night = art(nightPicture);
const sea = art(seaPicture);
const window = art(windowPicture);

const DAY = 86_400;
/**
 * Whole Unix seconds, as the rows hold them; daysAgo(2) is 172,800 seconds before this.
 */
const now = Math.floor(Date.now() / 1000);
const daysAgo = (days: number) => now - days * DAY;

/**
 * The shared product_id gathers four files into one item: the music and the running order have
 * landed, the silent version has failed, and the last minute is still on its way.
 */
const countdown = { product_id: 'countdown', product_title: 'Five Minutes to Go', resolution: '1080p' };
/**
 * Spread before a row's own fields, so a row can still set its length: the vision film ends up
 * with 228 seconds, not 300.
 */
const clip = { preview_endpoint: '/preview', duration_seconds: 300 };

/**
 * Between them these rows reach different branches: the countdown with music has needs_refresh
 * set, the running order has its content removed, and some rows have no last use at all. The first
 * row has to stay the song about lanterns, because the song-updated picture replaces it by
 * position.
 */
const completed = [
  song('Lanterns on the Hill', { completed_at: daysAgo(1), last_used_at: daysAgo(1) }),
  stock('service_first-light', 'service_music', { file_size: 412e6, completed_at: daysAgo(2) }),
  held('vision', {
    ...{ product_title: 'Be Thou My Vision', variant_id: 'evening', variant_title: 'Evening tide' },
    ...{ ...clip, duration_seconds: 228, file_size: 86e6, preview_image_path: sea },
    ...{ completed_at: daysAgo(3), last_used_at: daysAgo(16) },
  }),
  held('music', {
    ...{ ...countdown, ...clip, filename: 'Countdown with music', file_size: 118.4e6, needs_refresh: 1 },
    ...{ preview_image_path: dawn, completed_at: daysAgo(4), last_used_at: daysAgo(3) },
  }),
  held('order', {
    ...{ ...countdown, filename: 'Running order', extension: 'pdf', media_type: 'document', resolution: null },
    ...{ file_size: 212e3, content_removed_at: now, completed_at: daysAgo(4) },
  }),
  upload('Harvest supper.mp4', { file_size: 96e6, completed_at: daysAgo(6) }),
  stock('Morning light over the estuary, seamless loop', 'motion_backgrounds', {
    ...{ file_size: 86.4e6, duration_seconds: 30, preview_image_path: dawn },
    ...{ completed_at: daysAgo(7), last_used_at: daysAgo(2) },
  }),
  stock('Evening tide', 'motion_backgrounds', { preview_image_path: sea, file_size: 118e6, completed_at: daysAgo(8) }),
  stock('Night over the pines', 'motion_backgrounds', {
    ...{ preview_image_path: night, file_size: 64.2e6, completed_at: daysAgo(9), last_used_at: daysAgo(125) },
  }),
  song('All Things Bright and Beautiful', { completed_at: daysAgo(10) }),
  song('Holy, Holy, Holy! Lord God Almighty', { completed_at: daysAgo(11), last_used_at: daysAgo(29) }),
];

/**
 * The silent countdown joins the item of its product, and the carol singers join the playlist's
 * item beside the harvest supper. Neither would be listed alone, since an item needs at least one
 * file that has landed.
 */
const failed = [
  held('silent', {
    ...{ ...countdown, ...clip, filename: 'Countdown without music, for churches with a band', file_size: 96e6 },
    ...{ status: 'failed', local_path: null, error_message: 'There is not enough space on this disk.' },
  }),
  upload('Carol singers.mp4', { status: 'failed' }),
];

/**
 * These progress figures count unless the queue has an owed entry for the file, whose percentage
 * then goes first.
 */
const downloading = [
  held('minute', {
    ...{ ...countdown, filename: 'Last minute', file_size: 31e6, duration_seconds: 60 },
    ...{ status: 'downloading', local_path: null, progress: 42 },
  }),
  stock('service_evening', 'service_music', { status: 'downloading', local_path: null, file_size: 232e6, progress: 0 }),
];

/** A picture behind an arrangement's words: its file is named after it. */
const behind = (picture: string) => ({ background: { type: 'image', id: picture, fileId: picture } });

/**
 * The pictures behind the words are given as file ids, and files:get-by-id answers with the id as
 * the preview path, so each one leads back to its own image.
 */
const arrangements = arranged(
  'Lanterns on the Hill',
  arrangement('Sunday morning', { lastUsedAt: daysAgo(1), ...behind(night) }),
  arrangement('Evening, without drums', { lastUsedAt: daysAgo(36), durationSec: 190, ...behind(dawn) }),
  arrangement('Choir anniversary, with the long ending', { durationSec: 330, ...behind(window) }),
);

const specifications = [
  { heading: 'Key', value: 'D' },
  { heading: 'Tempo', value: 84 },
  { heading: 'Metre', value: '9/8' },
];

/**
 * Keyed by file id, as decorations are asked for. One file is enough for an item: the countdown
 * gets its thumbnail through the music file, although its other files have none here.
 */
const pictureOf = new Map([
  ['Lanterns on the Hill-standard', night],
  ['vision', sea],
  ['music', dawn],
  ['All Things Bright and Beautiful-standard', fields],
  ['Holy, Holy, Holy! Lord God Almighty-standard', window],
]);

const candidate = (id: string) => ({ productId: id, variantId: 'evening', title: id, videoFileIds: [id] });

/**
 * What holding() gives comes first, so the channels named below replace its answers. The
 * playlist's title is told for the harvest supper and not for the failed upload beside it; the
 * item takes the first title it finds. For the music file, content:fetch names 120.1 MB against
 * the 118.4 MB of the row, so the replacement differs visibly from the copy that is held.
 */
const answers: Answers = {
  ...holding(),
  'dm:get-all-downloads': () => allDownloads({ completed, failed, downloading }),
  'files:get-by-id': (id) => held(id, { preview_image_path: id }),
  'dm:get-decorations': (ids) =>
    ids.map((id) =>
      decoration(id, {
        thumbnailUrl: pictureOf.get(id) ?? null,
        musicKey: id === 'vision' ? 'D' : null,
        playlistTitle: id.startsWith('Harvest')
          ? 'Carols by candlelight with the choirs of St Mark, Holy Trinity and the village school'
          : null,
      }),
    ),
  'user-media:held': () => [
    myMedia('Harvest appeal', { thumbnailPath: fields, inAppBytes: 640.2e6, addedAt: daysAgo(5) }),
    myMedia('Organ prelude, recorded on Tuesday', { mediaType: 'audio', addedAt: daysAgo(6) }),
    myMedia('Baptism photographs', { thumbnailPath: dawn, inAppBytes: 552.4e6, addedAt: daysAgo(7) }),
  ],
  'user-media:originals-gone': () => ['user_Harvest appeal'],
  'songs:arrangements': (fileId) =>
    fileId.startsWith('Lanterns') ? arrangements : arranged(fileId, arrangement('Motion background')),
  'song-upgrades:candidates': () => ['vision', 'grace', 'tide', 'morning'].map(candidate),
  'library:get-cached-item-details': () => ({ success: true, fromCache: true, data: { specifications } }),
  'content:fetch': () => ({
    files: [
      {
        ...{ id: 'music', filename: 'countdown-music-2.mp4', size: { bytes: 120.1e6, formatted: '120.1 MB' } },
        media: { type: 'video', duration: { seconds: 300, formatted: '5:00' } },
      },
    ],
  }),
};

const customer = { id: '1', email: 'miriam@example.org', name: 'Miriam', initial: 'M', countryCode: 'GB' };

/** The screen in its frame. */
function Framed() {
  // A component of its own, because the hooks can run only while rendering; it passes on the api
  // and store that surround the picture.
  return <AppRoot screens={{ downloads: DownloadsScreen }} api={useShellApi()} store={useShellStoreApi()} />;
}

/**
 * Answers are taken out and merged by channel. Left among the rest, a picture's few answers would
 * replace the whole shared set, as its shell would.
 */
const drawn = ({ answers: more, ...picture }: Omit<Picture, 'view'> = {}): Picture => ({
  view: <Framed />,
  shell: { customer, view: 'downloads' },
  answers: { ...answers, ...more },
  ...picture,
});

/**
 * Clicks the buttons one after another, each found by a part of its text.
 */
const press =
  (...words: readonly string[]) =>
  async (page: HTMLElement) => {
    for (const word of words) {
      // Looked up afresh for each word, since the button may exist only after the click before it.
      // The first match in document order wins, so a word has to be distinct enough; where none
      // matches, the step passes without an error.
      const button = [...page.querySelectorAll('button')].find(({ textContent }) => textContent?.includes(word));
      button?.click();
      // Gives the screen 80 ms to draw what the click opened, also after the last one.
      await new Promise((resolve) => setTimeout(resolve, 80));
    }
  };

const open = (...words: readonly string[]) => drawn({ act: press(...words) });

/**
 * In song-updated, slice(1) drops the first shared row as its refreshed twin goes in, so the song
 * isn't there twice. In song-removing the stems are added to the rows, and a second press asks for
 * the removal, which brings up the question.
 */
export default {
  list: () => drawn(),
  // The undo ends seven days after loading, so the upgrade can still be undone in the picture.
  song: () =>
    drawn({
      answers: { 'song-upgrades:state': () => ({ kind: 'upgraded', undoEnds: now + 7 * DAY }) },
      act: press('Lanterns'),
    }),
  'song-updated': () =>
    drawn({
      answers: {
        'dm:get-all-downloads': () =>
          allDownloads({ completed: [song('Lanterns on the Hill', { needs_refresh: 1 }), ...completed.slice(1)] }),
        'full-mix:state': () => ({ kind: 'downloading', progress: 0.4 }),
      },
      act: press('Lanterns'),
    }),
  'song-removing': () =>
    drawn({
      answers: {
        'dm:get-all-downloads': () => allDownloads({ completed: [...completed, stems('Lanterns on the Hill')] }),
        'full-mix:state': () => ({ kind: 'here' }),
        'full-mix:removal': () => ({ bytes: 1.2e9, playSimple: ['Sunday morning', 'Choir anniversary'] }),
      },
      act: press('Lanterns', 'Remove full mix'),
    }),
  // Drawn at two heights, 800 and 1500, with the same width. Without candidates but with three
  // upgrades under way, it differs from the shared answers.
  file: () =>
    drawn({
      answers: { 'song-upgrades:candidates': () => [], 'song-upgrades:under-way': () => 3 },
      act: press('Five Minutes'),
      sizes: [
        [1280, 800],
        [1280, 1500],
      ],
    }),
  upgrade: () =>
    drawn({ answers: { 'song-upgrades:state': () => ({ kind: 'available' }) }, act: press('Be Thou My Vision') }),
  // The folder is pressed first, as the item's button is looked for in what that opens.
  stock: () => open('Motion Backgrounds', 'Morning light'),
  media: () => open('My Media', 'Harvest appeal'),
  service: () => open('Pre & Post'),
  // Here holding() goes over the shared answers, so its own channels win; those it doesn't name
  // still answer as before.
  none: () => drawn({ answers: holding() }),
} satisfies Pictures;
