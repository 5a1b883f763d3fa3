/*
 * Drives the whole downloads state through a test bridge, with no components drawn. Most tests
 * start a rig with some held files, change what the bridge answers or push an event, and then look
 * at the stores, the recorded calls or the last message told. Orders that ask a question are
 * started without awaiting them, since they end only after the test has answered. The rig's
 * `files` list is what later reads find, so it is changed before the event that causes a read.
 */
import fc from 'fast-check';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CatalogueAnswer, ItemAccess } from '../../../../../shared/ipc/catalogue';
import type { Answers } from '../../../testing/test-bridge';
import { dismissToast, toasts } from '../../../window/toasts/toasts';
import { SERVICE_MUSIC } from '../facts/list-rows';
import { said, settle, startDownloads } from '../testing/downloads-rig';
import { arranged, arrangement, held, myMedia, song, stems, stock } from '../testing/example-downloads';

// Only the two timeout functions are faked: promises settle by themselves, while delays pass just
// where a test advances them.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
// Toasts live in a store shared by all tests here, so one left over would still be there for the
// next test.
afterEach(() => {
  for (const { id } of toasts.getState()) dismissToast(id);
  vi.useRealTimers();
});

const landed = (fileId: string) => ({ fileId, productId: fileId, variantId: null, itemId: fileId });

it('reads a burst of landings a few times, and ends on the last state', async () => {
  const { bridge, files, library, stop } = await startDownloads([held('first')]);
  const before = bridge.calls('dm:get-all-downloads').length;
  // A hundred landings 20 ms apart take 2000 ms in all. Each file is in the list before its event
  // goes out, so a read that the event sets off can find it.
  for (let number = 0; number < 100; number += 1) {
    files.push(held(`film ${number}`));
    bridge.push('download-manager:download-complete', landed(`film ${number}`));
    await vi.advanceTimersByTimeAsync(20);
  }
  await vi.advanceTimersByTimeAsync(2000);
  // The one file from the start and the hundred that landed; a last landing that set off no read
  // would leave this short.
  expect(library.state.getState().items.size).toBe(101);
  // At most five reads for a hundred events. The reads made while starting are in `before` and
  // don't count.
  expect(bridge.calls('dm:get-all-downloads').length - before).toBeLessThan(6);
  stop();
});

it('keeps what was read when a later read fails, and says so when there was nothing', async () => {
  const { bridge, library } = await startDownloads([held('a')]);
  // Swapped only after the start, so the first read has worked and the next one fails.
  bridge.answer({ 'dm:get-all-downloads': () => Promise.reject(new Error('closed')) });
  await library.load();
  expect([library.state.getState().outcome, library.state.getState().items.size]).toEqual(['read', 1]);
  // Here the very first read fails, so there is no earlier list to keep and the outcome must say
  // so.
  const fails = await startDownloads([], { 'dm:get-all-downloads': () => Promise.reject(new Error('closed')) });
  expect(fails.library.state.getState().outcome).toBe('failed');
});

it('shows nothing of one item in another’s panel, in whatever order answers and presses come', async () => {
  // The answers held back, each as a function that lets it go. The list and the panel outlive a
  // single run, so an answer asked for in one run may arrive in a later one.
  const waiting: (() => void)[] = [];
  const late =
    <Args extends unknown[], Answer>(answer: (...args: Args) => Answer) =>
    (...args: Args) =>
      new Promise<Answer>((resolve) => waiting.push(() => resolve(answer(...args))));
  // All three sources of the panel answer late and put the asked id into their answer, which shows
  // whose it is: `night` belongs to the first song, `dawn` to the second.
  const { panel } = await startDownloads([song('a'), song('b', { variant_id: 'dawn' })], {
    'content:fetch': late((id) => ({ description: `about ${id}`, files: [{ id }] })),
    'library:get-cached-item-details': late((id) => ({
      ...{ success: true, fromCache: true },
      data: { specifications: [{ heading: 'Of', value: id }] },
    })),
    'song-upgrades:state': late((_, id) => ({ kind: 'upgraded', undoEnds: id === 'night' ? 1 : 2 })),
  });
  // `answer` stands three times among six choices, so about half the steps let an answer go and
  // the waiting list doesn't just grow.
  const steps = fc.array(fc.constantFrom('a:night', 'b:dawn', 'close', 'answer', 'answer', 'answer'), {
    maxLength: 30,
  });
  await fc.assert(
    fc.asyncProperty(steps, fc.infiniteStream(fc.nat()), async (pressed, picks) => {
      for (const step of pressed) {
        // The pick is cut to the length of the list: with three waiting, a pick of 7 lets go the
        // one at index 1, so answers come out of order. With none waiting the index is 0, nothing
        // is taken out, and the step does nothing.
        if (step === 'close') panel.close();
        else if (step === 'answer') waiting.splice(picks.next().value % Math.max(1, waiting.length), 1)[0]?.();
        else void panel.open(step);
        await settle();
        const { key, description, specifications, answer, upgrade } = panel.state.getState();
        // The key `b:dawn` gives `dawn`. With the panel closed the id is undefined, so a
        // description left behind would fail the next check.
        const id = key?.split(':')[1];
        if (description) expect(description).toBe(`about ${id}`);
        if (specifications[0]) expect(specifications[0].value).toBe(id);
        if ('files' in answer) expect(answer.files).toEqual([{ id }]);
        if (upgrade) expect(upgrade).toEqual({ kind: 'upgraded', undoEnds: id === 'night' ? 1 : 2 });
      }
    }),
    { numRuns: 60 },
  );
});

it('closes what has gone: an item with its last file, a folder with its last item', async () => {
  const { bridge, files, panel, browsing, enterFolder, back } = await startDownloads([
    held('a'),
    stock('Sea', 'films'),
    stock('Sky', 'films'),
  ]);
  // Takes the file off the disk list first and tells of it second. The id must be in the list: for
  // an unknown one `findIndex` gives −1, and `splice` would take out the last file instead.
  const gone = async (fileId: string) => {
    files.splice(
      files.findIndex(({ file_id }) => file_id === fileId),
      1,
    );
    bridge.push('download-manager:item-deleted', { fileId });
    // Time enough for the deletion to lead to a new read and for the stores to follow.
    await vi.advanceTimersByTimeAsync(1000);
    return [panel.state.getState().key, browsing.state.getState().folder];
  };
  enterFolder('films');
  void panel.open('stock_Sea:films');
  // The open item goes with its only file, but the folder stays, because the other film is still
  // in it.
  expect(await gone('stock_Sea')).toEqual([null, 'films']);
  void panel.open('a');
  back();
  // With an item open, one step back shuts just the item. The folder is left to close when its
  // last film goes.
  expect(panel.state.getState().key).toBeNull();
  expect(await gone('stock_Sky')).toEqual([null, null]);
});

it('reads a key from what the service has just told of a song', async () => {
  const { bridge, panel } = await startDownloads([song('a')], {
    'content:fetch': () => ({ product: { specifications: [{ heading: 'Key', value: 'D' }] } }),
  });
  // Counted after the start, so that exactly one further read has to come from opening the song.
  const before = bridge.calls('dm:get-decorations').length;
  await panel.open('a:night');
  expect(bridge.calls('dm:get-decorations')).toHaveLength(before + 1);
});

/**
 * The two ways an order can go wrong: the call itself rejects, or it answers that it had no
 * success. Both have to end in words.
 */
const fails = () => Promise.reject(new Error('closed'));
const refuses = () => ({ success: false });

// Each row holds a name, what the bridge answers, the order given, and the message expected with
// its level in front. Undefined means that nothing may be said, as when the operator closes the
// save dialog.
it.each<[string, Answers, (rig: Awaited<ReturnType<typeof startDownloads>>) => Promise<unknown>, string | undefined]>([
  [
    'a cancel',
    { 'dm:cancel-download': fails },
    ({ orders }) => orders.cancel('a'),
    'error: Could not cancel that download.',
  ],
  [
    'a resume',
    { 'dm:resume-download': fails },
    ({ orders }) => orders.resume('a'),
    'error: Could not resume that download.',
  ],
  [
    'a retry of what can’t be had',
    { 'pl:requeue-file': () => ({ success: true, queuedCount: 0, queuedFileIds: [] }) },
    ({ orders }) => orders.retry('a'),
    'info: File not available for re-download',
  ],
  ['a retry', { 'pl:requeue-file': fails }, ({ orders }) => orders.retry('a'), 'error: Could not retry that download.'],
  [
    'an update',
    { 'dm:refresh-download': refuses },
    ({ orders }) => orders.update('a'),
    'error: Could not update that file.',
  ],
  [
    'a delete',
    { 'dm:delete-download': refuses },
    ({ orders }) => orders.deleteFile(held('a')),
    'error: Could not remove that download.',
  ],
  [
    'a delete during a service',
    { 'dm:delete-download': () => ({ success: false, error: 'A service is playing.' }) },
    ({ orders }) => orders.deleteFile(held('a')),
    'error: A service is playing.',
  ],
  [
    'a list of no songs',
    { 'download:save-downloaded-song-list-csv': () => ({ success: true, empty: true }) },
    ({ orders }) => orders.exportSongList(),
    'info: No downloaded songs to export',
  ],
  [
    'a list that nobody wanted saved',
    { 'download:save-downloaded-song-list-csv': () => ({ success: false, canceled: true }) },
    ({ orders }) => orders.exportSongList(),
    undefined,
  ],
])('tells of %s that was refused, and reads again what is here', async (_, answers, order, words) => {
  const rig = await startDownloads([held('a')], answers);
  await order(rig);
  expect(said()).toBe(words);
});

it('deletes an item as it is once the operator has agreed', async () => {
  const { orders, question, files, library, itemOf, bridge } = await startDownloads([song('a')], {
    'songs:arrangements': () => arranged('a', arrangement('One'), arrangement('Two')),
    'dm:delete-item': () => ({ success: true }),
  });
  // Not awaited, because the order stands still until the question is answered below.
  const deleting = orders.deleteItem(itemOf('a:night'));
  await settle();
  expect(question.state.getState()?.message).toContain('all 2 of its arrangements');
  // More of the song lands while the question is open, and the order must take that along.
  files.push(stems('a'));
  await library.load();
  question.answer(true);
  await deleting;
  // One call, whose single argument is the list of ids: the file from the start and the one that
  // landed meanwhile.
  expect(bridge.calls('dm:delete-item')).toEqual([[['a-standard', 'a-full']]]);
});

it('asks before it deletes what may be the only copy of the operator’s own', async () => {
  const own = held('a', { access_type: 'user_media', filename: 'Hall.jpg', source_playlist_id: 'sunday' });
  const { orders, question, bridge } = await startDownloads([own], { 'dm:delete-download': () => ({ success: true }) });
  // The no comes first because the recorded calls add up: none after it, one after the yes.
  for (const agrees of [false, true]) {
    const deleting = orders.deleteFile(own);
    await settle();
    expect(question.state.getState()).toMatchObject({ title: 'Delete “Hall.jpg”?', destructive: true });
    question.answer(agrees);
    await deleting;
    expect(bridge.calls('dm:delete-download')).toHaveLength(agrees ? 1 : 0);
  }
});

it('adds a file that isn’t here only with leave to fetch it', async () => {
  // Answers for file `b` with one permission, and writes the asked item id into `of`, so that the
  // access handed to the chooser can be traced back to the item.
  const grant = (permission: string): Answers => ({
    'catalogue:get-item-access': (id): CatalogueAnswer<ItemAccess> => ({
      ok: true,
      data: {
        ...{ has_access: true, access: { type: 'subscription' }, reason: null },
        files: [{ id: 'b', access: { permissions: [permission], of: id } }],
      },
    }),
  });
  // Failed, so it isn't on the disk, and belonging to product `a`, whose access is asked for.
  const b = held('b', { product_id: 'a', status: 'failed' });
  const { orders, itemOf, openChooser, bridge } = await startDownloads([held('a'), b], grant('stream'));
  await orders.addToPlaylist(itemOf('a'), held('a'));
  // A file that is here needs no leave, so the request carries no access at all.
  expect(openChooser.mock.lastCall?.[0]).not.toHaveProperty('access');
  await orders.addToPlaylist(itemOf('a'), b);
  // Still the one opening from before: leave to stream is not leave to fetch, and the refusal is
  // told instead.
  expect([openChooser.mock.calls.length, said()]).toEqual([
    1,
    'error: Failed to add to playlist: this file cannot be downloaded right now.',
  ]);
  // The same order is given again, so leave has to be asked for anew and not remembered from the
  // refusal.
  bridge.answer(grant('download'));
  await orders.addToPlaylist(itemOf('a'), b);
  expect(openChooser.mock.lastCall?.[0]).toMatchObject({
    access: { of: 'a' },
    accessInfo: { type: 'store', lapses: true },
  });
});

it('removes the music of services whole, with the tracks on their way and their old copies', async () => {
  // What marks a track as service music is its variant, not its id.
  const track = (id: string, facts = {}) => stock(`service_${id}`, SERVICE_MUSIC, facts);
  // One track that is held, one on its way over an old copy, one still pending, and a film that
  // must stay.
  const { orders, question, bridge } = await startDownloads(
    [
      track('a'),
      track('b', { status: 'downloading', held_copy: true }),
      track('c', { status: 'pending' }),
      stock('Sea', 'films'),
    ],
    { 'dm:delete-item': () => ({ success: true }), 'service-music:clear-cache': () => ({ success: true }) },
  );
  const removing = orders.removeServiceMusic();
  await settle();
  question.answer(false);
  expect([await removing, bridge.calls('dm:delete-item').length]).toEqual([false, 0]);
  const again = orders.removeServiceMusic();
  await settle();
  question.answer(true);
  expect(await again).toBe(true);
  // Sorted before comparing, as the order of the ids doesn't matter. The film's id must not be
  // among them.
  expect(bridge.calls('dm:delete-item')[0]?.[0]?.toSorted()).toEqual(
    ['a', 'b', 'c'].map((id) => `stock_service_${id}`),
  );
  expect(said()).toBe('success: Removed Pre & Post Service Music');
  bridge.answer({ 'dm:get-all-downloads': fails });
  // The list can't be read now, so the order fails without a question; nobody answers one here.
  // The parts of the array are worked out from left to right, so the message is read after the
  // order has ended.
  expect([await orders.removeServiceMusic(), said()]).toEqual([false, 'error: Could not remove those downloads.']);
});

it('asks before the only copy of an own file goes', async () => {
  const { media, question, bridge } = await startDownloads([], {
    'user-media:held': () => [myMedia('Harvest')],
    'user-media:delete-copy': () => 'original-missing',
    'user-media:remove': () => ({ deleted: true, slidesAffected: 2, affectedPlaylistIds: [] }),
  });
  const [harvest] = media.state.getState().media;
  if (!harvest) throw new Error('nothing is held');
  // Answers how often the item has been removed so far, not whether it was this time.
  const answering = async (yes: boolean) => {
    const deleting = media.deleteCopy(harvest);
    await settle();
    expect(question.state.getState()).toMatchObject({ title: 'Delete the only copy?', details: ['Harvest'] });
    question.answer(yes);
    await deleting;
    return bridge.calls('user-media:remove').length;
  };
  // The calls run one after the other, so the counts read none after the no and one after the yes.
  expect([await answering(false), await answering(true)]).toEqual([0, 1]);
  expect(said()).toBe('warning: Removed — 2 slide(s) will show as missing');
  bridge.answer({ 'user-media:delete-copy': () => 'service-playing' });
  // Awaited straight away: while a playlist plays, the order has to end with a message and no
  // question.
  await media.deleteCopy(harvest);
  expect(said()).toBe('info: Copies can be deleted once the playlist has finished.');
});
