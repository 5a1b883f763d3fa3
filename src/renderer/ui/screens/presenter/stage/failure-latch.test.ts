/*
 * Runs the latch through numbered slides and checks its verdicts and the exact list of sentences
 * told, where null takes one back.
 */
import { expect, it } from 'vitest';
import { SONG_PACKAGE_COPY } from '../../../../../shared/customer-copy/songs';
import { createFailureLatch, STAGE_ERROR_MESSAGE } from './failure-latch';

function open() {
  const told: (string | null)[] = [];
  return { latch: createFailureLatch((sentence) => told.push(sentence)), told };
}

it('tells of the slide on air and of the one that comes, and of no other', () => {
  const { latch, told } = open();
  latch.enter('4');
  expect(latch.raise({ occupancyId: '3' })).toBe('dropped-stale');
  expect([latch.raise({ occupancyId: '5' }), latch.raise({ occupancyId: '5' })]).toEqual(['shown', 'already-shown']);
  latch.enter('4');
  // With 5 now on air, its failure is neither older nor still to come, so this and the calling off
  // both leave the sentence up.
  latch.enter('5');
  latch.callOff();
  expect(told).toEqual([STAGE_ERROR_MESSAGE]);
  latch.enter('6');
  // Ending moves the mark from 6 to 7, which makes a late failure of 6 stale.
  latch.endSession();
  expect(latch.raise({ occupancyId: '6' })).toBe('dropped-stale');
  expect(told).toEqual([STAGE_ERROR_MESSAGE, null]);
});

it('takes it back with a crossfade that is called off', () => {
  const { latch, told } = open();
  latch.enter('4');
  latch.raise({ occupancyId: '5' });
  latch.callOff();
  expect(told).toEqual([STAGE_ERROR_MESSAGE, null]);
});

it('takes it back once another try has gone well, with nothing that failed in it', () => {
  const { latch, told } = open();
  latch.raise({ occupancyId: '1', message: SONG_PACKAGE_COPY.fullMixMissing });
  const failed = latch.tryAgain('1');
  // Already shown, yet it still counts as a failure, so the earlier try's success call takes
  // nothing back.
  latch.raise({ occupancyId: '1' });
  failed();
  expect(told).toEqual([SONG_PACKAGE_COPY.fullMixMissing]);
  latch.tryAgain('1')();
  expect(told.at(-1)).toBeNull();
});
