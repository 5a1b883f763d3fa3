/*
 * Drives a screen's card previews against a test bridge, a gate of their own and a clock set by
 * hand. Addresses stay pending until a test answers them, so it can press, stop or fail in between
 * and then look at what is open. A null state means that no preview is open; a null url means that
 * its address is still awaited.
 */
import { expect, it, vi } from 'vitest';
import type { StreamUrlAnswer } from '../../../../shared/ipc/catalogue';
import { type Answers, createTestBridge } from '../../testing/test-bridge';
import { type CardPreviewPorts, createCardPreview, type PreviewSource } from './card-preview';
import { createPreviewGate } from './preview-gate';

/**
 * The endpoint doubles as the file id, and previewKey prefers it to a local address, so clip('a')
 * opens under the key 'a'.
 */
const clip = (endpoint: string): PreviewSource => ({ fileId: endpoint, endpoint, local: null });
const granted = (streamUrl: string, expiresAt: number | null = null): StreamUrlAnswer => ({
  serveId: '',
  streamUrl,
  expiresAt,
  reportPlayback: false,
});

/** Cards whose addresses wait until they are answered, the oldest first. */
function open(answers: Answers = {}, area: CardPreviewPorts['area'] = 'store') {
  const asked: ((answer: StreamUrlAnswer) => void)[] = [];
  const bridge = createTestBridge({
    answers: { 'media:get-stream-url': () => new Promise((resolve) => asked.push(resolve)), ...answers },
  });
  const gate = createPreviewGate();
  const onUnplayable = vi.fn();
  const log = { warn: vi.fn() };
  const clock = { ms: 0 };
  const cards = createCardPreview({ api: bridge.api, area, log, gate, onUnplayable, now: () => clock.ms });
  // Subscribes the cards to the gate; without it, gate.stopAll() would leave an open preview as it
  // is.
  cards.follow();
  const settle = () => new Promise(setImmediate);
  return {
    ...{ bridge, gate, cards, onUnplayable, log, clock },
    async play(source: PreviewSource) {
      // Not awaited: a streamed play settles only once answer() has delivered its address, so
      // waiting here would hang the test.
      void cards.play(source);
      await settle();
    },
    async answer(answer: StreamUrlAnswer) {
      asked.shift()?.(answer);
      await settle();
    },
    shown: () => cards.state.getState(),
  };
}

it('plays what was pressed last, in whatever order the addresses come', async () => {
  const { play, answer, shown } = open();
  await play(clip('a'));
  await play(clip('b'));
  expect(shown()).toEqual({ key: 'b', url: null });
  // The press of b has already made a's request stale, so this late address must not replace b's
  // pending state.
  await answer(granted('https://a'));
  expect(shown()).toEqual({ key: 'b', url: null });
  await answer(granted('https://b'));
  expect(shown()).toEqual({ key: 'b', url: 'https://b' });
});

it.each([
  ['the window silences all previews', ({ gate }: ReturnType<typeof open>) => gate.stopAll()],
  ['its screen stops it', ({ cards }: ReturnType<typeof open>) => cards.stop()],
])('opens nothing once %s', async (_, silence) => {
  const opened = open();
  await opened.play(clip('a'));
  silence(opened);
  await opened.answer(granted('https://a'));
  expect(opened.shown()).toBeNull();
});

it('plays only with the leave of the gate', async () => {
  const { play, gate, bridge } = open();
  gate.register(async () => false);
  await play(clip('a'));
  expect(bridge.calls('media:get-stream-url')).toEqual([]);
});

it('asks for an address again once it has lapsed, and never with an item’s ids', async () => {
  const { play, answer, bridge, clock } = open();
  const pressAt = async (ms: number) => {
    clock.ms = ms;
    await play(clip('a'));
    return bridge.calls('media:get-stream-url').length;
  };
  await pressAt(0);
  await answer(granted('https://a', 60));
  // The awaits run in order, so the clock only moves forward. With an expiry of 60, the address is
  // reused at 29,999 ms and asked for anew at 30,000, which takes the count from 1 to 2.
  expect([await pressAt(29_999), await pressAt(30_000)]).toEqual([1, 2]);
  await answer(granted('https://a2'));
  expect([await pressAt(299_999), await pressAt(300_000)]).toEqual([2, 3]);
  expect(bridge.calls('media:get-stream-url')[0]).toEqual([{ streamEndpoint: 'a' }]);
});

// Only a 404 counts as gone for good. The playlists' log line also names the file and its
// endpoint, which the store's leaves out.
it.each([
  [404, 'store', {}],
  [500, 'playlists', { fileId: 'a', endpoint: 'a' }],
] as const)(
  'says that there is nothing to play when the service answers %i in the %s',
  async (statusCode, area, facts) => {
    const { play, answer, shown, onUnplayable, log } = open({}, area);
    await play(clip('a'));
    await answer({ streamError: { message: 'No', statusCode } });
    expect(shown()).toBeNull();
    expect(onUnplayable).toHaveBeenCalledExactlyOnceWith(clip('a'), statusCode === 404);
    const told = { reason: 'No', status: statusCode, ...facts };
    expect(log.warn).toHaveBeenCalledExactlyOnceWith(`${area}.preview.failed`, told);
  },
);

it('replaces a damaged clip of this computer by the service’s, once', async () => {
  const { play, answer, shown, cards, bridge, onUnplayable } = open({
    'preview:delete-corrupt': () => ({ success: true, deleted: true }),
  });
  await play({ ...clip('a'), local: 'file:///clip.mp4' });
  expect(shown()).toEqual({ key: 'a', url: 'file:///clip.mp4' });
  void cards.fail();
  await new Promise(setImmediate);
  await answer(granted('https://a'));
  expect(shown()).toEqual({ key: 'a', url: 'https://a' });
  expect(bridge.calls('preview:delete-corrupt')).toEqual([['a']]);
  // What is open now is the service's clip, not a file: address, so this second failure closes it
  // instead of fetching another replacement.
  await cards.fail();
  expect(shown()).toBeNull();
  expect(onUnplayable).toHaveBeenCalledOnce();
});
