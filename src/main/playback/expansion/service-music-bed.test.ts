/*
 * Checks that a stored bed becomes the package's playable tracks, a silent bed, or null. The
 * resolver runs over a fixed feed and a made-up file table, with a recording log that shows which
 * cases warn.
 */
import { expect, it } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createServiceMusicBed } from './service-music-bed';

const feed = [
  { id: 'service_1', tags: ['upbeat', 'piano'], key: 'G' },
  { id: 'service_2', tags: ['upbeat', 'piano'] },
  { id: 'service_3', tags: ['reflective', 'piano'] },
  { id: 'service_4', tags: ['upbeat'] },
];

function resolverOf(...completed: string[]) {
  const log = createRecordingLog();
  // The table ignores the ids it is asked for. One track is always listed as still downloading, so
  // being listed is not enough to be played.
  const files = new Map([
    ['stock_service_2', { status: 'downloading' }],
    ...completed.map((id) => [id, { status: 'completed' }] as const),
  ]);
  const resolve = createServiceMusicBed({ feedItems: () => feed, filesOf: () => files, log });
  return { log, resolve };
}

it("plays the package's tracks that are here, in the feed's order", () => {
  // Completed ids are given as 3, 1, 4 but come out as 1, 3: the feed sets the order, and 4 drops
  // out for want of the piano tag.
  const { resolve, log } = resolverOf('stock_service_3', 'stock_service_1', 'stock_service_4');
  expect(resolve({ source: 'stock_pool', pool: { theme: 'all', piano: true }, volume: 0.4 })).toEqual({
    source: 'stock_pool',
    pool: { theme: 'all', piano: true, christmas: false },
    tracks: [
      { id: 'service_1', url: 'qxmedia://play/stock_service_1', key: 'G' },
      { id: 'service_3', url: 'qxmedia://play/stock_service_3', key: null },
    ],
    mediaUrl: null,
    title: 'All Piano',
    artworkImage: 'service-music/all.jpg',
    volume: 0.4,
    crossfadeSeconds: 4,
  });
  expect(log.lines).toEqual([]);
});

it('is silent over a package that it does not know', () => {
  // A completed track is at hand, so the empty list comes from the unknown theme.
  const { resolve, log } = resolverOf('stock_service_1');
  const pool = { theme: 'jazz' };
  expect(resolve({ source: 'stock_pool', pool })).toMatchObject({
    pool: null,
    tracks: [],
    title: 'Pre & Post Service Music',
    artworkImage: null,
    volume: 0.2,
  });
  expect(log.lines).toMatchObject([
    { name: 'playback.service-music.selection-unrecognised', payload: { selection: pool } },
  ]);
});

it('leaves any other bed alone', () => expect(resolverOf().resolve({ file_id: 'track' })).toBeNull());
