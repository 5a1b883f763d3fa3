/*
 * Checks how `createStills` queues, repeats and forgets its trials, without opening real media.
 * `open` replaces the trials and the saving with fakes; a test then ends a trial by hand and lets
 * a turn pass before it looks at what is held, saved or opened next. The length of `trying` is the
 * measure throughout, since each opened file adds one entry.
 */
import { expect, it, vi } from 'vitest';
import { createStills, type Stills, type Trial } from './stills';
import type { TriedFile } from './try-media';

type Save = Parameters<typeof createStills>[0]['savePoster'];

/** Files that are opened when the test says. */
function open(save: Partial<Awaited<ReturnType<Save>>> = { posterSaved: true, posterPath: '/kept.jpg' }) {
  // In the order of opening. `end(null)` rejects, which counts as a try without an answer.
  const trying: { url: string; end(tried: TriedFile | null): void }[] = [];
  // A `save` that is passed replaces the default object as a whole, so a test that names only
  // `fault` gets no `posterPath` either.
  const savePoster = vi.fn<Save>(async () => ({ posterSaved: false, durationSaved: false, fault: null, ...save }));
  const trial = (url: string) =>
    new Promise<TriedFile>((resolve, reject) =>
      trying.push({ url, end: (tried) => (tried ? resolve(tried) : reject(new Error('No answer'))) }),
    );
  const trials: Record<Trial, typeof trial> = { poster: trial, background: trial, sound: trial, picture: trial };
  // A timer runs after the promise callbacks already waiting, so the queue has moved on by then.
  const turn = () => new Promise((resolve) => setTimeout(resolve));
  return { stills: createStills({ savePoster, trials }), trying, savePoster, turn };
}

const film: TriedFile = {
  image: 'data:image/jpeg;base64,a',
  lengthSec: 8,
  played: { picture: true, sound: true },
};

it('opens two films at a time, each once, whatever is taken of them', async () => {
  const { stills, trying, turn } = open();
  for (const [trial, fileId] of [
    ['poster', 'a'],
    ['background', 'a'],
    ['poster', 'b'],
    ['poster', 'b'],
    ['poster', ''],
  ] as const) {
    // Five requests make three openings: the second `b` has the same key as the first, and the
    // empty id is turned away before the queue.
    void stills.request(trial, fileId, `file:${fileId}`);
  }
  expect(trying).toHaveLength(2);
  trying[0]?.end(film);
  await turn();
  expect(trying.map(({ url }) => url)).toEqual(['file:a', 'file:a', 'file:b']);
  expect(stills.held.getState()['poster:a']).toBe(film.image);
  trying[2]?.end(film);
  await turn();
  await stills.request('poster', 'b', 'file:b');
  expect(trying).toHaveLength(3);
});

it('tells what was kept of a file, and what of it won’t play here, which is no reason to try it again', async () => {
  const { stills, trying, savePoster } = open({ durationSaved: true, fault: 'picture' });
  const saved = vi.fn();
  stills.onSaved(saved);
  const fault = stills.request('poster', 'a', 'file:a');
  const played = { picture: false, sound: true };
  trying[0]?.end({ image: null, lengthSec: 8, played });
  expect(await fault).toBe('picture');
  expect(savePoster.mock.calls).toEqual([[{ fileId: 'a', played, duration: 8 }]]);
  // No poster path came back, so listeners get null, yet the length of 8 is still told.
  expect(saved.mock.calls).toEqual([[{ fileId: 'a', posterPath: null, durationSeconds: 8, fault: 'picture' }]]);
  expect(await stills.request('poster', 'a', 'file:a')).toBe('picture');
  expect(trying).toHaveLength(1);
});

it('shows nothing of a film whose still is refused as black, and tries it no more', async () => {
  const { stills, trying } = open({ durationSaved: true, reason: 'capture_too_small' });
  const tried = stills.request('poster', 'a', 'file:a');
  trying[0]?.end(film);
  await tried;
  // The image is held before it is saved; the refusal takes it away again. The file still counts
  // as known, so the next request opens nothing.
  expect(stills.held.getState()['poster:a']).toBeUndefined();
  await stills.request('poster', 'a', 'file:a');
  expect(trying).toHaveLength(1);
});

it('gives a file up after three tries without an answer, until it is brought in again', async () => {
  const { stills, trying, turn } = open();
  const given = stills.request('sound', 'a', 'file:a');
  for (let at = 0; at < 3; at += 1) {
    // Each rejection adds one to the count, and the waiting request tries again by itself until it
    // reaches three. `forget` clears the count, which lets the fourth opening happen.
    trying[at]?.end(null);
    await turn();
  }
  expect(await given).toBeNull();
  await stills.request('sound', 'a', 'file:a');
  expect(trying).toHaveLength(3);
  stills.forget('a');
  void stills.request('sound', 'a', 'file:new');
  expect(trying[3]?.url).toBe('file:new');
});

// Both ways raise the file's edition, the second because `request` forgets a file whose address
// has changed.
it.each([
  ['is told to forget the old one', (stills: Stills) => stills.forget('a')],
  ['is asked for it by another address', (stills: Stills) => void stills.request('poster', 'a', 'file:a?new')],
])('never keeps a still of the old file for the new one once it %s', async (_, change) => {
  const { stills, trying, savePoster, turn } = open();
  void stills.request('poster', 'a', 'file:a?old');
  change(stills);
  // The old trial ends well but too late: its edition no longer matches, so it returns before
  // anything is held or saved.
  trying[0]?.end(film);
  await turn();
  expect(savePoster).not.toHaveBeenCalled();
  expect(stills.held.getState()['poster:a']).toBeUndefined();
});
