/*
 * Runs the arrival of a song package on a test rig, with the stock feed, its queue and the refetch
 * replaced by fakes. `arriving` sets up one case and hands back the arrays that the fakes fill.
 * Stems are asked for before `arrive` returns and can be checked at once, while the background is
 * queued later.
 */
import { expect, it } from 'vitest';
import type { FileRow } from '../../db/schema';
import { createMadeArrangements } from '../arrangements/made-arrangements';
import { createSongRig } from '../testing/song-rig';
import { createSongArrivals } from './song-arrivals';

interface Circumstances {
  /**
   * Left out, no stems are added; an empty object adds stems that are due for a refresh.
   */
  readonly stems?: Partial<FileRow>;
  readonly inService?: boolean;
  readonly isOffline?: boolean;
}

function arriving({ stems, inService = false, isOffline = false }: Circumstances = {}) {
  const rig = createSongRig();
  // The case is spread last, so its `needsRefresh: 0` wins over the 1 given here.
  if (stems) rig.addFile('stems', 'multitrack-stems', { filename: 'harbour-full.zip', needsRefresh: 1, ...stems });
  const queued: unknown[] = [];
  const refetched: string[] = [];
  const arrive = createSongArrivals({
    ...rig,
    made: createMadeArrangements(rig),
    async loadStock() {
      if (isOffline) throw new Error('offline');
      return { categories: [{ items: [{ id: 'stock-sunrise' }] }] };
    },
    queueStockDownload: async ({ id }) => queued.push(id),
    refetch(fileId) {
      refetched.push(fileId);
      return { success: true };
    },
    isServiceActive: () => inService,
  });
  return { rig, arrive, queued, refetched };
}

it('gives a song its first arrangement and its background, and answers which it is', async () => {
  const { rig, arrive, queued, refetched } = arriving();
  rig.files.update(rig.packs.harbour, { variantTitle: 'Live Version' });
  expect(arrive(rig.packs.harbour)).toBe('morning-harbour');
  // `arrive` doesn't wait for the background, so the pending promises get their turn before the
  // queue is checked.
  await new Promise(setImmediate);
  expect(rig.arrangements.forSong('morning-harbour').map(({ name }) => name)).toEqual(['Live Version']);
  expect([queued, refetched]).toEqual([['stock-sunrise'], []]);
  expect([arrive(rig.addFile('film', 'video')), arrive('gone')]).toEqual([null, null]);
});

// Only the first row fetches: a running service, no refresh due or a failed download each prevent
// it.
it.each<[Partial<FileRow>, boolean, string[]]>([
  [{}, false, ['stems']],
  [{}, true, []],
  [{ needsRefresh: 0 }, false, []],
  [{ status: 'failed' }, false, []],
])('fetches stems again that were replaced: %j, in a service: %s', (stems, inService, expected) => {
  const { rig, arrive, refetched } = arriving({ stems, inService });
  arrive(rig.packs.harbour);
  expect(refetched).toEqual(expected);
});

it('goes on with the landing when a step of it fails', async () => {
  const { rig, arrive } = arriving({ isOffline: true });
  // Replaced on the rig's own object, which the made arrangements call at the time of use. It
  // throws at once, and the feed rejects later, hence the order of the two log lines.
  rig.arrangements.ensureFirst = () => {
    throw new Error('disk full');
  };
  expect(arrive(rig.packs.harbour)).toBe('morning-harbour');
  await new Promise(setImmediate);
  expect(rig.log.lines.map(({ name }) => name)).toEqual([
    'songs.first-arrangement.failed',
    'songs.background.queue-failed',
  ]);
});
