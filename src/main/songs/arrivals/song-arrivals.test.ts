import { expect, it } from 'vitest';
import type { FileRow } from '../../db/schema';
import { createMadeArrangements } from '../arrangements/made-arrangements';
import { createSongRig } from '../testing/song-rig';
import { createSongArrivals } from './song-arrivals';

interface Circumstances {
  readonly stems?: Partial<FileRow>;
  readonly inService?: boolean;
  readonly isOffline?: boolean;
}

function arriving({ stems, inService = false, isOffline = false }: Circumstances = {}) {
  const rig = createSongRig();
  if (stems) rig.addFile('stems', 'multitrack-stems', { filename: 'harbour-full.zip', needsRefresh: 1, ...stems });
  const queued: unknown[] = [];
  const refetched: string[] = [];
  const landed: unknown[] = [];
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
    landed: (...told) => landed.push(told),
  });
  return { rig, arrive, queued, refetched, landed };
}
const landing = { replacedHeldCopy: false };

it('gives a song its first arrangement and its background, and tells that it is here', async () => {
  const { rig, arrive, queued, refetched, landed } = arriving();
  rig.files.update(rig.packs.harbour, { variantTitle: 'Live Version' });
  arrive(rig.packs.harbour, landing);
  await new Promise(setImmediate);
  expect(rig.arrangements.forSong('morning-harbour').map(({ name }) => name)).toEqual(['Live Version']);
  expect([queued, refetched, landed]).toEqual([
    ['stock-sunrise'],
    [],
    [['morning-harbour', rig.packs.harbour, landing]],
  ]);
  arrive(rig.addFile('film', 'video'), landing);
  arrive('gone', landing);
  expect(landed).toHaveLength(1);
});

it.each<[Partial<FileRow>, boolean, string[]]>([
  [{}, false, ['stems']],
  [{}, true, []],
  [{ needsRefresh: 0 }, false, []],
  [{ status: 'failed' }, false, []],
])('fetches stems again that were replaced: %j, in a service: %s', (stems, inService, expected) => {
  const { rig, arrive, refetched } = arriving({ stems, inService });
  arrive(rig.packs.harbour, landing);
  expect(refetched).toEqual(expected);
});

it('goes on with the landing when a step of it fails', async () => {
  const { rig, arrive, landed } = arriving({ isOffline: true });
  rig.arrangements.ensureFirst = () => {
    throw new Error('disk full');
  };
  arrive(rig.packs.harbour, landing);
  await new Promise(setImmediate);
  expect(landed).toHaveLength(1);
  expect(rig.log.lines.map(({ name }) => name)).toEqual([
    'songs.first-arrangement.failed',
    'songs.background.queue-failed',
  ]);
});
