/*
 * Runs the playlist handlers against a service from the rig and hand-made ports. The first tests
 * send unreadable input and check what reaches the service or is refused; the last group follows
 * the files that a paste or the operator asks for into a queue that keeps a record. The rig is
 * built anew before each test, so no slide or log line carries over.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { createPlaylistRig, keysOf, type PlaylistRig } from '../testing/playlist-rig';
import { createPlaylistHandlers } from './playlist-handlers';
import type { PlaylistChannelPorts, SlideFileReference } from './ports';

let rig: PlaylistRig;
beforeEach(() => {
  rig = createPlaylistRig();
});

/**
 * Ports that a test doesn't give throw when they are called, so a handler that reaches for one by
 * mistake fails the test. What is given replaces a whole port, not single methods of it.
 */
function open(given: Partial<PlaylistChannelPorts> = {}) {
  const notAsked = () => {
    throw new Error('not asked here');
  };
  return createPlaylistHandlers({
    service: rig.createService(),
    coverage: { getMediaCoverage: notAsked },
    keys: keysOf({}),
    clipboard: { serialiseSlideForClipboard: notAsked, pasteSlide: notAsked },
    issues: { validatePlaylist: notAsked, getMissingBackgroundIssues: notAsked, downloadMissing: notAsked },
    queue: { queueStoreRefs: notAsked, queueStockRefs: notAsked, requeueFiles: notAsked, logQueueRequest: notAsked },
    catalogueReady: async () => undefined,
    log: rig.log,
    ...given,
  });
}

it('reads what a window sends, and takes nothing for what it can not read', () => {
  const { playlistId } = rig;
  const pl = open();
  rig.addFile('hall', 'image');
  // Input without a usable id isn't refused: it finds nothing, so the answer is null, or false for
  // a deletion.
  expect([pl.get(undefined), pl.get({}), pl.update(null), pl.delete(7)]).toEqual([null, null, null, false]);
  // Three fields are unreadable in their own way: 'x' is no number, '' no group and 'mid' no role.
  // None of them stops the slide from being added.
  const slide = pl.addSlide({
    playlistId,
    fileId: 'hall',
    position: 'x',
    groupId: '',
    options: { serviceRole: 'mid' },
  });
  expect(slide).toMatchObject({ group_id: null, service_role: null, position: 0 });
  expect(() => pl.addSlide({ playlistId })).toThrow('File not found');
  pl.addBackgroundSlide({ playlistId, options: { serviceRole: 'post' } });
  // Without a new position the service is handed NaN. It answers true, and the order read below is
  // still the one in which the slides were added.
  expect(pl.moveSlide({ slideId: slide.id })).toBe(true);
  expect(rig.playlists.getSlides(playlistId).map(({ serviceRole }) => serviceRole)).toEqual([null, 'post']);
});

it.each([
  [{ kind: 'colour', colour: '' }, 'A colour pick needs a colour'],
  [{ kind: 'file' }, 'A file pick needs a file'],
  [null, 'Unrecognised media pick'],
])('refuses the media %j', (pick, reason) => {
  // No slide 's' is added here, so the reason also shows that the pick is refused before the slide
  // is looked for.
  expect(() => open().changeSlideMedia({ slideId: 's', pick })).toThrow(reason);
});

it('checks a playlist by force only when told exactly so', () => {
  const asked: boolean[] = [];
  const validatePlaylist = (_: string, force: boolean) => {
    asked.push(force);
    return { valid: true, issues: [] };
  };
  const pl = open({ issues: { ...unusedIssues, validatePlaylist } });
  for (const force of [true, 'yes', undefined]) pl.validate({ playlistId: rig.playlistId, force });
  // 'yes' is truthy but isn't true, so it must not force the check.
  expect(asked).toEqual([true, false, false]);
});

/**
 * It may stand below the test that uses it, because a test's body runs only after the module has
 * loaded.
 */
const unusedIssues: PlaylistChannelPorts['issues'] = {
  validatePlaylist: () => ({ valid: true, issues: [] }),
  getMissingBackgroundIssues: () => {
    throw new Error('not asked here');
  },
  downloadMissing: async () => ({ success: true, queuedCount: 1, fileIds: ['film'] }),
};

describe('files that are not here', () => {
  const queued: unknown[] = [];
  // Each request is noted before it can fail, so `queued` also shows the ones that were refused.
  // `fails` names the slide whose request is turned down.
  const queue = (fails: string): PlaylistChannelPorts['queue'] => {
    const ask = (door: string) => async (playlistId: string, refs: readonly SlideFileReference[]) => {
      queued.push([door, playlistId, refs.map(({ slideId }) => slideId)]);
      if (refs.some(({ slideId }) => slideId === fails)) throw new Error('offline');
      return { queued: refs.length, fileIds: refs.map(({ fileRef }) => String(fileRef.file_id)) };
    };
    return {
      queueStoreRefs: ask('store'),
      queueStockRefs: ask('stock'),
      requeueFiles: async (fileIds) => ({ queuedCount: fileIds.length, queuedFileIds: fileIds }),
      logQueueRequest: (...request) => queued.push(request),
    };
  };
  // Emptied in place, since the closures of `queue` hold on to this very array.
  beforeEach(() => void queued.splice(0));

  it('are asked for after a paste, each for its slide', async () => {
    const { playlistId } = rig;
    const slide = rig.createService().addSlideshow(playlistId, {});
    // Slides one and four wait for the same file, and the user_file of slide three belongs to
    // neither queue.
    const pending = [
      ['one', 'stock', 'a'],
      ['two', 'store', 'b'],
      ['three', 'user_file', 'c'],
      ['four', 'stock', 'a'],
    ].map(([slideId = '', type, file_id]) => ({ slideId, slot: 'primary' as const, fileRef: { type, file_id } }));
    const clipboard = {
      serialiseSlideForClipboard: () => ({}),
      pasteSlide: () => ({ slide, needsDownload: true, pending }),
    };
    const answer = await open({ clipboard, queue: queue('two') }).pasteSlide({ targetPlaylistId: playlistId });
    // File b is left out because its request failed, c because it was never asked for, and a is
    // named once though it was asked for twice.
    expect(answer).toEqual({ slide, needsDownload: true, fileIds: ['a'] });
    expect(queued).toEqual([
      ['stock', playlistId, ['one']],
      ['store', playlistId, ['two']],
      ['stock', playlistId, ['four']],
    ]);
    expect(rig.log.lines).toEqual([
      { level: 'warn', name: 'playlists.paste.queue-failed', payload: { reason: 'offline' } },
    ]);
  });

  // A download of what is missing is noted with the ids in its answer, a requeued file with the
  // ids that the queue reports.
  it('are noted when the operator asks for them', async () => {
    const pl = open({ issues: unusedIssues, queue: queue('') });
    await expect(pl.downloadMissing(rig.playlistId)).resolves.toMatchObject({ queuedCount: 1 });
    await expect(pl.requeueFile('hall')).resolves.toEqual({ success: true, queuedCount: 1, queuedFileIds: ['hall'] });
    expect(queued).toEqual([
      ['missing-media', ['film']],
      ['missing-media', ['hall']],
    ]);
  });
});
