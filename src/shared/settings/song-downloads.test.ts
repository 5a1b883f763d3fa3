/*
 * Checks when a Full mix is fetched unasked, changing one condition at a time.
 */
import { expect, test } from 'vitest';
import { type FullMixAsk, fullExtrasWanted, readSongDownloads } from './song-downloads';

/**
 * Meets every condition; a failed download still counts as wanted.
 */
const lost: FullMixAsk = { songDownloads: 'full', hasFullMix: true, fullMix: 'notHere', stemsStatus: 'failed' };

// 'Full' matches no choice and reads as null, so nothing is fetched.
test.each<[Partial<FullMixAsk>, boolean]>([
  [{}, true],
  [{ stemsStatus: null }, true],
  [{ stemsStatus: 'cancelled' }, false],
  [{ fullMix: 'downloading' }, false],
  [{ hasFullMix: false }, false],
  [{ songDownloads: readSongDownloads('Full') }, false],
])('a Full mix comes by itself with %j: %s', (changes, wanted) => {
  expect(fullExtrasWanted({ ...lost, ...changes })).toBe(wanted);
});
