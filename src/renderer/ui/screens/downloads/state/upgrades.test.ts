/*
 * Runs the upgrade state against a test bridge whose answers each test sets, and checks the calls
 * that went out, the progress and the last toast. Where an upgrade stops at a question, the test
 * keeps its promise, waits for the question, answers it and awaits the promise only then; awaiting
 * it sooner would hang.
 */
import { afterEach, expect, it } from 'vitest';
import type { Answers } from '../../../testing/test-bridge';
import { dismissToast, toasts } from '../../../window/toasts/toasts';
import { said, settle, startDownloads } from '../testing/downloads-rig';
import { held } from '../testing/example-downloads';

// The toasts outlive a test, and one left over could be taken for the words of the next.
afterEach(() => {
  for (const { id } of toasts.getState()) dismissToast(id);
});

/**
 * The candidate names the variant "night" while the file held is "dawn". They meet through
 * videoFileIds, so an upgrade of "a:dawn" has to go out as "a" and "night".
 */
const candidate = (id: string) => ({ productId: id, variantId: 'night', title: id, videoFileIds: [id] });
const video = (id: string) => held(id, { variant_id: 'dawn' });
const offering = (...ids: readonly string[]): Answers => ({
  'song-upgrades:candidates': () => ids.map(candidate),
  'song-upgrades:songs-to-check': () => [],
  'song-upgrades:trimmed-songs': () => [],
});

it('upgrades one song by the version that stands for it, and warns of slides that lose their trim', async () => {
  const { upgrades, question, itemOf, bridge } = await startDownloads([video('a')], {
    ...offering('a'),
    'song-upgrades:playlists-losing-trim': () => ['Carols', 'Sunday'],
    'song-upgrades:upgrade': () => false,
  });
  const upgrading = upgrades.upgrade(itemOf('a:dawn'));
  await settle();
  expect(question.state.getState()).toMatchObject({
    title: 'Some slides will lose their trim',
    details: ['Carols, Sunday'],
  });
  question.answer(true);
  await upgrading;
  expect(bridge.calls('song-upgrades:upgrade')).toEqual([['a', 'night']]);
  expect(said()).toBe(
    "warning: The multitrack version can't be fetched right now. Check your connection and try again.",
  );

  // With no playlist that loses a trim there is no question to answer, so this upgrade can be
  // awaited directly. The code on the error is what leads to the words about free space.
  const noRoom = () => Promise.reject(Object.assign(new Error(), { code: 'ENOSPC' }));
  bridge.answer({ 'song-upgrades:playlists-losing-trim': () => [], 'song-upgrades:upgrade': noRoom });
  await upgrades.upgrade(itemOf('a:dawn'));
  expect(said()).toContain('There is not enough free space on this computer');
});

it('asks the store first, a few songs at a time, then upgrades all that it has', async () => {
  const ids = ['a', 'b', 'c', 'd', 'e'];
  // Counts the store checks that are open at the same moment, and keeps the highest count.
  let asking = 0;
  const seen = { most: 0, steps: new Set<string>() };
  const { upgrades, question } = await startDownloads(ids.map(video), {
    ...offering(...ids),
    'song-upgrades:songs-to-check': () => ids.map(candidate),
    'song-upgrades:trimmed-songs': () => [{ title: 'b', playlists: ['Carols', 'Sunday'] }],
    // Waiting between the two counts keeps a check open long enough for others to overlap it. Each
    // then fails, which shows that failed checks neither stop the run nor get told: the upgrades
    // still start for 5 songs.
    async 'song-upgrades:check-store'() {
      asking += 1;
      seen.most = Math.max(seen.most, asking);
      await settle();
      asking -= 1;
      throw new Error('closed');
    },
    'song-upgrades:upgrade': (id) => id !== 'b' && id !== 'd',
  });
  // A set drops repeated steps and keeps the order in which they first came. The null between the
  // stages is passed over.
  upgrades.state.subscribe(({ step }) => step && seen.steps.add(`${step.stage} ${step.done} of ${step.total}`));
  const upgrading = upgrades.upgradeAll();
  // Five checks, four at a time, take more than one turn, so the test waits for the question
  // itself and not for a fixed number of turns.
  while (!question.state.getState()) await settle();
  expect(question.state.getState()).toMatchObject({
    title: 'Upgrade 5 songs to multitrack?',
    details: ['b: Carols, Sunday'],
  });
  question.answer(true);
  await upgrading;
  expect(seen.most).toBe(4);
  // Both stages run from 0 to 5, which makes 12 entries: the 0 is set before the work begins, the
  // rest as songs end.
  expect([...seen.steps]).toEqual(
    ['checking', 'starting'].flatMap((stage) => [0, 1, 2, 3, 4, 5].map((done) => `${stage} ${done} of 5`)),
  );
  // The two are "b" and "d", whose upgrade answers false.
  expect(said()).toBe("warning: 2 songs couldn't be upgraded right now. Check your connection and try again.");
});

it.each<[string, Answers, string | undefined]>([
  ['has nothing to offer', offering(), 'info: No downloaded songs have a multitrack version yet.'],
  [
    'can’t be asked',
    { 'song-upgrades:songs-to-check': () => Promise.reject(new Error('closed')) },
    "warning: The multitrack version can't be fetched right now. Check your connection and try again.",
  ],
])('tells when the store %s', async (_, answers, words) => {
  const { upgrades } = await startDownloads([video('a')], answers);
  await upgrades.upgradeAll();
  expect([said(), upgrades.state.getState().step]).toEqual([words, null]);
});

// Two candidates and no failure give 2 started. The read that follows finds 2 under way and leaves
// that number alone; once the count under way is 0, the next read sets it back to 0.
it('counts the songs that it has started until the last of them is here', async () => {
  const { upgrades, question, bridge } = await startDownloads([video('a')], {
    ...offering('a', 'b'),
    'song-upgrades:upgrade': () => true,
    'song-upgrades:under-way': () => 2,
  });
  const upgrading = upgrades.upgradeAll();
  await settle();
  question.answer(true);
  await upgrading;
  expect(upgrades.state.getState()).toMatchObject({ started: 2, underWay: 2 });
  bridge.answer({ 'song-upgrades:under-way': () => 0 });
  bridge.push('song-upgrades:changed');
  await settle();
  expect(upgrades.state.getState().started).toBe(0);
});
