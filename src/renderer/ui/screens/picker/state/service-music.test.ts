/*
 * Follows service music from the bridge's answers to the facts that the playlists read from a
 * shared store. The first test holds the download answers back and releases them one by one, to
 * see the order of requests and what is said meanwhile. The second begins without a network and
 * lets it come.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { fileIdFor } from '../../../../../shared/files/stock-files';
import { slideRow } from '../../../../../shared/testing/slide-rows';
import { recordOf } from '../../../../../shared/values/json';
import { createTestBridge } from '../../../testing/test-bridge';
import { createDownloadQueueStore } from '../../../window/downloads/download-queue-store';
import { allDownloads, downloadedFile } from '../../../window/downloads/testing/downloaded-file';
import { serviceMusic } from '../../playlists/service-music';
import { serviceMusicOf } from './service-music';

// The facts lie in a store outside the tests; left there, they would answer for the next one.
afterEach(() => serviceMusic.setState({ facts: null }));

const slow = { theme: 'reflective', piano: false, christmas: false } as const;
/**
 * Ten million bytes each, so that the expected sizes can be reckoned by hand.
 */
const track = (name: string) => ({ id: `service_${name}`, tags: ['reflective'], file_size: 10_000_000 });
const slideshow = (pool: object) =>
  slideRow({
    id: 'show',
    slide_type: 'group',
    group_config: JSON.stringify({ background: { audio: { source: 'stock_pool', pool } } }),
  });

it('tells what is missing of a package, and asks for that once, one track after another', async () => {
  const asked: string[] = [];
  const answered: (() => void)[] = [];
  const bridge = createTestBridge({
    answers: {
      'service-music:get-tracks': () => ['a', 'b', 'c'].map(track),
      'dm:get-all-downloads': () =>
        allDownloads({ completed: [downloadedFile({ file_id: fileIdFor('service_a'), status: 'completed' })] }),
      'dm:get-status': () => ({ refreshRun: null }) as never,
      'dm:queue-stock-download': (item) => {
        const id = String(recordOf(item).id);
        asked.push(id);
        return new Promise((resolve, reject) => {
          // Each request stays open until the test calls its entry in answered. The one for
          // service_b then fails, to show that the next track is asked for all the same.
          answered.push(() => (id === 'service_b' ? reject(new Error('busy')) : resolve({ success: true } as never)));
        });
      },
    },
  });
  const queue = createDownloadQueueStore({ api: bridge.api });
  queue.getState().start();
  const music = serviceMusicOf(bridge.api);
  const stop = music.follow(queue);
  const issue = (pool: object = slow) => serviceMusic.getState().facts?.issueOf(slideshow(pool));
  // Of three tracks service_a is here already: two are missing, 2 × 10,000,000 bytes, hence about
  // 20 MB.
  await vi.waitFor(() => expect(issue()).toEqual({ text: 'About 20 MB remaining to download', queueable: true }));
  // No track bears this theme, so there is nothing that could be queued.
  expect(issue({ theme: 'jazz' })).toMatchObject({ queueable: false });

  // The second call comes while the first is under way and must not lead to a second request for
  // the same track.
  const downloads = [music.download(slow), music.download(slow)];
  await vi.waitFor(() => expect(asked).toEqual(['service_b']));
  // While it is being asked for, no issue is shown; one track of three is here, which makes 33
  // percent.
  expect([issue(), serviceMusic.getState().facts?.percentOf(slow)]).toEqual([null, 33]);
  answered.shift()?.();
  await vi.waitFor(() => expect(asked).toEqual(['service_b', 'service_c']));
  answered.shift()?.();
  await Promise.all(downloads);
  // Neither has come into the queue: it can be asked for again.
  expect(issue()).toMatchObject({ queueable: true });
  stop();
});

it('has the list with the network, where there was none at first', async () => {
  let isOnline = false;
  let edge: () => void = () => undefined;
  const bridge = createTestBridge({
    answers: {
      'service-music:get-tracks': () => (isOnline ? [track('a')] : []),
    },
  });
  const stop = serviceMusicOf(bridge.api).follow(createDownloadQueueStore({ api: bridge.api }), {
    // A network made by hand: the status reads isOnline afresh at each call, and edge keeps the
    // listener so that the test can announce a change.
    getStatus: () => ({ isOnline, hasActivity: false }),
    subscribe(listener) {
      edge = listener;
      return () => undefined;
    },
  });
  const issue = () => serviceMusic.getState().facts?.issueOf(slideshow(slow))?.text;
  await vi.waitFor(() => expect(issue()).toMatch('connect to the internet'));
  // Set before the announcement, because the listener is told nothing but that something changed;
  // the track list now has an entry as well.
  isOnline = true;
  edge();
  await vi.waitFor(() => expect(issue()).toBe('Slow music not downloaded to this device'));
  stop();
});
