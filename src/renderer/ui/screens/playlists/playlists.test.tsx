/*
 * Runs the playlists screen in a browser and checks it through what an operator sees, presses and
 * drags. `openSunday` mounts the screen over stored playlists, opens the one named sunday, and
 * returns the view with its bridge and shell. A test scripts the bridge's answers by channel name,
 * then reads the calls made on it or pushes a playback state through it. Selection, focus and
 * dragging are read from the document, with polling or short waits where a change comes after a
 * render.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CLOUD_PLAYLISTS_COPY } from '../../../../shared/customer-copy/playlists';
import { publicState } from '../../../../shared/testing/public-state';
import { connector, songView } from '../../../../shared/testing/slide-rows';
import { mountView } from '../../testing/mount-view';
import type { Answers } from '../../testing/test-bridge';
import { allDownloads, downloadedFile } from '../../window/downloads/testing/downloaded-file';
import type { ShellStart } from '../../window/state/shell-store';
import { PlaylistsScreen } from './playlists-screen';
import { playlistAnswers, type StoredPlaylists } from './testing/stored-playlists';

/**
 * The title equals the id, so one word finds a slide both by its accessible name and by its
 * `data-slide-id`. `more` is spread last and can therefore override any of the three fields.
 */
const picture = (id: string, more: object = {}) => ({ id, custom_title: id, media_type: 'image', ...more });
/**
 * The tests rely on this order: Welcome is at position 0, Psalm at 1 and Notices at 2.
 */
const SUNDAY = [picture('Welcome'), picture('Psalm'), picture('Notices')];

/**
 * A test's own `answers` are spread after those of the stored playlists, so they win where both
 * name a channel. Passing undefined for `stored` takes the default Sunday.
 */
async function openSunday(
  stored: StoredPlaylists = { sunday: SUNDAY, evening: [] },
  answers: Answers = {},
  shell: ShellStart = {},
) {
  const view = await mountView(<PlaylistsScreen />, { answers: { ...playlistAnswers(stored), ...answers }, shell });
  await view.getByRole('button', { name: 'sunday' }).click();
  return Object.assign(view, { stored });
}

/**
 * One slide is reported missing, with neither the cloud nor a new search able to bring it back.
 * Its `slideId` has to be the id of a stored slide for the screen to tie the issue to a card.
 */
const missing = (slideId: string): Answers => {
  const issue = { slideId, position: 0, title: '', status: 'missing', reason: '' } as const;
  return { 'pl:validate': () => ({ valid: false, issues: [{ ...issue, cloudBacked: false, refindable: false }] }) };
};

/**
 * Reads the cards in document order at the moment of the call, so it has to be called again after
 * each move.
 */
const order = () => [...document.querySelectorAll('[data-slide-id]')].map((card) => card.getAttribute('data-slide-id'));

it('opens a playlist, and finds others by any of their words', async () => {
  const stored = Object.fromEntries(['sunday', 'b', 'c', 'd', 'e', 'easter'].map((id) => [id, []]));
  const view = await openSunday({ ...stored, sunday: SUNDAY });
  await expect.element(view.getByRole('heading', { name: 'sunday' })).toBeVisible();
  // None of the three pictures states a duration, so the 90 seconds shown come to 30 for each.
  await expect.element(view.getByText('3 slides • 1m 30s')).toBeVisible();
  const search = view.getByRole('searchbox', { name: 'Search playlists' });
  // Capitals still find easter, while sunday leaves the list although it is the playlist that is
  // open.
  await search.fill('EAST');
  await expect.element(view.getByRole('button', { name: 'sunday' })).not.toBeInTheDocument();
  await search.fill('x');
  await expect.element(view.getByText('No playlists match your search')).toBeVisible();
  // `fill` has left the focus in the search field, so Escape goes there and empties it.
  await userEvent.keyboard('{Escape}');
  await expect.element(search).toHaveValue('');
});

it('shows a long name to its end, which tells a playlist from its copy', async () => {
  const name = 'Evening prayer with holy communion and the youth choir';
  const view = await openSunday({ sunday: SUNDAY, [name]: [], [`${name} (copy)`]: [] });
  // The first name is the beginning of the second. Without `exact` it would match both entries,
  // and `element()` needs a single one.
  for (const words of [name, `${name} (copy)`]) {
    const { scrollWidth, clientWidth, scrollHeight, clientHeight } = view.getByText(words, { exact: true }).element();
    // Text that is cut off takes more room than its box shows, so its scroll size exceeds its
    // client size. Equality in both directions rules out a cut at the end of the line as well as
    // one below the last line.
    expect([scrollWidth, scrollHeight]).toEqual([clientWidth, clientHeight]);
  }
});

it('has read what the slide picker offers before that is opened', async () => {
  const { bridge } = await openSunday();
  // The feed has been asked for by the time the playlist is open, without the picker being
  // touched, and no more than once.
  expect(bridge.calls('catalogue:stock-feed')).toHaveLength(1);
});

it('selects a slide with a press or Enter, and its connector as a thing of its own', async () => {
  const view = await openSunday();
  // `exact` keeps out the connector's button, whose name, Transition after Psalm, also contains
  // the word.
  const psalm = view.getByRole('button', { name: 'Psalm', exact: true });
  await psalm.click();
  await expect.element(psalm).toHaveAttribute('aria-pressed', 'true');
  // Focus is set directly, because a click would select the slide by itself and Enter would prove
  // nothing.
  view.getByRole('button', { name: 'Notices', exact: true }).element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(psalm).toHaveAttribute('aria-pressed', 'false');
  await view.getByRole('button', { name: 'Transition after Psalm' }).getByText('Auto-advance').click();
  // Notices was selected by Enter, so its release shows that pressing the connector took the
  // selection over from the slide.
  await expect
    .element(view.getByRole('button', { name: 'Notices', exact: true }))
    .toHaveAttribute('aria-pressed', 'false');
});

it('moves a slide with the pointer, and is only pressed by a hand that trembles', async () => {
  const moveSlide = vi.fn(async () => true as const);
  const view = await openSunday(undefined, { 'pl:move-slide': moveSlide });
  const row = view.getByRole('button', { name: 'Notices', exact: true }).element();
  const { x, y } = row.getBoundingClientRect();
  // The events bubble so that listeners above the row hear them too. Only the height varies
  // between calls; the pointer stays 50 pixels in from the row's left edge.
  const at = (type: string, clientY: number) =>
    row.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, button: 0, clientX: x + 50, clientY }));
  // The pointer travels 3 pixels, from y + 50 to y + 47, which must count as a press and leave the
  // order alone.
  at('pointerdown', y + 50);
  at('pointermove', y + 47);
  at('pointerup', y + 47);
  expect(order()).toEqual(['Welcome', 'Psalm', 'Notices']);

  // This time the pointer travels 10 pixels, enough to begin a drag. The class that marks it comes
  // with a later render, hence the poll.
  at('pointerdown', y + 50);
  at('pointermove', y + 40);
  await expect.poll(() => row.closest('.dragging')).not.toBeNull();
  at('pointermove', y - 200);
  // The drag needs a moment to take in the new pointer position; a release in the same instant
  // could drop the card at its old place.
  await new Promise((resolve) => setTimeout(resolve, 100));
  at('pointerup', y - 200);
  // Released 200 pixels above its own top, Notices goes from position 2 to the head of the list,
  // position 0.
  await vi.waitFor(() => expect(moveSlide).toHaveBeenCalledWith({ slideId: 'Notices', newPosition: 0 }));
});

it('moves a slide by keyboard, and lays it back on Escape', async () => {
  const view = await openSunday(undefined, { 'pl:move-slide': () => true });
  view.getByRole('button', { name: 'Welcome', exact: true }).element().focus();
  // Each key gets 100 milliseconds to take effect, since lifting, moving and laying down a card
  // build on one another.
  const step = async (keys: string) => {
    await userEvent.keyboard(keys);
    await new Promise((resolve) => setTimeout(resolve, 100));
  };
  await step(' ');
  await step('{ArrowDown}');
  await step('{Escape}');
  // Space lifted the card and the arrow moved it, but Escape laid it back, so nothing may have
  // been stored.
  expect(view.bridge.calls('pl:move-slide')).toEqual([]);
  await step(' ');
  await step('{ArrowDown}');
  await step(' ');
  // The second round ends with Space instead, which stores the move from position 0 to 1. The
  // single call also shows that the abandoned round left nothing behind.
  expect(view.bridge.calls('pl:move-slide')).toEqual([[{ slideId: 'Welcome', newPosition: 1 }]]);
  // Space lifts and lays down the card here, and must not have a slide prepared for playback as
  // well.
  expect(view.bridge.calls('playback:prepare-slide')).toEqual([]);
});

it('makes a playlist, and keeps what was typed when that is refused', async () => {
  const view = await openSunday(undefined, { 'pl:create': () => Promise.reject(new Error('disk full')) });
  await view.getByRole('button', { name: 'New' }).click();
  await expect.element(view.getByRole('textbox', { name: 'Title' })).toHaveFocus();
  const create = view.getByRole('button', { name: 'Create', exact: true });
  // An empty title is stopped in the form. The list of calls further down holds only the later
  // attempt, so this press never reached the bridge.
  await create.click();
  await expect.element(view.getByText('Please enter a title')).toBeVisible();
  await view.getByRole('textbox', { name: 'Title' }).fill(' Harvest ');
  await create.click();
  // The title is sent without its outer spaces and an empty description as null, while the field
  // goes on showing exactly what was typed.
  await vi.waitFor(() => expect(view.bridge.calls('pl:create')).toEqual([[{ title: 'Harvest', description: null }]]));
  await expect.element(view.getByRole('textbox', { name: 'Title' })).toHaveValue(' Harvest ');
});

it('writes its own words as the account does, and titles as they are', async () => {
  const colour = { slide_type: 'background', background_color: '#123456' };
  const stored = {
    sunday: [
      { id: 'a', ...colour, transition: connector('auto_pad') },
      {
        id: 'b',
        slide_type: 'song',
        song: songView({ title: 'Colour', background: { type: 'color', id: '#000000', fileId: null } }),
      },
    ],
  };
  // Mounted directly because `openSunday` passes no locale on. Under the `us` locale the label
  // Colour becomes Color, while a song that happens to have the title Colour keeps it.
  const view = await mountView(<PlaylistsScreen />, { answers: playlistAnswers(stored), locale: 'us' });
  await view.getByRole('button', { name: 'sunday' }).click();
  const song = view.getByRole('button', { name: 'Colour', exact: true });
  await expect.element(song.getByText('Color', { exact: true })).toBeVisible();
  // The background slide has no title, so its connector is named after the slide's kind and
  // colour.
  await expect.element(view.getByRole('button', { name: 'Transition after Background: #123456' })).toBeVisible();
});

it('draws what is near, and everything else as it comes nearer', async () => {
  const many = Array.from({ length: 300 }, (_, index) => picture(`Slide ${index}`));
  const view = await openSunday({ sunday: many });
  // The card of the last slide exists from the start, so it can be found by name and scrolled to;
  // only its poster waits until it is near.
  await expect.element(view.getByRole('button', { name: 'Slide 299', exact: true })).toBeInTheDocument();
  // Of 300 slides fewer than 40 have a poster at first. Drawing them all would make a long
  // playlist slow to open.
  expect(document.querySelectorAll('.qx-poster').length).toBeLessThan(40);
  view.getByRole('button', { name: 'Slide 299', exact: true }).element().scrollIntoView();
  await expect.poll(() => document.querySelector('[data-slide-id="Slide 299"] .qx-poster')).not.toBeNull();
});

it('opens the playlist that another screen leads to', async () => {
  // `openSunday` would open the playlist with a click, and here the navigation alone has to do it.
  const view = await mountView(<PlaylistsScreen />, { answers: playlistAnswers({ sunday: SUNDAY }) });
  view.shell.getState().navigateTo('playlists', { playlistId: 'sunday' });
  await expect.element(view.getByRole('heading', { name: 'sunday' })).toBeVisible();
  // Navigating to the same screen without a playlist closes the one that was open.
  view.shell.getState().navigateTo('playlists');
  await expect.element(view.getByText('Select a playlist')).toBeVisible();
});

it('selects by arrow, asks before Delete removes, and closes the panel with Escape, but not with the one that ends a drag', async () => {
  const view = await openSunday();
  // Gives the name of the selected row, or null when there is none, and reads the document afresh
  // at each call.
  const selected = () => document.querySelector('.qx-order-row.selected')?.getAttribute('aria-label') ?? null;
  // With nothing selected the first arrow takes Welcome, the second Psalm.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  expect(selected()).toBe('Psalm');
  await userEvent.keyboard('{Delete}');
  await expect.element(view.getByText('Remove this slide from the playlist?')).toBeVisible();
  // The question is open, so both keys belong to it. Had the arrow passed through, Notices would
  // be selected; had Escape, nothing would be.
  await userEvent.keyboard('{ArrowDown}');
  await userEvent.keyboard('{Escape}');
  expect(selected()).toBe('Psalm');

  const row = view.getByRole('button', { name: 'Notices', exact: true }).element();
  const { x, y } = row.getBoundingClientRect();
  // The pointer goes up 30 pixels and isn't released, so the drag is still under way when Escape
  // is pressed.
  for (const [type, clientY] of [
    ['pointerdown', y + 50],
    ['pointermove', y + 20],
  ] as const) {
    row.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, button: 0, clientX: x + 50, clientY }));
  }
  await expect.poll(() => row.closest('.dragging')).not.toBeNull();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => row.closest('.dragging')).toBeNull();
  // The first Escape ended only the drag. Selection is cleared by the next one.
  expect(selected()).toBe('Psalm');
  await userEvent.keyboard('{Escape}');
  expect(selected()).toBeNull();
  await userEvent.keyboard('{ArrowDown}');
  // Although nothing is selected, the arrow doesn't start again at Welcome but lands on the slide
  // after Psalm, the last one that was selected.
  expect(selected()).toBe('Notices');
});

it('looks through the slides by arrow, and leaves the space bar to a service that runs', async () => {
  const view = await openSunday();
  const card = (name: string) => view.getByRole('button', { name, exact: true });
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(card('Welcome')).toHaveFocus();
  view.shell.getState().setServiceRunning(true);
  // The card is still focused from before the service, so the focus is taken off by hand to see
  // whether the next arrow puts it back.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(card('Psalm')).toHaveAttribute('aria-pressed', 'true');
  // During a service the selection moves on but the focus stays on the body. A focused card would
  // take the space bar for itself.
  expect(document.activeElement).toBe(document.body);
});

it('says what is on air within its card, also in a narrow window', async () => {
  const view = await openSunday();
  view.bridge.push('playback:state-update', publicState({ playlistId: 'sunday', currentSlideId: 'Welcome' }));
  const words = view.getByText('Now playing — changes won’t apply');
  await expect.element(words).toBeVisible();
  const list = document.querySelector<HTMLElement>('.qx-order-scroll');
  for (const width of [640, 332]) {
    if (list) list.style.width = `${width}px`;
    // The range measures the lines of text themselves, which may reach further down than the box
    // around them once a narrow list makes them wrap. Measuring forces a new layout, so no wait is
    // needed after the width is set.
    const range = document.createRange();
    range.selectNodeContents(words.element());
    const card = view.getByRole('button', { name: 'Welcome', exact: true }).element().getBoundingClientRect();
    expect(range.getBoundingClientRect().bottom).toBeLessThanOrEqual(card.bottom);
  }
});

it('marks the place of a new slide while it is being chosen, and takes the mark away again', async () => {
  const view = await openSunday();
  await view.getByRole('button', { name: 'Add song or slide' }).click();
  await expect.poll(() => document.querySelector('.qx-open-place')).not.toBeNull();
  // The arrow is pressed while the picker is open, and Escape then closes the picker alone: the
  // playlist's heading is still there afterwards.
  await userEvent.keyboard('{ArrowDown}{Escape}');
  await expect.poll(() => document.querySelector('.qx-open-place')).toBeNull();
  await expect.element(view.getByRole('heading', { name: 'sunday' })).toBeVisible();
});

it('brings the selected card into view, under whatever is told above the running order', async () => {
  const many = Array.from({ length: 40 }, (_, index) => picture(`Slide ${index}`));
  const view = await openSunday({ sunday: many }, missing('Slide 0'));
  await expect.element(view.getByText('Download this playlist to play it')).toBeVisible();
  // With nothing selected, the up arrow begins at the end, with Slide 39.
  await userEvent.keyboard('{ArrowUp}');
  const last = view.getByRole('button', { name: 'Slide 39', exact: true });
  await expect.poll(() => last.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight);
  // Twenty steps up from Slide 39 lead to Slide 19, which lies above what is in view, so the list
  // has to scroll back.
  for (let step = 0; step < 20; step += 1) await userEvent.keyboard('{ArrowUp}');
  const notice = view.getByRole('alert').element().getBoundingClientRect();
  const card = () => view.getByRole('button', { name: 'Slide 19', exact: true }).element().getBoundingClientRect();
  // The notice covers the top of the list. Scrolling the card just to the list's edge would leave
  // it hidden, so its top has to lie at or below the notice's bottom.
  await expect.poll(() => card().top).toBeGreaterThanOrEqual(notice.bottom);
});

it('tells how far a file has come on its picture, however far the words beside that reach', async () => {
  const title = 'Quiet music for the time before the service, while people arrive, find a place and greet each other';
  const arriving = { title, custom_title: title, file_status: 'downloading' } as const;
  // One slide is audio and one a picture, and each uses its media type as slide id and file id, so
  // that the downloads below can be matched to them.
  const sunday = ['audio', 'image'].map((media_type) => ({
    id: media_type,
    file_id: media_type,
    media_type,
    ...arriving,
  }));
  const view = await openSunday(
    { sunday },
    {
      'dm:get-all-downloads': () =>
        allDownloads({ downloading: sunday.map(({ file_id }) => downloadedFile({ file_id, progress: 64 })) }),
    },
  );
  const bars = view.getByRole('progressbar', { name: 'Downloading' });
  await expect.poll(() => bars.elements().length).toBe(2);
  for (const bar of bars.elements()) {
    // The bar's parent holds the picture as its first element. Were that missing, its edges would
    // count as 0 and the comparison of the bottoms would fail.
    const picture = bar.parentElement?.firstElementChild?.getBoundingClientRect();
    const { top, bottom } = bar.getBoundingClientRect();
    expect([top > (picture?.top ?? 0), bottom < (picture?.bottom ?? 0)]).toEqual([true, true]);
  }
});

it('calls a playlist whole only when it lacks nothing', async () => {
  // The only queued file is already complete, yet Welcome stays missing. The screen may therefore
  // count the one file but not claim that all of them have come.
  const view = await openSunday(undefined, {
    ...missing('Welcome'),
    'pl:download-missing': () => ({ success: true, queuedCount: 1, fileIds: ['psalm'] }),
    'dm:check-files-status': () => ({ psalm: { status: 'completed' } }) as never,
  });
  await view.getByRole('button', { name: 'Download playlist' }).click();
  await expect.element(view.getByText('Downloaded 1 file')).toBeVisible();
  expect(view.getByText('All files downloaded successfully').elements()).toEqual([]);
});

it('opens the playlist’s menu over whatever is told above the running order', async () => {
  const view = await openSunday({ sunday: SUNDAY }, missing('Welcome'));
  await expect.element(view.getByText('Download this playlist to play it')).toBeVisible();
  await view.getByRole('button', { name: 'Playlist options' }).click();
  for (const name of ['Edit details', 'Duplicate', 'Delete playlist']) {
    const item = view.getByRole('menuitem', { name }).element();
    const { left, top, height } = item.getBoundingClientRect();
    // `elementFromPoint` gives whatever lies on top at that spot, so it notices an item covered by
    // the notice, which a check of visibility would not. An icon or label inside the item counts
    // as the item.
    expect(item.contains(document.elementFromPoint(left + 8, top + height / 2))).toBe(true);
  }
});

it('downloads a playlist from the cloud beside the one that is here', async () => {
  // The local copy has the same server id and changes of its own, so replacing it would lose them,
  // and the choice has to say so.
  const local = { id: 'sunday', title: 'Colour', description: null, serverId: '7', changedHere: true };
  const view = await openSunday(undefined, {
    'cloud:list': () => ({ success: true, playlists: [{ id: '7', name: 'Colour', updated_at: 1 }] }),
    'cloud:find-local': () => local,
  });
  await view.getByRole('button', { name: 'Cloud', exact: true }).click();
  const cloud = view.getByRole('dialog', { name: 'Cloud Playlists' });
  await cloud.getByRole('button', { name: 'Delete from cloud' }).click();
  await expect
    .element(view.getByText('Delete "Colour" from the cloud? This does not affect local copies.'))
    .toBeVisible();
  // Escape closes only the question about deleting; the list behind it is used again on the next
  // line.
  await userEvent.keyboard('{Escape}');
  await cloud.getByRole('button', { name: 'Download' }).click();
  await expect.element(view.getByText(CLOUD_PLAYLISTS_COPY.replacingDiscards)).toBeVisible();
  await view.getByRole('button', { name: 'Create duplicate' }).click();
  await view.getByRole('button', { name: 'Create', exact: true }).click();
  await expect.element(view.getByText('Downloading playlist...')).toBeVisible();
  // Nothing was typed in the dialog, so the title it proposed is the one that is sent.
  expect(view.bridge.calls('cloud:pull')).toMatchObject([[{ mode: 'duplicate', title: 'Colour (Copy)' }]]);
  await expect.element(cloud).not.toBeInTheDocument();
});

it('holds the window while a playlist is saved to the cloud, unless a service runs', async () => {
  const view = await openSunday();
  await view.getByRole('button', { name: 'Save to cloud' }).click();
  await view.getByRole('button', { name: 'Save', exact: true }).click();
  const saving = view.getByRole('dialog', { name: 'Preparing...' });
  // While the save goes on, Escape leaves the dialog standing. Once a service runs, its Close
  // button lets the operator out.
  await userEvent.keyboard('{Escape}');
  await expect.element(saving).toBeVisible();
  view.shell.getState().setServiceRunning(true);
  await saving.getByRole('button', { name: 'Close' }).click();
  await expect.element(saving).not.toBeInTheDocument();
});

it('shows a slideshow’s photo over the picture behind it, as the room sees them', async () => {
  // The name is written into the picture's own address, so that the test can later read from `src`
  // which picture is drawn where.
  const still = (name: string) => `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' id='${name}'/>`;
  const group_config = JSON.stringify({ background: { visual: { type: 'image', file_id: 'sea', fit: 'cover' } } });
  const show = { id: 'show', slide_type: 'group', custom_title: 'Photos', group_config };
  const photo = picture('Harbour', { group_id: 'show', image_fit: 'contain', preview_image_path: still('harbour') });
  const sea = downloadedFile({ file_id: 'sea', media_type: 'image', preview_image_path: still('sea') });
  await openSunday({ sunday: [show, photo] }, { 'files:get-by-id': () => sea });
  const pictures = () => [...document.querySelectorAll<HTMLImageElement>('[data-slide-id="show"] .qx-poster > img')];
  // The background comes first in the document and the photo after it, so the photo is painted on
  // top. The two fits differ so that a mix-up between the pictures would show.
  await expect
    .poll(() => pictures().map(({ src, style }) => [/id='(\w+)'/.exec(src)?.[1], style.objectFit]))
    .toEqual([
      ['sea', 'cover'],
      ['harbour', 'contain'],
    ]);
});

it('has something to point at for each slide of a slideshow, also for words alone', async () => {
  const still = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'/>";
  const slides = [
    picture('Harbour', { group_id: 'show', preview_image_path: still }),
    { id: 'tea', slide_type: 'background', group_id: 'show', text_content: 'Tea is served' },
    { id: 'sage', slide_type: 'background', group_id: 'show', background_color: '#7c9cb4' },
  ];
  await openSunday({ sunday: [{ id: 'show', slide_type: 'group' }, ...slides] });
  const frames = () => [...document.querySelectorAll<HTMLElement>('.qx-filmstrip > span')];
  // A frame shows a picture, a mark for words, or just its colour, and is read in that order. The
  // browser gives #7c9cb4 back as rgb(124, 156, 180).
  await expect
    .poll(() => frames().map((frame) => frame.firstElementChild?.tagName ?? frame.style.backgroundColor))
    .toEqual(['IMG', 'I', 'rgb(124, 156, 180)']);
});
