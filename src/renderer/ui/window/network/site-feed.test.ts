/*
 * Gives the feed scripted answers and checks which document it holds afterwards and which failures
 * it reports. Each request uses up one answer, across names and reads alike, so their order
 * decides which read meets which.
 */
import { expect, it, vi } from 'vitest';
import { createSiteFeed } from './site-feed';

const NAMES = ['v3/service-music.json', 'v2/service-music.json'] as const;
const found = (body: unknown) => ({ status: 200, body });
const missing = { status: 404, body: null };

function open(...answers: readonly (object | Error)[]) {
  const ask = vi.fn();
  for (const answer of answers) {
    if (answer instanceof Error) ask.mockRejectedValueOnce(answer);
    else ask.mockResolvedValueOnce(answer);
  }
  const onFailure = vi.fn();
  const feed = createSiteFeed({ ask, names: NAMES, onFailure });
  return { ask, onFailure, feed, held: () => feed.held.getState().document };
}

it('reads the first document that the site has, once for all who ask at the same time', async () => {
  const { feed, ask, held, onFailure } = open(missing, found({ items: [] }));
  await Promise.all([feed.read(), feed.read()]);
  // Both reads share one pass: the 404 for the first name leads on to the second, which makes two
  // requests, not four.
  expect(ask.mock.calls).toEqual(NAMES.map((name) => [name]));
  expect(held()).toEqual({ items: [] });
  expect(onFailure).not.toHaveBeenCalled();
});

it('keeps what it holds through a failure, and asks again the next time', async () => {
  // The second read uses two answers, one per name: the rejection, then the 500, whose reason
  // replaces the first, so only one failure is reported.
  const { feed, held, onFailure } = open(found('old'), new Error('offline'), { status: 500, body: null }, found('new'));
  await feed.read();
  await feed.read();
  expect([held(), onFailure.mock.calls]).toEqual(['old', [['HTTP 500']]]);
  await feed.read();
  expect(held()).toBe('new');
});

it('asks again for what wasn’t there, without a word: a web filter may have kept it away', async () => {
  // The first read uses up both 404s, and neither counts as a failure.
  const { feed, held, onFailure } = open(missing, missing, found('back'));
  await feed.read();
  expect(held()).toBeNull();
  await feed.read();
  expect(held()).toBe('back');
  expect(onFailure).not.toHaveBeenCalled();
});
