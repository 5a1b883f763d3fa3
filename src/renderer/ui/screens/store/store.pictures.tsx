/*
 * Sets the store screen up in named situations, each a function that yields the framed screen, the
 * shell state and a table of prepared replies to its calls. The products and statuses at the top
 * feed one shared table of replies; a situation lays its own over it through `drawn`, then may
 * press its way to the state it shows. Presses find their target by the words on it, so the
 * strings pressed must stay in step with the titles.
 */
import type { StoreProductDetail } from '../../../../shared/ipc/catalogue';
import { AppRoot } from '../../frame/app-root';
import dawn from '../../pictures/art/dawn.svg';
import fields from '../../pictures/art/fields.svg';
import night from '../../pictures/art/night.svg';
import sea from '../../pictures/art/sea.svg';
import window from '../../pictures/art/window.svg';
import type { Picture, Pictures } from '../../pictures/picture';
import type { Answers } from '../../testing/test-bridge';
import { allDownloads, downloadedFile } from '../../window/downloads/testing/downloaded-file';
import { useShellApi } from '../../window/shell-api';
import { useShellStoreApi } from '../../window/shell-store';
import { StoreScreen } from './store-screen';
import { access, fileStatus, look, ok, product, selling, store, storeFile } from './testing/example-store';

/**
 * Meant to be spread into a file's fields. Without a poster the list of images is empty but the
 * endpoint stays, so the file still has something to play.
 */
const preview = (poster?: string) => ({ preview: { endpoint: '/preview', images: poster ? [poster] : [] } });

/**
 * Has variants and no files of its own: the files come with each look. The tempo is a number among
 * texts, so both kinds of value are drawn.
 */
const lanterns = product('Lanterns on the Hill', {
  thumbnail: night,
  description: 'Piano, guitars, bass, drums and choir. Two bars of count-in, and a last chorus that can be repeated.',
  variants: [look('night', 'Night sky'), look('dawn', 'Mountain dawn'), look('plain', 'Plain background')],
  specifications: [
    { heading: 'Key', value: 'D' },
    { heading: 'Tempo', value: 84 },
    { heading: 'Metre', value: '9/8' },
    { heading: 'Words', value: 'Ruth Ellwood' },
    { heading: 'Tune', value: 'Tomas Brandt' },
  ],
});

/**
 * The empty specifications replace the default `Key` entry of `product`. The three files differ on
 * purpose: a preview with a poster, a preview without one, and a document with no preview.
 */
const countdown = product('Five Minutes to Go', {
  thumbnail: dawn,
  specifications: [],
  files: [
    storeFile('music', { title: 'Countdown with music', size: { bytes: 118.4e6, formatted: null }, ...preview(dawn) }),
    storeFile('silent', { title: 'Countdown without music, for churches with a band', ...preview() }),
    storeFile('order', { title: 'Running order', extension: 'pdf', media: { type: 'document' } }),
  ],
});

/**
 * The product with the very long title also has no thumbnail, so one row is drawn without an image
 * and with words that need a lot of room.
 */
const products: readonly StoreProductDetail[] = [
  product('Abide with Me', { thumbnail: sea }),
  product('All Things Bright and Beautiful', { thumbnail: fields }),
  product('Be Thou My Vision', { thumbnail: dawn }),
  lanterns,
  product(
    'Come, Thou Long-Expected Jesus, with the lighting of the Advent candles and a spoken reading between the verses',
  ),
  countdown,
  product('Holy, Holy, Holy! Lord God Almighty', { thumbnail: window }),
  product('How Firm a Foundation', { thumbnail: sea }),
];

/**
 * Shared counts for the statuses below. Fields written after the spread win, as `isPartial: true`
 * does for the countdown.
 */
const held = { downloadedFiles: 1, totalFiles: 1, isComplete: true, isPartial: false, hasDownloads: true };

/**
 * Keys after the spread replace those from `selling`, so the store gains a thumbnail and some
 * products gain a status. The statuses are keyed by product id, which `product` makes the same as
 * the title.
 */
const answers: Answers = {
  ...selling(...products),
  'catalogue:get-store': () => ok({ ...store, thumbnail: window }),
  'dm:get-products-status': () => ({
    'Be Thou My Vision': { ...held, accessType: 'store', lapses: true },
    'Five Minutes to Go': { ...held, accessType: 'store', isPartial: true },
    'Holy, Holy, Holy! Lord God Almighty': { ...held, accessType: 'store', lapses: true },
  }),
};

const customer = { id: '1', email: 'miriam@example.org', name: 'Miriam', initial: 'M', countryCode: 'GB' };

/** The screen in its frame. */
function Framed() {
  // The API and the store come from hooks, which may run only while a component renders. That is
  // why this is a component and not part of `drawn`.
  return <AppRoot screens={{ store: StoreScreen }} api={useShellApi()} store={useShellStoreApi()} />;
}

/**
 * `answers` is taken out of the rest so that it merges key by key. Left in `picture`, the last
 * spread would put a situation's few replies in place of the whole table. A `shell` that is passed
 * does replace the default one entirely.
 */
const drawn = ({ answers: more, ...picture }: Omit<Picture, 'view'> = {}): Picture => ({
  view: <Framed />,
  shell: { customer, view: 'store' },
  answers: { ...answers, ...more },
  ...picture,
});

const press = async (page: HTMLElement, words: string) => {
  // Takes the first match in document order, by part of the text, so 'Lanterns' is enough for the
  // full title. Without a match nothing is clicked and no error is raised.
  const button = [...page.querySelectorAll('button, label')].find(({ textContent }) => textContent?.includes(words));
  if (button instanceof HTMLElement) button.click();
  // Waits 60 ms even if nothing was clicked, so that what the click brings up can be drawn before
  // the next step looks for it.
  await new Promise((resolve) => setTimeout(resolve, 60));
};

/**
 * Reports whichever files are asked about as completed. `music` alone also needs a refresh, so the
 * countdown shows a replacement and the songs don't.
 */
const here = (fileIds: readonly string[]) =>
  Object.fromEntries(fileIds.map((id) => [id, fileStatus('completed', { needsRefresh: id === 'music' })]));

export default {
  browse: () => drawn(),
  song: () =>
    drawn({
      // The first press ticks a filter, the second opens the song. The prepared product list takes
      // no notice of the query, so the song is still there to press.
      async act(page) {
        await press(page, 'All year');
        await press(page, 'Lanterns');
      },
    }),
  'song-here': () =>
    drawn({
      answers: {
        'dm:check-files-status': here,
        'songs:arrangements': () => ({ arrangements: [{ name: 'Night sky' }, { name: 'Evening' }] }) as never,
      },
      act: (page) => press(page, 'Lanterns'),
    }),
  // One file is under way at 63 percent, one is waiting and the third is in neither list, so the
  // cards differ.
  files: () =>
    drawn({
      answers: {
        'catalogue:get-item-access': () => ok(access(['music', 'silent', 'order'], { access: { type: 'free' } })),
        'dm:get-all-downloads': () =>
          allDownloads({
            downloading: [downloadedFile({ file_id: 'music', progress: 63 })],
            pending: [downloadedFile({ file_id: 'silent' })],
          }),
      },
      act: (page) => press(page, 'Five Minutes'),
    }),
  'files-here': () => drawn({ answers: { 'dm:check-files-status': here }, act: (page) => press(page, 'Five Minutes') }),
  // The shared status reply stays in force, so no file counts as here when everything is ordered.
  replace: () =>
    drawn({
      answers: {
        'song-upgrades:state': () => ({ kind: 'available' }),
        'song-upgrades:playlists-losing-trim': () => ['Sunday morning', 'Evening prayer'],
      },
      async act(page) {
        await press(page, 'Lanterns');
        // Found by its attribute, not its words. This click has no wait of its own, so the next
        // press looks for its button straight away.
        page.querySelector<HTMLElement>('[data-cmd="download-all"]')?.click();
        await press(page, 'Nothing');
      },
    }),
  // The store itself still answers; just the page of products is empty, which leads to the empty
  // list and not to an error.
  empty: () =>
    drawn({ answers: { 'catalogue:list-products': () => ok({ products: [], hasMore: false, cursor: null }) } }),
  offline: () =>
    drawn({
      answers: { 'catalogue:get-store': () => ({ ok: false, status: 0, error: 'getaddrinfo ENOTFOUND' }) },
      // The failed reply alone doesn't tell listeners that the connection is gone, so the event is
      // raised by hand. `void` drops the boolean that `dispatchEvent` returns.
      act: () => void globalThis.dispatchEvent(new Event('offline')),
    }),
} satisfies Pictures;
