/*
 * Drives the downloads screen in a browser, with a bridge that answers each channel as the test
 * tells it. A test checks both what is shown and which calls the bridge recorded. Answers can be
 * replaced while the screen is open; a pushed event then makes it read again, so the new answer
 * has to be set before the push. Toasts and ports live outside the mounted view and are cleared or
 * released between tests.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import type { DownloadedFile } from '../../../../shared/files/file-row';
import { mountView } from '../../testing/mount-view';
import type { Answers } from '../../testing/test-bridge';
import { allDownloads } from '../../window/downloads/testing/downloaded-file';
import { addToPlaylistPort } from '../../window/ports/add-to-playlist-port';
import { singlePlayPort } from '../../window/ports/single-play-port';
import { type SongEditorProps, songEditorPort } from '../../window/ports/song-editor-port';
import { dismissToast, toasts } from '../../window/toasts/toasts';
import { DownloadsScreen } from './downloads-screen';
import { arranged, arrangement, held, holding, myMedia, song, stems, stock } from './testing/example-downloads';

/**
 * `answers` is spread last, so a test that gives its own `dm:get-all-downloads` replaces the list
 * made from `files`.
 */
const open = (files: readonly DownloadedFile[], answers: Answers = {}) =>
  mountView(<DownloadsScreen />, { shell: { view: 'downloads' }, answers: { ...holding(...files), ...answers } });

// Toasts are kept in a store that outlasts the view. One left behind would fail the next test that
// matches the whole list.
afterEach(() => {
  for (const { id } of toasts.getState()) dismissToast(id);
});

/**
 * Only Morning has a time of use, so the song's row names it as last used, and a test that wants
 * Evening has to choose it.
 */
const twice = arranged('Lanterns', arrangement('Morning', { lastUsedAt: 1 }), arrangement('Evening'));

// Both ways must undo one level at a time: first the open item, then the folder.
it.each(['the window’s way', 'Escape'])(
  'goes into a folder and an item, and back by %s, a step at a time',
  async (way) => {
    // Each file counts 10 MB: the three make 30 MB at the top, and the two in the folder make 20
    // MB.
    const { shell, ...view } = await open([
      held('Countdown'),
      stock('Sea', 'motion_films'),
      stock('Sky', 'motion_films'),
    ]);
    const goBack = () => (way === 'Escape' ? userEvent.keyboard('{Escape}') : shell.getState().navBack());
    await expect.element(view.getByText('3 files - 30 MB used')).toBeVisible();
    await view.getByRole('button', { name: /Motion Films/ }).click();
    await expect.element(view.getByText('2 files - 20 MB used')).toBeVisible();
    await view.getByRole('button', { name: /^Sea/ }).click();
    await expect.element(view.getByRole('heading', { name: 'Sea' })).toBeVisible();
    // The item is open in the side panel, while the folder has left a reason of its own to go
    // back. These are the two steps that are undone below.
    expect(shell.getState()).toMatchObject({
      offcanvasOpen: true,
      backReasons: { 'downloads-category': 'downloads-in-category' },
    });
    await goBack();
    await expect.element(view.getByRole('heading', { name: 'Sea' })).not.toBeInTheDocument();
    await expect.element(view.getByRole('button', { name: /^Sky/ })).toBeVisible();
    await goBack();
    await expect.element(view.getByRole('button', { name: /Countdown/ })).toBeVisible();
    // Polled, as the shell's state may settle a moment after the rows are drawn. An empty
    // `backReasons` shows that the folder has given up its claim on the way back.
    await vi.waitFor(() => expect(shell.getState()).toMatchObject({ offcanvasOpen: false, backReasons: {} }));
  },
);

it('leaves the way back and the search whole beside a folder’s long name', async () => {
  // The width is fixed because the last check below measures against its 1000 pixels.
  await page.viewport(1000, 640);
  // The category is 115 characters long, far more than the header can show beside its controls.
  const view = await open([stock('Sea', `motion_${'backgrounds_'.repeat(9)}`)]);
  await view.getByRole('button', { name: /Motion Backgrounds/ }).click();
  const boxOf = (found: Locator) => found.element().getBoundingClientRect();
  const title = boxOf(view.getByRole('heading', { name: /Motion/ }));
  const search = boxOf(view.getByRole('textbox', { name: 'Search downloads' }));
  // A height under 40 pixels means that the title was cut short and not wrapped. The checks after
  // it keep it clear of the sort button, and keep the search box usable and inside the window.
  expect(title.height).toBeLessThan(40);
  expect(title.right).toBeLessThan(boxOf(view.getByRole('button', { name: 'A-Z' })).left);
  expect(search.width).toBeGreaterThan(120);
  expect(search.right).toBeLessThan(1000);
});

it('finds by search, and puts in the order that was chosen last', async () => {
  const files = [
    held('Zion', { completed_at: 3 }),
    held('Amen', { completed_at: 2 }),
    stock('Sea', 'films', { completed_at: 1 }),
  ];
  // The stored order is by name, which differs from the order by time, so the first check proves
  // that the setting was read.
  const { bridge, ...view } = await open(files, { 'store:get': () => 'az' });
  const titles = () => view.container.querySelectorAll('.qx-item-row .qx-line:first-child');
  // The folder takes its place among the single items by its own name: Amen, Films, Zion.
  await vi.waitFor(() => expect([...titles()].map((title) => title.textContent)).toEqual(['Amen', 'Films', 'Zion']));
  await view.getByRole('button', { name: 'Latest' }).click();
  // By time of completion it is 3, 2, 1. The folder stands last by the time of its one file.
  expect([...titles()].map((title) => title.textContent)).toEqual(['Zion', 'Amen', 'Films']);
  expect(bridge.calls('store:set')).toEqual([['downloadsSortOrder', 'latest']]);
  // Sea lies inside the Films folder, so the search has to look past the rows of the top level.
  await view.getByRole('textbox', { name: 'Search downloads' }).fill('sea');
  await expect.element(view.getByRole('button', { name: /^Sea/ })).toBeVisible();
  await view.getByRole('textbox', { name: 'Search downloads' }).fill('nothing');
  await expect.element(view.getByText('No downloads match your search.')).toBeVisible();
  // Escape empties the search here, and the full list returns.
  await userEvent.keyboard('{Escape}');
  await expect.element(view.getByRole('button', { name: /Zion/ })).toBeVisible();
});

it('says when nothing is here, and when nobody can say', async () => {
  const empty = await open([]);
  await expect.element(empty.getByRole('heading', { name: 'No downloads yet' })).toBeVisible();
  // Taken down first, so that the second screen is the only one on the page.
  await empty.unmount();
  // A list that can't be read must not look like an empty one.
  const failed = await open([], { 'dm:get-all-downloads': () => Promise.reject(new Error('closed')) });
  await expect.element(failed.getByText('Failed to load downloads')).toBeVisible();
});

it('names, copies and removes a song’s arrangements, and plays the chosen one', async () => {
  const { bridge, ...view } = await open([song('Lanterns')], {
    'songs:arrangements': () => twice,
    'songs:rename-arrangement': () => undefined,
    'songs:delete-arrangement': () => undefined,
    'playback:start-arrangement': () => ({ success: false, error: 'No song' }),
  });
  await view.getByRole('button', { name: /2 arrangements · Last used: Morning/ }).click();
  // Evening isn't the one used last, so the call below proves that Play follows the choice and not
  // the default.
  await view.getByRole('radio', { name: 'Evening' }).click();
  await view.getByRole('button', { name: 'Play', exact: true }).click();
  expect(bridge.calls('playback:start-arrangement')).toEqual([[{ arrangementId: 'Evening' }]]);
  // The call itself succeeds and the refusal is in its answer, whose own words are shown as a
  // warning.
  await vi.waitFor(() => expect(toasts.getState()).toMatchObject([{ kind: 'warning', message: 'No song' }]));

  // Opens Evening's menu afresh for each action, since choosing an item closes it.
  const choose = async (item: string) => {
    await view.getByRole('button', { name: 'Evening options' }).click();
    await view.getByRole('menuitem', { name: item }).click();
  };
  await expect.element(view.getByRole('menuitem', { name: 'Edit arrangement' })).not.toBeInTheDocument();
  await choose('Rename');
  await expect.element(view.getByRole('textbox', { name: 'Arrangement name' })).toHaveFocus();
  // Spaces alone are no name, so there is nothing to save.
  await view.getByRole('textbox', { name: 'Arrangement name' }).fill('  ');
  await expect.element(view.getByRole('button', { name: 'Save' })).toBeDisabled();
  await view.getByRole('textbox', { name: 'Arrangement name' }).fill(' Vespers ');
  // A rename that fails must leave the dialog open with the text just as it was typed, outer
  // spaces included, so that Enter can simply be pressed again.
  bridge.answer({ 'songs:rename-arrangement': () => Promise.reject(new Error('locked')) });
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(toasts.getState().at(-1)).toMatchObject({ kind: 'error' }));
  await expect.element(view.getByRole('textbox', { name: 'Arrangement name' })).toHaveValue(' Vespers ');
  bridge.answer({ 'songs:rename-arrangement': () => undefined });
  await userEvent.keyboard('{Enter}');
  await expect.element(view.getByRole('dialog')).not.toBeInTheDocument();
  // Two calls, the refused one and the repeated one. Both carry the name without its outer spaces.
  expect(bridge.calls('songs:rename-arrangement')).toEqual([
    ['Evening', 'Vespers'],
    ['Evening', 'Vespers'],
  ]);

  await choose('Duplicate');
  // The new arrangement has the id "copy", which is also what the duplicate call answers; by that
  // id the screen can find and choose it once the list is read again.
  const copied = { ...twice, arrangements: [...twice.arrangements, arrangement('copy', { name: 'Evening (copy)' })] };
  bridge.answer({ 'songs:duplicate-arrangement': () => 'copy', 'songs:arrangements': () => copied });
  await view.getByRole('button', { name: 'Duplicate' }).click();
  // The copy shows up only after this event, which makes the screen ask for the arrangements
  // again.
  bridge.push('songs:arrangements-changed', { songId: 'Lanterns' });
  await expect.element(view.getByRole('radio', { name: 'Evening (copy)' })).toBeChecked();
  expect(bridge.calls('songs:duplicate-arrangement')).toEqual([['Evening', 'Evening (copy)']]);

  await choose('Remove');
  // The first Remove was the menu's item; this one confirms it.
  await view.getByRole('button', { name: 'Remove' }).click();
  expect(bridge.calls('songs:delete-arrangement')).toEqual([['Evening']]);
});

/**
 * Prints the props it was given as its label, so a test can find it by them: "Editor edit Morning
 * display" is the arrangement Morning, opened at its display. A click closes it.
 */
const SongEditor = ({ song, opensAt, onClose }: SongEditorProps) => (
  <button type="button" onClick={onClose}>{`Editor ${Object.values(song).join(' ')} ${opensAt ?? ''}`}</button>
);

it('opens the Song Editor where there is one', async () => {
  // `fill` returns its own undo. Run on finish, it takes the editor out again even when a check
  // fails, so that later tests start without one.
  onTestFinished(songEditorPort.fill(SongEditor));
  const view = await open([song('Lanterns')], { 'songs:arrangements': () => twice });
  await view.getByRole('button', { name: /Lanterns/ }).click();
  await view.getByRole('button', { name: 'Create arrangement' }).click();
  // Finding the button checks the props; clicking it closes the editor, which frees the page for
  // the next step.
  await view.getByRole('button', { name: 'Editor create Lanterns' }).click();
  await view.getByRole('button', { name: 'Morning options' }).click();
  await view.getByRole('menuitem', { name: 'Edit display' }).click();
  const editor = view.getByRole('button', { name: 'Editor edit Morning display' });
  await expect.element(editor).toBeVisible();
  // The daily look for replaced files takes the panel away for a moment, and the edit stays.
  view.bridge.answer({ 'dm:get-all-downloads': () => allDownloads({}), 'dm:get-downloaded-media-items': () => [] });
  view.bridge.push('download-manager:download-complete', {
    ...{ fileId: 'other', productId: 'other', variantId: null, itemId: 'other' },
  });
  // Waits until the panel has really gone. Without this, the next check could pass before the new
  // list was drawn.
  await expect.element(view.getByRole('button', { name: 'Create arrangement' })).not.toBeInTheDocument();
  await expect.element(editor).toBeVisible();
  await editor.click();
});

it('follows a song’s update from the press to its last pack', async () => {
  // Both packs of the song are marked as replaced, so a single update has two files to bring.
  const replaced = { needs_refresh: 1 };
  const { bridge, ...view } = await open([song('Lanterns', replaced), stems('Lanterns', replaced)], {
    'songs:arrangements': () => twice,
    'full-mix:state': () => ({ kind: 'here' }),
  });
  await view.getByRole('button', { name: /Lanterns/ }).click();
  // The old copy is still held while the new one comes, so the song stays in place during its
  // update.
  const coming = { ...replaced, status: 'downloading', held_copy: true, progress: 50 } as const;
  bridge.answer({
    'dm:refresh-download': () => ({ success: true }),
    'dm:get-all-downloads': () =>
      allDownloads({ downloading: [song('Lanterns', coming)], completed: [stems('Lanterns', replaced)] }),
  });
  await view.getByRole('button', { name: 'Update song' }).click();
  const progress = view.getByRole('progressbar', { name: 'Updating song…' });
  // The bar measures the whole update: the pack under way is at 50, yet it shows 5, as the stems
  // are still to come.
  await expect.element(progress).toHaveAttribute('aria-valuenow', '5');
  // So far the press has asked for the standard pack alone.
  expect(bridge.calls('dm:refresh-download')).toEqual([['Lanterns-standard', null]]);
  // Neither pack is marked any more, which ends the update once the event below has the list read
  // again.
  bridge.answer({ 'dm:get-all-downloads': () => allDownloads({ completed: [song('Lanterns'), stems('Lanterns')] }) });
  bridge.push('download-manager:download-complete', {
    ...{ fileId: 'Lanterns-full', productId: 'Lanterns', variantId: 'night', itemId: 'night' },
  });
  await expect.element(progress).not.toBeInTheDocument();
  await expect.element(view.getByRole('button', { name: 'Remove full mix' })).toBeVisible();
});

it('opens no menu again that a download has closed', async () => {
  const { bridge, ...view } = await open([song('Lanterns')]);
  const row = view.getByRole('button', { name: /^Lanterns/ });
  const menu = view.getByRole('menu', { name: 'Download options' });
  // Swaps the list, then announces a finished download. The event names a file that isn't listed:
  // it serves only to make the screen read again.
  const turn = async (all: Parameters<typeof allDownloads>[0]) => {
    bridge.answer({ 'dm:get-all-downloads': () => allDownloads(all) });
    bridge.push('download-manager:download-complete', {
      ...{ fileId: 'other', productId: 'other', variantId: null, itemId: 'other' },
    });
  };
  await row.click({ button: 'right' });
  await expect.element(menu).toBeVisible();
  await turn({ completed: [song('Lanterns')], downloading: [stems('Lanterns', { status: 'downloading' })] });
  // The mark on the row shows that the new list has been drawn, so the missing menu below is a
  // result and not just an early look.
  await expect.element(row.getByTitle('Downloading')).toBeVisible();
  await expect.element(menu).not.toBeInTheDocument();
  await turn({ completed: [song('Lanterns'), stems('Lanterns')] });
  await expect.element(row.getByTitle('Downloading')).not.toBeInTheDocument();
  // The row is back as it was when the menu was opened, and this is where a remembered menu would
  // return.
  await expect.element(menu).not.toBeInTheDocument();
  // A new right click still opens it: the menu was closed, not disabled.
  await row.click({ button: 'right' });
  await expect.element(menu).toBeVisible();
});

it('offers one way to play a store’s sound without a clip, and to undo an upgrade whatever is said of its song', async () => {
  // A picture alone gives the sound something to show, but nothing to preview.
  const picture = { preview_image_path: '/bells.jpg' };
  const view = await open(
    [held('Bells', { media_type: 'audio', extension: 'mp3', ...picture }), song('Lanterns', { content_removed_at: 1 })],
    { 'songs:arrangements': () => twice, 'song-upgrades:state': () => ({ kind: 'upgraded', undoEnds: 9e9 }) },
  );
  await view.getByRole('button', { name: /^Bells/ }).click();
  await expect.element(view.getByRole('button', { name: 'Play', exact: true })).toBeVisible();
  // Counts each button whose name begins with Play, so a second one with a longer label would be
  // caught too.
  expect(view.getByRole('button', { name: /^Play/ }).elements()).toHaveLength(1);
  await view.getByRole('button', { name: /^Lanterns/ }).click();
  // The notice of removal and the Undo have to stand side by side; neither may hide the other.
  await expect.element(view.getByText('File removed by seller')).toBeVisible();
  await expect.element(view.getByRole('button', { name: 'Undo' })).toBeVisible();
});

it('calls an item partly here when a file of it failed, and a song whole without its Full mix', async () => {
  const failed = { status: 'failed' } as const;
  // Sea carries the product id of Films, so it is a failed part of that item. The stems belong to
  // Lanterns in the same way, but a song counts as whole without them.
  const view = await open([], {
    'dm:get-all-downloads': () =>
      allDownloads({
        completed: [song('Lanterns'), held('Films')],
        failed: [stems('Lanterns', failed), held('Sea', { product_id: 'Films', ...failed })],
      }),
  });
  const marks = (name: RegExp) => view.getByRole('button', { name }).getByTitle('Partially downloaded');
  // Seeing this mark first proves that the list is drawn, so its absence on Lanterns means
  // something.
  await expect.element(marks(/^Films/)).toBeVisible();
  await expect.element(marks(/^Lanterns/)).not.toBeInTheDocument();
});

it('says why a file failed, in words also where a code is stored', async () => {
  // One product id for all of them gathers the files into a single item.
  const part = (id: string, facts: Partial<DownloadedFile> = {}) => held(id, { product_id: 'Films', ...facts });
  // One message is already a sentence and is shown as it is; the other is a code, for which the
  // screen has to find words.
  const failed = ['The disk is full.', 'ERR_FOREIGN_ANSWER'].map((error_message, index) =>
    part(`b${index}`, { status: 'failed', error_message }),
  );
  const view = await open([], { 'dm:get-all-downloads': () => allDownloads({ completed: [part('a')], failed }) });
  await view.getByRole('button', { name: /a.*10 MB/ }).click();
  await expect.element(view.getByText('The disk is full.')).toBeVisible();
  await expect.element(view.getByText(/^This network answers in place/)).toBeVisible();
});

it('gives each file of an item the one way on that it has', async () => {
  const part = (id: string, facts: Partial<DownloadedFile>) => held(id, { product_id: 'Films', ...facts });
  // One file for each state: finished, paused and failed. Each should offer a different way on.
  const { bridge, ...view } = await open([], {
    'dm:get-all-downloads': () =>
      allDownloads({
        completed: [part('a', {})],
        paused: [part('b', { status: 'paused' })],
        failed: [part('c', { status: 'failed', error_message: 'The disk is full.' })],
      }),
    'dm:resume-download': () => ({ success: true }),
    'pl:requeue-file': () => ({ success: true, queuedCount: 1, queuedFileIds: [] }),
  });
  const chosen = vi.fn(async () => true);
  // The first port takes what it is given and the second refuses. Both return a release function,
  // which is called at the end.
  const leaves = [addToPlaylistPort.register(chosen), singlePlayPort.register(async () => false)];
  await view.getByRole('button', { name: /a.*10 MB/ }).click();
  await expect.element(view.getByRole('heading', { name: '3 files included:' })).toBeVisible();
  await expect.element(view.getByText('The disk is full.')).toBeVisible();
  await expect.element(view.getByRole('button', { name: 'Delete download', exact: true })).not.toBeInTheDocument();
  await view.getByRole('button', { name: 'Resume' }).click();
  await view.getByRole('button', { name: 'Retry' }).click();
  // The paused file goes on through the download manager, while the failed one is queued anew on
  // another channel. Each call carries its own file's id only.
  expect([bridge.calls('dm:resume-download'), bridge.calls('pl:requeue-file')]).toEqual([[['b']], [['c']]]);
  // The first such button belongs to file a, as the call it leads to confirms.
  await view.getByRole('button', { name: 'Add to Playlist' }).first().click();
  await vi.waitFor(() => expect(chosen).toHaveBeenCalledWith(expect.objectContaining({ fileId: 'a' })));
  await view.getByRole('button', { name: 'Play', exact: true }).click();
  // Refused, it brings the operator back to what was open.
  await expect.element(view.getByRole('heading', { name: '3 files included:' })).toBeVisible();
  await vi.waitFor(() =>
    expect(toasts.getState()).toMatchObject([{ message: 'That item cannot be played right now.' }]),
  );
  // The ports outlive the view, so these handlers would otherwise answer in the next test.
  for (const leave of leaves) leave();
});

it('shows own media with what has become of their originals, and what this computer can’t play', async () => {
  // Harvest has a copy in the app but has lost its original; Organ has no copy and can't be played
  // here.
  const view = await open([held('Countdown')], {
    'user-media:held': () => [myMedia('Harvest'), myMedia('Organ', { keptCopy: false, playbackFault: 'all' })],
    'user-media:originals-gone': () => ['user_Harvest'],
  });
  await view.getByRole('button', { name: /My Media 2 items · 14.8 MB in the app/ }).click();
  await view.getByRole('button', { name: /Harvest.*Original moved or deleted/ }).click();
  // With the original gone, the copy can still be deleted, so the button stays.
  await expect.element(view.getByRole('button', { name: 'Delete copy' })).toBeVisible();
  await view.getByRole('button', { name: /Organ.*This computer can't play it/ }).click();
  // This only opens the question; the item isn't removed until it is confirmed.
  await view.getByRole('button', { name: 'Remove from My Media' }).click();
  // What it plays was fetched: this computer has no original of it.
  await expect.element(view.getByRole('dialog')).toHaveTextContent(/This may be the only copy/);
});
