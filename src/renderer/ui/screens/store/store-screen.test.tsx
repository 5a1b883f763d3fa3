import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mountView } from '../../testing/mount-view';
import type { Answers } from '../../testing/test-bridge';
import { addToPlaylistPort } from '../../window/ports/add-to-playlist-port';
import { singlePlayPort } from '../../window/ports/single-play-port';
import { dismissToast, toasts } from '../../window/toasts/toasts';
import { StoreScreen } from './store-screen';
import { access, fileStatus, listed, look, ok, product, selling, storeFile } from './testing/example-store';

/**
 * No title is given, so the id is also the name that the cases look for.
 */
const song = product('Lanterns', { variants: [look('night', 'Night sky'), look('dawn', 'Dawn')] });
/**
 * Three files, two films and a document, so that the count of what remains and the differences
 * between kinds can be seen.
 */
const films = product('Countdown', {
  files: [
    storeFile('long', { preview: { endpoint: '/preview/long', images: [] } }),
    storeFile('short', { preview: { endpoint: '/preview/short', images: [] } }),
    storeFile('order', { extension: 'pdf', media: { type: 'document' } }),
  ],
});

/**
 * A case's own answers come last and win over the working ones.
 */
const open = (answers: Answers = {}) =>
  mountView(<StoreScreen />, { shell: { view: 'store' }, answers: { ...selling(song, films), ...answers } });

afterEach(() => {
  for (const { id } of toasts.getState()) dismissToast(id);
});

/**
 * Progress and completion events name a file in the same way, so both are built from this.
 */
const transfer = (fileId: string) => ({ fileId, productId: 'Countdown', variantId: null, itemId: 'Countdown' });

it('finds products by search, order and filters, and takes all of it back at once', async () => {
  const { shell, bridge, ...view } = await open();
  // A function, so that each check reads the newest request and not the one from when the page
  // opened.
  const last = () => bridge.calls('catalogue:list-products').at(-1)?.[0];
  await view.getByRole('textbox', { name: 'Search products' }).fill('lord');
  await userEvent.keyboard('{Enter}');
  await view.getByRole('button', { name: 'Popular' }).click();
  await expect.element(view.getByRole('button', { name: 'Popular' })).toHaveAttribute('aria-pressed', 'true');
  // Shows that the list of filters starts shortened; otherwise the press on Show more would prove
  // nothing.
  await expect.element(view.getByText('Unity')).not.toBeInTheDocument();
  await view.getByRole('button', { name: 'Show more' }).click();
  await view.getByText('Unity').click();
  // Waiting for the count on the button makes sure that the choice has been taken in before the
  // request is read.
  await expect.element(view.getByRole('button', { name: 'Theme 1' })).toBeVisible();
  expect(last()).toMatchObject({ search: 'lord', sort: 'popular', categories: ['theme-unity'] });
  // This box narrows only the options on show. “Communion” does not contain “eve” and goes, while
  // the chosen category stays.
  await view.getByRole('textbox', { name: 'Filter Theme' }).fill('eve');
  await expect.element(view.getByText('Communion')).not.toBeInTheDocument();
  await view.getByRole('button', { name: 'Clear all' }).click();
  // Clearing takes back the categories but keeps the search and the order.
  expect(last()).toMatchObject({ search: 'lord', sort: 'popular', categories: [] });
  // Going to the view that is already open runs the reset which the screen registered, and that
  // takes back the search and the order as well.
  shell.getState().navigateTo('store');
  await vi.waitFor(() => expect(last()).toMatchObject({ search: '', sort: 'latest' }));
});

it('lists on while there is room, then as it is scrolled', async () => {
  const view = await open({
    'catalogue:list-products': ({ cursor }) => {
      // Without a cursor the first page holds songs 0 to 5 and hands on the cursor 6. The page
      // that starts at 60 is the last, which makes 66 songs in all.
      const first = Number(cursor ?? 0);
      const products = Array.from({ length: 6 }, (_, index) => listed(`Song ${first + index}`));
      return ok({ products, hasMore: first < 60, cursor: `${first + 6}` });
    },
  });
  // Song 11 ends the second page, so its presence shows that more was loaded before any scrolling.
  await expect.element(view.getByRole('button', { name: 'Song 11', exact: true })).toBeInTheDocument();
  const count = () => view.getByRole('button', { name: /^Song \d+$/ }).elements().length;
  await vi.waitFor(() => expect(count()).toBeGreaterThan(11));
  const before = count();
  // Far fewer than 66, so loading stops once the room is filled.
  expect(before).toBeLessThan(30);
  // Songs count from 0, so with 18 on the page the last is Song 17. Bringing it into view should
  // fetch the next page.
  view
    .getByRole('button', { name: `Song ${before - 1}`, exact: true })
    .element()
    .scrollIntoView();
  await vi.waitFor(() => expect(count()).toBeGreaterThan(before));
});

it('tries again after a failure', async () => {
  const view = await open({ 'catalogue:get-store': () => ({ ok: false, status: 500 }) });
  await expect.element(view.getByRole('heading', { name: 'Something went wrong' })).toBeVisible();
  // The answers change before the press, so the retry has to ask the bridge again to succeed.
  view.bridge.answer(selling(song));
  await view.getByRole('button', { name: 'Try again' }).click();
  await expect.element(view.getByRole('button', { name: 'Lanterns' })).toBeVisible();
});

it('opens a product beside the list, and closes it by the window’s way back or Escape', async () => {
  const { shell, ...view } = await open();
  await view.getByRole('button', { name: 'Lanterns' }).click();
  await expect.element(view.getByRole('heading', { name: 'Lanterns' })).toBeVisible();
  await expect.element(view.getByText('New multitrack version')).toBeVisible();
  await expect.element(view.getByText('Included in your subscription')).toBeVisible();
  await view.getByRole('radio', { name: 'Dawn' }).click();
  await expect.element(view.getByRole('heading', { name: 'Dawn' })).toBeVisible();
  expect(shell.getState().offcanvasOpen).toBe(true);
  // The way back goes through the closer that the screen registered with the shell, and the
  // shell's own flag has to follow.
  shell.getState().navBack();
  await expect.element(view.getByRole('heading', { name: 'Lanterns' })).not.toBeInTheDocument();
  expect(shell.getState().offcanvasOpen).toBe(false);

  // Opened a second time, which also shows that closing left the panel usable.
  await view.getByRole('button', { name: 'Lanterns' }).click();
  await expect.element(view.getByRole('heading', { name: 'Lanterns' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(view.getByRole('heading', { name: 'Lanterns' })).not.toBeInTheDocument();
});

it('follows a download from the press to the last file', async () => {
  // Read at each status check, so a file counts as here from the moment it is added.
  const here = new Set<string>();
  const { bridge, ...view } = await open({
    'dm:queue-download': () => ({ success: true, addedCount: 3 }),
    'dm:check-files-status': (ids) =>
      Object.fromEntries(ids.map((id) => [id, fileStatus(here.has(id) ? 'completed' : null)])),
  });
  await view.getByRole('button', { name: 'Countdown' }).click();
  await view.getByRole('button', { name: 'Download all' }).click();
  // One call covers all three files.
  expect(bridge.calls('dm:queue-download')).toHaveLength(1);
  // The file is added before the event, so a check that the event sets off finds it complete.
  const land = (fileId: string) => {
    here.add(fileId);
    bridge.push('download-manager:download-complete', transfer(fileId));
  };
  bridge.push('download-manager:progress', { ...transfer('long'), percent: 40 });
  await expect
    .element(view.getByRole('progressbar', { name: 'Downloading long' }))
    .toHaveAttribute('aria-valuenow', '40');
  await expect.element(view.getByRole('button', { name: 'Downloading… long' })).toBeDisabled();
  land('long');
  // One of three has landed, so two remain, even though the last two were not reported on yet.
  await expect.element(view.getByRole('button', { name: 'Download (2 remaining)' })).toBeVisible();
  land('short');
  land('order');
  // The match also fixes the length, so three landings give a single toast.
  await vi.waitFor(() => expect(toasts.getState()).toMatchObject([{ message: 'Added to your downloads' }]));
  expect(view.container.querySelector('[data-action-kind="downloaded"]')).not.toBeNull();
});

it('plays a film in the presenter, and is as it was when the operator comes back', async () => {
  const { shell, ...view } = await open({
    'media:get-stream-url': () => ({ serveId: 's', streamUrl: 'https://film', expiresAt: null, reportPlayback: true }),
  });
  // `false` stands for a play that failed, which brings the operator back with a warning.
  const play = vi.fn(async () => false);
  const leave = singlePlayPort.register(play);
  await view.getByRole('textbox', { name: 'Search products' }).fill('count');
  await userEvent.keyboard('{Enter}');
  await view.getByRole('button', { name: 'Countdown' }).click();
  // `exact` is needed because “Add to Playlist” contains “play” and would match as well.
  await view.getByRole('button', { name: 'Play', exact: true }).first().click();
  await vi.waitFor(() => expect(play).toHaveBeenCalledWith(expect.objectContaining({ mediaUrl: 'https://film' })));
  await vi.waitFor(() => expect(toasts.getState()).toMatchObject([{ kind: 'warning' }]));
  expect(shell.getState()).toMatchObject({ view: 'store', singleRequestSource: null, offcanvasOpen: true });
  // The panel and the search text are still there because the screen is hidden during a play and
  // not taken down.
  await expect.element(view.getByRole('heading', { name: 'Countdown' }).first()).toBeVisible();
  await expect.element(view.getByRole('textbox', { name: 'Search products' })).toHaveValue('count');
  leave();
});

it('offers a film also where nobody could say yet what may be done with it', async () => {
  const view = await open({ 'catalogue:get-item-access': () => ({ ok: false, status: 0 }) });
  const play = vi.fn(async () => true);
  const leave = singlePlayPort.register(play);
  await view.getByRole('button', { name: 'Countdown' }).click();
  // A locator looks the button up anew at each use, so the same one serves for both presses.
  const button = view.getByRole('button', { name: 'Play', exact: true }).first();
  await button.click();
  // The first press asks for the permissions again and fails again, so the operator is warned but
  // the button stays.
  await vi.waitFor(() => expect(toasts.getState()).toMatchObject([{ kind: 'warning' }]));
  // The working answers bring back the permissions too, not just the stream, and the second press
  // needs both.
  view.bridge.answer({
    ...selling(song, films),
    'media:get-stream-url': () => ({ serveId: 's', streamUrl: 'https://film', expiresAt: null, reportPlayback: true }),
  });
  await button.click();
  await vi.waitFor(() => expect(play).toHaveBeenCalledWith(expect.objectContaining({ mediaUrl: 'https://film' })));
  leave();
});

it('offers each kind of file what can be done with it', async () => {
  // The films get their grants, while the document is listed with empty access, so the page must
  // treat them differently.
  const granted = access(['long', 'short']);
  const view = await open({
    'catalogue:get-item-access': () => ok({ ...granted, files: [...granted.files, { id: 'order', access: {} }] }),
  });
  const chosen = vi.fn(async () => true);
  const leave = addToPlaylistPort.register(chosen);
  await view.getByRole('button', { name: 'Countdown' }).click();
  await expect.element(view.getByText('Unsuitable for streaming')).toBeVisible();
  await expect.element(view.getByRole('button', { name: 'Preview', exact: true })).toBeVisible();
  await view.getByRole('button', { name: 'Add to Playlist' }).first().click();
  await vi.waitFor(() => expect(chosen).toHaveBeenCalledWith(expect.objectContaining({ fileId: 'long' })));
  leave();
});

it('has a song that is here downloaded again as another arrangement', async () => {
  // The song's files are complete from the start, so the Download button leads to another
  // arrangement instead of a first download.
  const view = await open({
    'dm:check-files-status': (ids) => Object.fromEntries(ids.map((id) => [id, fileStatus('completed')])),
    'songs:arrangements': () => ({ arrangements: [{ name: 'Night sky' }] }) as never,
    'songs:download-again': () => 'Night sky 2',
  });
  await view.getByRole('button', { name: 'Lanterns' }).click();
  await expect.element(view.getByText('1 arrangement')).toBeVisible();
  await view.getByRole('button', { name: 'Download', exact: true }).click();
  // Looked for inside the dialog, since nothing may be fetched until the operator agrees there.
  await view.getByRole('dialog').getByRole('button', { name: 'Add arrangement' }).click();
  await vi.waitFor(() => expect(view.bridge.calls('songs:download-again')).toHaveLength(1));
});
