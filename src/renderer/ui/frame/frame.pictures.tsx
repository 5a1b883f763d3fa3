/*
 * Lists named pictures of the window's frame, each a function that gives a view with the state,
 * answers and action that bring it about. Most of them go through framed, which supplies the frame
 * and a signed-in customer. States of the update are put in the store from the start; menus,
 * expired sessions, refused downloads and playlist requests come from an act on the drawn page.
 * Two pictures draw the whole AppRoot instead, to show its error panel and its notice about the
 * configuration.
 */
import type { UpdateState } from '../../../shared/ipc/update';
import { visibleSections } from '../../../shared/tenant/sections';
import { playlistRow } from '../../../shared/testing/playlist-row';
import type { Picture, Pictures } from '../pictures/picture';
import { BRAND_CONFIG } from '../testing/brand';
import { allDownloads, downloadedFile } from '../window/downloads/testing/downloaded-file';
import { addToPlaylistPort } from '../window/ports/add-to-playlist-port';
import { useShellApi } from '../window/shell-api';
import { useShellStoreApi } from '../window/shell-store';
import { AddToPlaylistDialog } from './add-to-playlist/add-to-playlist-dialog';
import { AppRoot } from './app-root';
import { DownloadErrorModal } from './downloads/download-error-modal';
import { ReauthBanner } from './session/reauth-banner';
import { ReauthModal } from './session/reauth-modal';
import { addRequest } from './testing/add-request';
import { updateState } from './testing/update-state';
import { TitleBar } from './title-bar/title-bar';
import { DialogWindowControls } from './title-bar/window-controls';
import { UpdateBanner } from './update/update-banner';
import { UpdateRequiredModal } from './update/update-required-modal';
import { WhatsNewToast } from './update/whats-new-toast';

const customer = { id: '1', email: 'miriam@example.org', name: 'Miriam', initial: 'M', countryCode: 'GB' };
const sections = visibleSections(BRAND_CONFIG);

/** The frame without a screen in it. */
function Frame() {
  // Lays the parts out without AppRoot's providers or its startup hooks, so the store and the
  // bridge have to come from whatever draws the picture. The empty content-view stands where a
  // screen would be.
  return (
    <>
      <TitleBar sections={sections} />
      <UpdateBanner />
      <ReauthBanner />
      <div className="content-view" />
      <UpdateRequiredModal />
      <ReauthModal />
      <DownloadErrorModal />
      <AddToPlaylistDialog />
      <DialogWindowControls />
      <WhatsNewToast />
    </>
  );
}

/**
 * The spread is shallow: a shell given in more replaces this one whole, customer included. That is
 * why updating names the customer again.
 */
const framed = (more: Omit<Picture, 'view'> = {}): Picture => ({ view: <Frame />, shell: { customer }, ...more });
/**
 * Returns a function, as the list below needs, so the update state is built when the picture is
 * asked for. The partial is filled up by updateState.
 */
const updating = (update: Partial<UpdateState>) => () => framed({ shell: { customer, update: updateState(update) } });
/**
 * Takes a selector and not a bare id, so the "#" belongs to it: press('#profileDropdownBtn'). If
 * nothing matches, nothing is pressed and no error is raised, so a renamed button gives a picture
 * with its menu closed.
 */
const press = (id: string) => (page: HTMLElement) => page.querySelector<HTMLElement>(id)?.click();

const transfer = { productId: 'p', variantId: null, itemId: 'p' };
/**
 * Carries no fileId; the picture that pushes it adds one.
 */
const failure = { ...transfer, error: '403', willRetry: false, contentRemoved: false, silent: false };
/**
 * The fixed timestamp keeps the picture from depending on the day it is taken.
 */
const lastError = {
  message: 'The update could not be downloaded.',
  detail: 'The connection was closed.',
  timestamp: 0,
};
/**
 * The line break parts two notes, so the pictures show how more than one is laid out.
 */
const releaseNotes = 'Song backgrounds can be changed for one service only.\nThe projector comes back by itself.';

/**
 * Fills each of the four lists, with cases that differ in layout: a transfer at 0 beside one at
 * 31.4, files with and without a product title, and a name long enough to press on its row.
 */
const queue = allDownloads({
  downloading: [
    downloadedFile({ file_id: 'stock_service_dawn', file_size: 232e6, progress: 0 }),
    downloadedFile({
      file_id: 'lanterns',
      filename: 'lanterns-full.zip',
      product_title: 'Lanterns on the Hill',
      progress: 31.4,
    }),
  ],
  pending: [downloadedFile({ file_id: 'countdown', filename: 'Countdown without music, for churches with a band' })],
  paused: [
    downloadedFile({ file_id: 'bright', filename: 'b-standard.zip', product_title: 'All Things Bright and Beautiful' }),
  ],
  completed: [
    downloadedFile({ file_id: 'stock_service_dusk', file_size: 412e6 }),
    downloadedFile({ file_id: 'vision', filename: 'v-standard.zip', product_title: 'Be Thou My Vision' }),
    downloadedFile({ file_id: 'tide', filename: 'Morning tide, seamless loop', product_title: 'Motion Backgrounds' }),
  ],
});

/**
 * Typed never because it always throws, which still lets it stand as a screen.
 */
function Broken(): never {
  throw new Error('This screen cannot be drawn');
}

/** The whole window. */
function Whole() {
  // Hands on the bridge and store of the surrounding picture. Without them AppRoot would reach for
  // the page's own bridge, and the shell state given below would not arrive.
  return <AppRoot screens={{ store: Broken }} api={useShellApi()} store={useShellStoreApi()} />;
}

export default {
  // The view has to be 'store', the one screen that Whole supplies and the one that throws. With
  // brand null, the next picture ends at the configuration notice before a screen is drawn.
  broken: () => ({ view: <Whole />, shell: { view: 'store' } }),
  'without-brand': () => ({ view: <Whole />, brand: null }),
  'title-bar': () => framed(),
  'title-bar-mac': () => framed({ act: () => document.body.classList.add('platform-darwin', 'show-offcanvas') }),
  'account-menu': () => framed({ act: press('#profileDropdownBtn') }),
  'downloads-queue': () =>
    framed({ answers: { 'dm:get-all-downloads': () => queue }, act: press('#downloadsDropdownBtn') }),
  'downloads-none': () => framed({ act: press('#downloadsDropdownBtn') }),
  'update-available': updating({ state: 'update-available' }),
  'update-downloading': updating({ state: 'update-available', downloadProgress: 37 }),
  'update-ready': updating({ state: 'downloaded' }),
  'update-failed': updating({ state: 'update-available', lastError, downloadUrl: 'https://www.lumaret.example' }),
  'update-os-floor': updating({
    state: 'update-available',
    osFloor: { platform: 'darwin', required: '12.0', running: '11.7.11' },
  }),
  'update-required': updating({ state: 'update-required', downloadProgress: 37, releaseNotes }),
  'update-required-failed': updating({
    state: 'update-required',
    lastError,
    downloadUrl: 'https://www.lumaret.example',
  }),
  'update-required-folder': updating({
    state: 'update-required',
    cannotUpdateInPlace: true,
    downloadUrl: 'https://www.lumaret.example',
  }),
  'whats-new': () =>
    framed({
      // The news is set through the store once the page stands, while the update pictures above
      // start with their state.
      act: (_, { store }) =>
        store.getState().setUpdateState(updateState({ whatsNew: { version: '3.1.0', releaseNotes } })),
    }),
  'session-expired': () => framed({ act: (_, { store }) => store.getState().requestReauth() }),
  'download-refused': () =>
    framed({
      // Sent over the bridge like a real failure, so the queue's handling is in the picture too.
      // The detail has no type, and the action has a title but no description, so the dialog shows
      // one paragraph and two buttons.
      act: (_, { bridge }) =>
        bridge.push('download-manager:download-failed', {
          ...failure,
          fileId: 'lanterns',
          problemDetail: {
            title: 'Your subscription has ended',
            detail: '“Lanterns on the Hill” can be downloaded again once it has been renewed.',
            action: { url: 'https://www.lumaret.example', title: 'Renew' },
          },
        }),
    }),
  'add-to-playlist': () =>
    framed({
      answers: {
        'pl:get-all': () => [
          playlistRow({ id: 'sunday', title: 'Sunday morning', slide_count: 8, updated_at: 5 }),
          playlistRow({ id: 'harvest', title: 'Harvest supper', slide_count: 12, updated_at: 4 }),
          playlistRow({ id: 'evening', title: 'Evening prayer', slide_count: 6, updated_at: 3 }),
          playlistRow({
            id: 'carols',
            title: 'Carols by candlelight with the choirs of St Mark, Holy Trinity and the village school',
            slide_count: 21,
            updated_at: 2,
          }),
          playlistRow({ id: 'untitled', title: '', slide_count: 1, updated_at: 1 }),
        ],
      },
      // The promise is dropped with void, so act returns nothing to wait for.
      act: () => void addToPlaylistPort.request(addRequest()),
    }),
  'add-to-playlist-none': () =>
    framed({ answers: { 'pl:get-all': () => [] }, act: () => void addToPlaylistPort.request(addRequest()) }),
} satisfies Pictures;
