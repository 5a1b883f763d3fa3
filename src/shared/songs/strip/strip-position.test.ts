/*
 * Checks how a moment in the playing order maps onto the strip: first which item counts as
 * sounding around a released pad, then where the playhead lands in the base's plan.
 */
import { expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { plan, position } from '../plan/song-plan';
import { drawnPosition, stripSoundingIndex } from './strip-position';

it('counts the music out of a released pad as the next item', () => {
  const at = (planSec: number) => stripSoundingIndex({ itemIndex: 1, planSec }, { toSec: 12 });
  expect([at(10), at(11.9), at(12)]).toEqual([2, 2, 1]);
  expect(stripSoundingIndex({ itemIndex: 1, planSec: 10 }, null)).toBe(1);
});

it('draws the playhead at the same point of the same block', () => {
  const verse = { id: 'V', sectionId: 'verse-1' };
  const chorus = { id: 'C', sectionId: 'chorus' };
  const base = plan(fullBandSong, [verse, chorus], 54);
  const playing = plan(fullBandSong, [verse, { ...verse, id: 'copy' }, chorus, { ...chorus, id: 'stray' }], 54);
  const drawn = (planSec: number) => drawnPosition(position(playing, planSec), playing, base, { copy: 'V' });

  // The copy starts at 20 in the playing plan, so 23 is 3 seconds into it and lands 3 seconds into
  // its original, V.
  expect(drawn(23)).toEqual({ planSec: 3, planDurationSec: 34, itemIndex: 0, sectionId: 'verse-1', recordingSec: 13 });
  expect(drawn(41)).toMatchObject({ planSec: 21, itemIndex: 1 });
  // The stray item has no origin, so its own id is looked up in the base, isn't found, and the
  // heard position comes back unchanged.
  expect(drawn(51)).toEqual(position(playing, 51));
});
