/*
 * Calls the registered channels as a window would, over downloads from the shared test set-up and
 * fakes for songs, service and clock. Registration fills a map of handlers, `ask` calls one by its
 * channel name, and the tests then look at the answers and at the rows left behind. Each test gets
 * a fresh set.
 */
import { beforeEach, expect, it } from 'vitest';
import { openDownloads } from '../testing/open-downloads';
import { registerDownloadNamespaces } from './register-downloads';

/** The channels over real downloads; a file's song is its id's first letter. */
function openChannels() {
  const downloads = openDownloads();
  const { manager, files, log } = downloads;
  const answers = new Map<string, (...args: unknown[]) => unknown>();
  const checked: string[] = [];
  const deletedSongs: string[] = [];
  const time = { nowMs: 0 };
  const neededOnAir = new Set<string>();
  const panelCheck = registerDownloadNamespaces({
    ipc: {
      handle: (channel, answer) => void answers.set(channel, answer),
      on: () => undefined,
      handleSync: () => undefined,
    },
    manager,
    files,
    songs: {
      songOf: (fileId) => fileId.charAt(0),
      // Worked out from the rows present at that moment, so the answer changes as files are
      // deleted: with 's1' gone, 's2' still holds 's'.
      holdsSong: (songId) => Object.keys(downloads.statuses()).some((fileId) => fileId.startsWith(songId)),
      deleteArrangements: (songId) => void deletedSongs.push(songId),
    },
    async checkItem(itemId) {
      checked.push(itemId);
      if (itemId === 'offline') throw new Error('ENOTFOUND');
      return { itemId };
    },
    resolveImages: () => ({}),
    serviceMusicFeed: { load: async () => undefined, getItems: () => [], clear: () => undefined },
    showSaveDialog: async () => ({ canceled: true, filePath: null }),
    writeTextFile: async () => undefined,
    nowMs: () => time.nowMs,
    isNeededOnAir: (fileId) => neededOnAir.has(fileId),
    log,
  });
  // Being async, it turns a handler that throws at once into a rejection, like one that fails
  // later.
  const ask = async (channel: string, ...args: unknown[]) => answers.get(channel)?.(...args);
  return { ...downloads, panelCheck, checked, deletedSongs, neededOnAir, time, ask };
}

let channels: ReturnType<typeof openChannels>;
beforeEach(() => {
  channels = openChannels();
});

it('queues what a window names, and nothing for what names nothing', async () => {
  const file = { id: 'a', filename: 'a.mp4', size: { bytes: 1 }, access: { permissions: ['download'] } };
  // The slash of '../prod' becomes an underscore in the path expected below, so the dots are part
  // of a folder's name and the file stays under the library.
  const item = { productId: '../prod', title: 'Song' };
  // The null among the files is dropped, which leaves one to add.
  expect(await channels.ask('dm:queue-download', { item, files: [file, null] })).toEqual({
    success: true,
    addedCount: 1,
  });
  // The answer comes before the file has been fetched, so the row is read only after the queue has
  // settled.
  await channels.settled();
  expect(await channels.ask('files:get-by-id', 'a')).toMatchObject({
    status: 'completed',
    local_path: `${channels.downloadsRoot}/library/undefined_.._prod/Song/a.mp4`,
    thumbnail_url: null,
  });
  // 'soon' is no number, so the wait goes on without a limit from the caller.
  expect(await channels.ask('dm:wait-for-download', 'a', 'soon')).toEqual({ success: true, fileId: 'a' });
  // 'b' has no row and still gets an entry, with a null status.
  expect(await channels.ask('dm:check-files-status', ['a', 7, 'b'])).toMatchObject({
    a: { isDownloaded: true, local: { fileSizeBytes: 1 } },
    b: { status: null, isDownloaded: false },
  });
  // Refused in turn for being no object, for having no list of files and for an item without a
  // product id.
  for (const request of [undefined, { item }, { item: {}, files: [] }]) {
    expect(await channels.ask('dm:queue-download', request)).toEqual({ success: false, error: 'No files to download' });
  }
});

// A bare 'a' is no list of ids and is refused, while a list with an unknown id succeeds: no row is
// found, so no delete is refused.
it.each([
  ['dm:cancel-download', undefined, { success: false }],
  ['dm:delete-download', '', { success: false }],
  ['dm:delete-item', 'a', { success: false }],
  ['dm:delete-item', ['unknown'], { success: true }],
  ['dm:refresh-download', 7, { success: false, error: 'File not found' }],
  ['content:fetch', 7, null],
  ['files:get-by-id', 7, null],
  ['preview:delete-corrupt', null, { success: false, deleted: false }],
])('%s of %j answers %j', async (channel, argument, answer) => {
  expect(await channels.ask(channel, argument)).toEqual(answer);
});

it("deletes a song's arrangements with the last download of it", async () => {
  await channels.queue('s1', 's2', 't1');
  // 's2' still provides 's', so only the arrangements of 't' go.
  expect(await channels.ask('dm:delete-item', ['s1', 't1'])).toEqual({ success: true });
  expect(channels.deletedSongs).toEqual(['t']);
  // With its path outside the downloads folder the file can't be deleted, and a song whose file
  // stays keeps its arrangements.
  channels.files.update('s2', { localPath: '/etc/hostname' });
  expect(await channels.ask('dm:delete-item', ['s2'])).toEqual({ success: false });
  expect(channels.deletedSongs).toEqual(['t']);
});

it('deletes nothing that the running service still plays', async () => {
  await channels.queue('a', 'b');
  channels.neededOnAir.add('a');
  const refused = { success: false, error: 'The service that is playing needs this download.' };
  expect(await channels.ask('dm:delete-download', 'a')).toEqual(refused);
  // One needed file refuses the whole item. 'b' is untouched by this and goes only when it is
  // asked for by itself.
  expect(await channels.ask('dm:delete-item', ['a', 'b'])).toEqual(refused);
  expect(await channels.ask('dm:delete-download', 'b')).toEqual({ success: true });
  expect(channels.statuses()).toEqual({ a: 'completed' });
});

it('asks the service of an opened item once an hour, and anew for another customer', async () => {
  const open = () => channels.ask('content:fetch', 'a');
  await open();
  // One millisecond short of an hour the first answer is used again; at 3,600,000 the service is
  // asked a second time, and after `forgetAll` a third time at that same moment.
  channels.time.nowMs = 3_599_999;
  expect(await open()).toEqual({ itemId: 'a' });
  expect(channels.checked).toEqual(['a']);
  channels.time.nowMs = 3_600_000;
  await open();
  channels.panelCheck.forgetAll();
  await open();
  expect(channels.checked).toEqual(['a', 'a', 'a']);
  await expect(channels.ask('content:fetch', 'offline')).rejects.toThrow('ENOTFOUND');
});

it('fetches what is asked for while it is being deleted', async () => {
  await channels.queue('a', 'b');
  // Left running on purpose, so that the request to download comes in before the files are gone.
  const deleted = channels.ask('dm:delete-item', ['a', 'b']);
  const files = ['a', 'b'].map((id) => ({ id, filename: `${id}.mp4`, access: { permissions: ['download'] } }));
  const queued = channels.ask('dm:queue-download', { item: { productId: 'prod', title: 'Song' }, files });
  // Both files count as added because queueing waits for the deletion. Had it looked earlier, it
  // could have found them still here and then lost them.
  expect([await deleted, await queued]).toEqual([{ success: true }, { success: true, addedCount: 2 }]);
  await channels.settled();
  expect(channels.statuses()).toEqual({ a: 'completed', b: 'completed' });
});
