/*
 * Works the picker in a browser as an operator would, by the names of its buttons and fields, with
 * made-up answers from the bridge. Each test opens it through `open`, with answers of its own and
 * a request: either a place in the playlist where slides are added, or an errand whose callbacks
 * receive what was chosen. What came of it is read from the page, from the calls that reached the
 * bridge or from those callbacks. As calls arrive some time after a press, they are mostly waited
 * for.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { LegacyFileRow } from '../../../../shared/ipc/user-media';
import { FOREIGN_ANSWER } from '../../../../shared/network/failure-codes';
import { wireSlide } from '../../../../shared/testing/slide-rows';
import { mountView } from '../../testing/mount-view';
import type { Answers } from '../../testing/test-bridge';
import { allDownloads, downloadedFile } from '../../window/downloads/testing/downloaded-file';
import { leaveWindow, unsavedQuestion } from '../../window/leaving/leaving';
import { toasts } from '../../window/toasts/toasts';
import { type PickerRequest, PlaylistsContext } from '../playlists/editor';
import { createRig } from '../playlists/test-rig';
import { SlidePicker } from './slide-picker';

/**
 * One item in the folder and one in the folder inside it, so tests can tell whether both levels
 * are reached. No layout is named, so both are drawn as rows.
 */
const STOCK = {
  categories: [
    {
      title: 'Films',
      items: [{ id: 'sea', title: 'Evening tide' }],
      sub_folders: [{ title: 'Skies', items: [{ id: 'sky', title: 'Morning' }] }],
    },
  ],
};

/**
 * What a test passes in `more` replaces the stock feed too. The playlist is opened before the
 * picker is asked for, and the same request goes to the store and to the component, so that both
 * tell of the same errand. The rig and the view get the same answers, and the calls that tests
 * read are those of the view's bridge.
 */
async function open(more: Answers = {}, request: PickerRequest = { place: { kind: 'end' } }) {
  const answers: Answers = { 'catalogue:stock-feed': () => ({ ok: true, data: STOCK }), ...more };
  const rig = createRig({ sunday: [{ id: 'a' }] }, answers);
  await rig.store.openEditor('sunday');
  rig.store.openPicker(request);
  const view = await mountView(
    <PlaylistsContext value={rig.store}>
      <SlidePicker request={request} />
    </PlaylistsContext>,
    { answers },
  );
  return Object.assign(view, {
    store: rig.store,
    // A plain string also matches inside a longer name, and a click on several matches fails.
    // Hence the patterns with `^` where a row's other buttons repeat its name.
    press: (name: string | RegExp) => view.getByRole('button', { name }).click(),
  });
}

// Follows one path through the pages. Each step relies on where the last one ended, so they can't
// be reordered.
it('leads from page to page and back, each as it was left, and out by Escape', async () => {
  const view = await open();
  await view.press('Films');
  await view
    .getByRole('textbox', { name: 'Search' })
    .or(view.getByRole('searchbox', { name: 'Search' }))
    .fill('morn');
  // This one lies in 'Skies', not in 'Films' itself, so the search has to reach into the inner
  // folder.
  await view.press('Morning');
  await expect.element(view.getByRole('button', { name: 'Add slide' })).toBeVisible();
  await view.press('Back to Films');
  await expect.element(view.getByRole('searchbox', { name: 'Search' })).toHaveValue('morn');
  await view.getByRole('searchbox', { name: 'Search' }).click();
  // Escape in the search box must not leave the page: the next press looks for 'Skies', which is
  // in 'Films'.
  await userEvent.keyboard('{Escape}');
  await view.press(/Skies/);
  await view.press('Back to Films');
  await view.press('Back to options');
  await view.press('Text slide');
  await view.getByRole('textbox', { name: 'Text overlay' }).fill('Be still');
  // The first Escape leaves the text box and keeps page and words; the second, below, goes back to
  // the first page.
  await userEvent.keyboard('{Escape}');
  await expect.element(view.getByRole('textbox', { name: 'Text overlay' })).toHaveValue('Be still');
  await userEvent.keyboard('{Escape}');
  // The keyboard goes on in the panel.
  await expect.element(view.getByRole('complementary')).toHaveFocus();
  await view.press('Text slide');
  // Typed without a click, so the box must have the focus as the page opens, with the caret behind
  // the words that were kept.
  await userEvent.keyboard(' and know');
  await expect.element(view.getByRole('textbox', { name: 'Text overlay' })).toHaveValue('Be still and know');
  // One out of the box, one back to the first page, and one to close the picker.
  await userEvent.keyboard('{Escape}{Escape}{Escape}');
  expect(view.store.getState().picker).toBeNull();
});

// Follows a text slide to both calls it takes: one that makes it, and one that sets how it ends.
it('adds words on a colour, for as long as was typed', async () => {
  const view = await open({
    'pl:add-background-slide': () => wireSlide({ id: 'new' }),
    'pl:update-slide': () => wireSlide({ id: 'new' }),
  });
  await view.press('Text slide');
  await view.getByRole('textbox', { name: 'Text overlay' }).fill('Be still');
  // More than one button answers to this name, and the first is taken. Its colour is the one
  // expected in the call below.
  await view.getByRole('button', { name: 'Midnight' }).first().click();
  // Above the longest duration: 900 is typed and 300 is sent.
  await view.getByRole('textbox', { name: 'Duration (seconds)' }).fill('900');
  await view.press('Add slide');
  await vi.waitFor(() =>
    expect(view.bridge.calls('pl:add-background-slide')[0]?.[0].data).toMatchObject({
      color: '#1A1A2E',
      text_content: 'Be still',
      duration: 300,
    }),
  );
  // The id is the one that the first call answered with, so this call can only follow it.
  // Comparing the whole list also shows that it was made just once.
  await vi.waitFor(() =>
    expect(view.bridge.calls('pl:update-slide')).toEqual([[{ slideId: 'new', data: { hold_until_advanced: 0 } }]]),
  );
});

// Words may wait in two places, on the text slide and on a colour. The test fills both and then
// checks in which order they come back.
it('keeps the words that wait for a text slide while a colour is made with others', async () => {
  const view = await open({ 'pl:add-background-slide': () => wireSlide({ id: 'new' }) });
  // A locator looks the box up anew at each use, so it can be made before there is one and serves
  // for every page.
  const words = view.getByRole('textbox', { name: 'Text overlay' });
  await view.press('Text slide');
  await words.fill('Be still');
  for (const made of ['Welcome', 'Go in peace']) {
    await view.press('Back to options');
    await view.press('Colour slide');
    await view.press('Add text overlay');
    await words.fill(made);
    // 'Welcome' is used up by its slide. 'Go in peace' is left on the colour without being added,
    // and so still waits.
    if (made === 'Welcome') await view.press('Add slide');
  }
  // Those that were left on a colour come after them.
  for (const left of ['Be still', 'Go in peace', '']) {
    // Adding uses up what the box holds, so each round shows the next words that wait: first those
    // of the text slide, then those left on the colour, then none.
    await view.press('Back to options');
    await view.press('Text slide');
    await expect.element(words).toHaveValue(left);
    await view.press('Add slide');
  }
});

// Opens the picker twice for the same errand. `open` makes a new store each time, so the words
// have to be kept outside it to be there again.
it('keeps the words for what lies behind a sound until it has them, and asks before the window takes them', async () => {
  // Answers no to leaving, so the window stays whenever the question is asked.
  const asks = vi.fn(async () => false);
  // Filling the question hands back what undoes it, which runs when the test ends, also after a
  // failure.
  onTestFinished(unsavedQuestion.fill(asks));
  const onSelect = vi.fn();
  const behind = {
    place: null,
    title: 'Add background',
    errand: { types: ['color'], allowText: true, onSelect },
  } as const;
  const before = await open({}, behind);
  await before.press('Text background');
  await userEvent.keyboard('Be still');
  // The entries are worked out from left to right, so the count is read after `leaveWindow` has
  // asked.
  expect([await leaveWindow(), asks.mock.calls.length]).toEqual([false, 1]);
  await before.unmount();
  // True although the question would be answered with no: once the picker is gone, its words no
  // longer hold up the window.
  expect(await leaveWindow()).toBe(true);

  const view = await open({}, behind);
  await view.press('Text background');
  // Goes on from the 'Be still' of the first picker, which the words handed over below prove.
  await userEvent.keyboard(' and know');
  await view.press('Add background');
  expect(onSelect.mock.calls[0]?.[0].text).toMatchObject({ text_content: 'Be still and know' });
  await view.press('Back to options');
  await view.press('Text background');
  // Handing the words over uses them up, so the box starts empty.
  await expect.element(view.getByRole('textbox', { name: 'Text overlay' })).toHaveValue('');
});

// The errand opens the downloads straight away, so no tile is pressed first. It takes films, and
// takes a song through a callback of its own.
it('offers a song by its arrangements, and hands over what is asked for only once', async () => {
  const onSong = vi.fn();
  const errand = { types: ['video'] as const, onSelect: vi.fn(), onSong, opensDownloads: true };
  const arrangement = { lastUsedAt: null, durationSec: 3, keyOffset: 0, background: null };
  const song = {
    songId: 's',
    title: 'Lanterns',
    key: 'D',
    arrangements: ['Evening', 'Morning'].map((name) => ({ id: name, name, ...arrangement })),
  };
  const view = await open(
    {
      'dm:get-downloaded-media-items': () => [{ product_id: 'p', product_title: 'Lanterns' } as never],
      'dm:get-all-downloads': () =>
        allDownloads({
          completed: [downloadedFile({ file_id: 'song', product_id: 'p', variant_id: null, media_type: 'multitrack' })],
        }),
      'songs:arrangements': () => song as never,
    },
    { place: null, title: 'Choose Replacement', errand },
  );
  await expect.element(view.getByText('2 arrangements')).toBeVisible();
  await view.press(/Lanterns/);
  await view.getByRole('radio', { name: /Morning/ }).click();
  await view.press('Use ‘Morning’ on this slide');
  // The first value is the id of the downloaded file, not the song's own 's'. The second can't be
  // told apart from a name here, as id and name are the same. The whole list is compared, so a
  // second call would fail.
  expect(onSong.mock.calls).toEqual([['song', 'Morning']]);
});

// Goes through a whole visit to My Media for an errand that takes pictures only: a sound that
// doesn't fit, a rename that fails and then works, an import, and the choice.
it('brings own files in, names them, and puts what fits where it was asked for', async () => {
  const row = (more: Partial<LegacyFileRow>): LegacyFileRow => ({
    ...downloadedFile({ file_id: 'notices', filename: 'IMG_1.png', media_type: 'image' }),
    file_missing: false,
    saved_in_app: false,
    ...more,
  });
  // Changed by a rename and read anew by each listing, so the list shows the new title only after
  // it has been fetched again.
  let notices = row({});
  let isFull = false;
  const onSelect = vi.fn();
  const sound = row({ file_id: 'organ', filename: 'Organ.mp3', media_type: 'audio' });
  const view = await open(
    {
      'user-media:list': () => [notices, sound],
      'user-media:allowed-extensions': () => [],
      'user-media:set-title': (_, custom_title) => {
        if (isFull) throw new Error('The disk is full');
        notices = row({ custom_title });
        return notices;
      },
      'user-media:import': () => ({ registered: [sound], errors: [{ path: '/a/b.txt', error: '' }] }),
      'store:get': () => null,
    },
    { place: null, title: 'Change background', errand: { types: ['image'], onSelect } },
  );
  await view.press('My Media');
  // A sound stays in the list for a picture's errand, but can't be pressed.
  await expect.element(view.getByRole('button', { name: /Organ.mp3 Unsuitable/ })).toBeDisabled();
  await view.press('Rename IMG_1.png');
  // Set after the box has opened, so that saving is what fails. The typed title must stay in the
  // box, where a second Enter saves it.
  isFull = true;
  // Replaces the old name without clearing it first, so the name has to be selected when the box
  // opens.
  await userEvent.keyboard('Harvest notices{Enter}');
  await vi.waitFor(() => expect(toasts.getState()).toMatchObject([{ message: 'Failed to rename the file' }]));
  isFull = false;
  await expect.element(view.getByRole('textbox', { name: 'Rename' })).toHaveValue('Harvest notices');
  await userEvent.keyboard('{Enter}');
  // The file's own name moves to the line below once there is a title, as `mediaLines` has it.
  await expect.element(view.getByText('IMG_1.png')).toBeVisible();
  await view.press('Import files');
  await vi.waitFor(() => expect(view.bridge.calls('user-media:list').length).toBeGreaterThan(2));
  // The import brought in a sound only, which doesn't suit the errand, so nothing may be chosen by
  // itself.
  expect(onSelect).not.toHaveBeenCalled();
  // Tied to the start, because the buttons beside it have the title in their names too.
  await view.press(/^Harvest notices/);
  expect(onSelect.mock.calls).toEqual([[{ type: 'image', fileId: 'notices', title: 'Harvest notices' }]]);
});

// Three cases: the original is still there, it is known to be gone, or there is no path to look
// for it. Without a path the last one keeps the milder title even though the bridge calls it the
// only copy, and its text says no more than 'may be'.
it.each([
  [false, '/home/notices', 'Remove from My Media?', /Your original file stays where it is/, 'Remove'],
  [true, '/home/notices', 'Delete the only copy?', /The original of this file has been moved or deleted/, 'Delete'],
  [true, null, 'Remove from My Media?', /This may be the only copy/, 'Remove'],
])('says before an own file goes what goes with it; its only copy: %s, of %s', async (...row) => {
  // The row is spread in the parameters and taken apart here; the name of the test uses its first
  // two values.
  const [isOnlyCopy, original_path, title, message, confirm] = row;
  const notices = downloadedFile({ file_id: 'notices', filename: 'Notices.png', media_type: 'image', original_path });
  const view = await open({
    'user-media:list': () => [{ ...notices, file_missing: false, saved_in_app: true }],
    'user-media:is-only-copy': (fileId) => isOnlyCopy && fileId === 'notices',
    'user-media:remove': () => ({ deleted: true, slidesAffected: 0, affectedPlaylistIds: [] }),
    'store:get': () => null,
  });
  await view.press('My Media');
  await view.press('Remove file Notices.png');
  const question = view.getByRole('dialog', { name: title });
  await expect.element(question).toHaveTextContent(message);
  await expect.element(question).toHaveTextContent('Notices.png');
  await question.getByRole('button', { name: confirm }).click();
  await vi.waitFor(() => expect(view.bridge.calls('user-media:remove')).toEqual([['notices']]));
});

// The failed feed leaves the first page without folders, so it has the single stock tile, and the
// reason stands on the page behind it.
it('behind a web filter it says why there are no stock media, and shows them at a press once it has gone', async () => {
  let isFiltered = true;
  const view = await open({
    'catalogue:stock-feed': () =>
      isFiltered ? { ok: false, status: 0, error: FOREIGN_ANSWER } : { ok: true, data: STOCK },
  });
  await view.press('Stock Media');
  await expect.element(view.getByText(/^This network answers in place/)).toBeVisible();
  // Changes nothing on the page by itself: the folders come only once the button asks the feed
  // again.
  isFiltered = false;
  await view.press('Try again');
  await expect.element(view.getByRole('button', { name: /^Films/ })).toBeVisible();
});

// An empty list stands for the lost answer: the page opens, but there is nothing to use.
it('asks at a press for a list of music whose answer was lost', async () => {
  const onServiceMusic = vi.fn();
  const view = await open(
    { 'service-music:get-tracks': () => [] },
    { place: null, title: 'Choose Audio', errand: { types: ['audio'], onSelect: vi.fn(), onServiceMusic } },
  );
  await view.press('Pre & Post Service Music');
  await expect.element(view.getByRole('button', { name: /^Use/ })).toBeDisabled();
  // The page still has the empty list at this point. Choosing a radio has to fetch it again, or
  // 'Use' would stay disabled and the press after it would fail.
  view.bridge.answer({ 'service-music:get-tracks': () => [{ id: 'one', tags: ['upbeat'] }] });
  await view.getByRole('radio', { name: 'Upbeat' }).click();
  await view.press(/^Use/);
  expect(onServiceMusic).toHaveBeenCalledWith(expect.objectContaining({ theme: 'upbeat' }));
});

// Three tracks, of which the middle one can't be played. After it the button must offer to play
// again, or the third round has nothing to press.
it('deals another example of the music at each press, also where one can’t be fetched', async () => {
  // A media source that is never given any data keeps the element waiting: it neither fails nor
  // comes to an end, so the button stays on 'Pause' until it is pressed.
  const neverLoads = () => URL.createObjectURL(new MediaSource());
  const addresses = [neverLoads(), 'data:audio/mpeg,', neverLoads()];
  // Takes chance out of the draw. It is put back when the test ends, since the other tests share
  // the same `Math`.
  const dealt = vi.spyOn(Math, 'random');
  onTestFinished(() => dealt.mockRestore());
  const view = await open({
    'service-music:get-tracks': () =>
      addresses.map((download_url) => ({ id: download_url, tags: ['upbeat'], download_url })),
    'store:get': () => undefined,
  });
  await view.press('Pre & Post Service Music');
  const play = view.getByRole('button', { name: 'Play an example of All' });
  const playing = () => view.container.querySelector('audio')?.src;
  for (const [track, address] of addresses.entries()) {
    // Points at each track in turn: 0, a third and two thirds of the way through a list of three.
    dealt.mockReturnValue(track / addresses.length);
    await play.click();
    // The middle address holds no sound, so there is nothing to pause; the next click waits for
    // the button to say 'Play' again.
    if (track === 1) continue;
    await vi.waitFor(() => expect(playing()).toBe(address));
    await view.press('Pause an example of All');
  }
  await expect.element(play).toBeVisible();
});

// Each row knows its place by its name, so the first and the last of the 2000 can be looked for
// directly.
it('draws of thousands of own files only those that are looked at', async () => {
  const media = Array.from(
    { length: 2000 },
    (_, index): LegacyFileRow => ({
      ...downloadedFile({ file_id: `file-${index}`, filename: `Picture ${index}.png`, media_type: 'image' }),
      file_missing: false,
      saved_in_app: false,
    }),
  );
  const view = await open({ 'user-media:list': () => media, 'store:get': () => null });
  await view.press('My Media');
  // Exact, because 'Rename Picture 0.png' contains the name as well.
  await expect.element(view.getByRole('button', { name: 'Picture 0.png', exact: true })).toBeVisible();
  // Counts what is drawn in full while the top of the list is in view: under 100 of the 2000.
  expect(document.querySelectorAll('[data-file-id]').length).toBeLessThan(100);
  // The last name must be in the document before any scrolling, since `element()` throws when
  // there is none. Its buttons are awaited only after it has come into view.
  const last = view.getByText('Picture 1999.png');
  last.element().scrollIntoView();
  await expect.element(view.getByRole('button', { name: 'Rename Picture 1999.png' })).toBeVisible();
});
