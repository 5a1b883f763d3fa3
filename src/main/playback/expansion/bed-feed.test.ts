/*
 * Checks when a start asks the network for the list of service music, and that no failure or delay
 * there holds the service back. The feed writes down 'disk' and 'network' in the order they are
 * asked, and a fake clock stands in for the longest wait.
 */
import { expect, it } from 'vitest';
import type { SlideDocument } from '../../../shared/slides/document';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { createFakeTime } from '../testing/fake-time';
import { createBedFeedCheck } from './bed-feed';

const showOver = (background: object): SlideDocument => ({
  v: 1,
  visual: { kind: 'children' },
  audio: { background: { volume: 1, seam_crossfade_seconds: 0, ...background } },
});
const overPackage = showOver({ source: 'pool', pool: { theme: 'upbeat', piano: true, christmas: false } });
const overFile = showOver({ source: 'file', file_id: 'bed' });

function check(layers: SlideDocument, load: () => Promise<unknown>, isSaved = false) {
  const time = createFakeTime();
  const log = createRecordingLog();
  const asked: string[] = [];
  const ready = createBedFeedCheck({
    feed: {
      primeFromDisk: () => asked.push('disk'),
      hasItems: () => isSaved,
      load() {
        asked.push('network');
        return load();
      },
    },
    slidesOf: () => [{ layers }],
    after: time.timers.after,
    log,
  });
  return { ready, asked, time, log };
}

// The network is asked only when both hold: the slideshow plays over a package, and no list is in
// memory after the disk was read.
it.each([
  ['a bed of one file', overFile, false, ['disk']],
  ['a package whose list was saved', overPackage, true, ['disk']],
  ['a package without any list', overPackage, false, ['disk', 'network']],
])('looks for the list of service music before a slideshow over %s', async (_, layers, isSaved, expected) => {
  const { ready, asked } = check(layers, async () => undefined, isSaved);
  await ready('playlist-1');
  expect(asked).toEqual(expected);
});

it('keeps no service waiting that has no playlist, no network or a slow one', async () => {
  const failing = check(overPackage, async () => {
    throw new Error('offline');
  });
  await failing.ready(null);
  expect(failing.asked).toEqual(['disk']);
  await failing.ready('playlist-1');
  expect(failing.log.lines).toMatchObject([{ payload: { reason: 'offline' } }]);

  const slow = check(overPackage, () => new Promise(() => undefined));
  const ready = slow.ready('playlist-1');
  // The check awaits the disk before it sets its timer. These turns let it get that far; if the
  // clock moved sooner, the timer would start after the 5000 ms had passed, and the load that
  // never settles would keep ready waiting for good.
  await Promise.resolve();
  await Promise.resolve();
  slow.time.pass(5000);
  await ready;
});
