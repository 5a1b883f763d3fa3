/*
 * Lays single facts over a plain seam and compares the whole shape chosen for it: which slide lies
 * on top, which fade, and which has the stage's ground behind it.
 */
import { expect, it } from 'vitest';
import { type CrossfadeFacts, type CrossfadeShape, chooseCrossfadeShape } from './crossfade-shape';

/**
 * Both fades are equally long, and a tie puts the outgoing slide on top, so a row needs other
 * facts to bring the incoming one up.
 */
const seam: CrossfadeFacts = {
  sharedBackgroundGroup: false,
  sameGroup: false,
  layerArriving: false,
  layerPainting: false,
  incomingCoversStage: false,
  fadeInSec: 2,
  fadeOutSec: 2,
};
/**
 * Reverses that tie, but does not decide where a group's picture arrives or a child covers it.
 */
const slowIn = { fadeInSec: 3, fadeOutSec: 1 };
const child = { sameGroup: true, layerPainting: true };

// `fades` names each slide that fades, so both words mean a dissolve and an empty text means that
// neither does. An empty `ground` leaves both without one.
it.each<[what: string, facts: Partial<CrossfadeFacts>, top: 'outgoing' | 'incoming', fades: string, ground: string]>([
  ['a plain seam', {}, 'outgoing', 'outgoing', 'outgoing'],
  ['a plain seam with a longer fade-in', slowIn, 'incoming', 'incoming', 'incoming'],
  ['one shared background', { sharedBackgroundGroup: true, layerPainting: true }, 'incoming', '', ''],
  ['children over a picture', child, 'outgoing', 'outgoing incoming', ''],
  ['children over a picture, a longer fade-in', { ...child, ...slowIn }, 'incoming', 'outgoing incoming', ''],
  ['a child that covers the picture', { ...child, incomingCoversStage: true }, 'incoming', 'incoming', ''],
  ['children of a group that only sounds', { sameGroup: true }, 'outgoing', 'outgoing', 'outgoing'],
  ['into a group', { layerArriving: true, layerPainting: true }, 'incoming', 'incoming', ''],
  ['out of a group', { layerPainting: true }, 'outgoing', 'outgoing', ''],
  ['out of a group, a longer fade-in', { layerPainting: true, ...slowIn }, 'incoming', 'incoming', 'incoming'],
])('%s', (_, facts, top, fades, ground) => {
  expect(chooseCrossfadeShape({ ...seam, ...facts })).toEqual<CrossfadeShape>({
    outgoingOnTop: top === 'outgoing',
    animateOutgoing: fades.includes('outgoing'),
    animateIncoming: fades.includes('incoming'),
    groundOutgoing: ground === 'outgoing',
    groundIncoming: ground === 'incoming',
  });
});
