import { expect, it, vi } from 'vitest';
import type { DecodedFrame, FrameRequest } from './decode-frame';
import { createStills } from './stills';

type Save = Parameters<typeof createStills>[0]['savePoster'];

/** Films whose frames come when the test says. */
function open(save: Partial<Awaited<ReturnType<Save>>> = { posterSaved: true, posterPath: '/kept.jpg' }) {
  const decoding: { url: string; end(frame: DecodedFrame | null): void }[] = [];
  const savePoster = vi.fn<Save>(async () => ({ posterSaved: false, durationSaved: false, ...save }));
  const stills = createStills({
    savePoster,
    decode: ({ url }: FrameRequest) =>
      new Promise((resolve, reject) =>
        decoding.push({ url, end: (frame) => (frame ? resolve(frame) : reject(new Error('No picture'))) }),
      ),
    readLength: async () => 12,
  });
  const turn = () => new Promise((resolve) => setTimeout(resolve));
  return { stills, decoding, savePoster, turn };
}

const frame = { image: 'data:image/jpeg;base64,a', lengthSec: 8 };

it('opens two films at a time, each once, whatever is taken of them', async () => {
  const { stills, decoding, turn } = open();
  stills.request('poster', 'a', 'file:a');
  stills.request('background', 'a', 'file:a');
  stills.request('poster', 'b', 'file:b');
  stills.request('poster', 'b', 'file:b');
  stills.request('poster', '', 'file:c');
  expect(decoding).toHaveLength(2);
  decoding[0]?.end(frame);
  await turn();
  expect(decoding.map(({ url }) => url)).toEqual(['file:a', 'file:a', 'file:b']);
  expect(stills.held.getState()['poster:a']).toBe(frame.image);
});

it('tells of a poster that was kept, and of a length alone', async () => {
  const { stills, decoding, turn } = open({ durationSaved: true });
  const saved = vi.fn();
  stills.onSaved(saved);
  stills.request('poster', 'a', 'file:a');
  decoding[0]?.end(frame);
  stills.readLength('s', 'file:s');
  await turn();
  expect(saved.mock.calls.flat()).toEqual([
    { fileId: 'a', posterPath: null, durationSeconds: 8 },
    { fileId: 's', posterPath: null, durationSeconds: 12 },
  ]);
  expect(stills.held.getState()['poster:a']).toBe(frame.image);
});

it('gives a film up after three tries, until its file is another', async () => {
  const { stills, decoding, turn } = open({});
  stills.request('poster', 'a', 'file:a');
  for (let at = 0; at < 3; at += 1) {
    decoding[at]?.end(at === 1 ? frame : null);
    await turn();
  }
  stills.request('poster', 'a', 'file:a');
  expect(decoding).toHaveLength(3);
  stills.forget('a');
  stills.request('poster', 'a', 'file:new');
  expect(decoding[3]?.url).toBe('file:new');
});

it('never keeps a still of the old file for the new one', async () => {
  const { stills, decoding, savePoster, turn } = open();
  stills.request('poster', 'a', 'file:old');
  stills.forget('a');
  decoding[0]?.end(frame);
  await turn();
  expect(savePoster).not.toHaveBeenCalled();
  expect(stills.held.getState()['poster:a']).toBeUndefined();
});
