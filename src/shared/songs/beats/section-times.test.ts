/*
 * Checks when each section starts and how long it lasts, for a recording of known or unknown
 * length. Starts are derived from the song's bars, and End alone depends on the recording's
 * length.
 */
import { expect, it } from 'vitest';
import { fullBandSong } from '../package/fixtures/full-band';
import { sixEightSong } from '../package/fixtures/six-eight';
import { sectionTimes } from './section-times';

it('lasts every section until the next one starts', () => {
  expect([...sectionTimes(fullBandSong, null)]).toEqual([
    ['start', { startSec: 0, durationSec: 2 }],
    ['intro', { startSec: 2, durationSec: 8 }],
    ['verse-1', { startSec: 10, durationSec: 20 }],
    ['chorus', { startSec: 30, durationSec: 10 }],
    ['tag', { startSec: 40, durationSec: 4 }],
    ['end', { startSec: 44, durationSec: 0 }],
  ]);
  // The plain difference of two rounded starts.
  expect(sectionTimes(sixEightSong, null).get('outro')?.durationSec).toBe(15.28 - 12);
});

// End starts at 44 s. A recording of 40 s would give it a negative length, which becomes 0, and
// one of 89 s would give it 45 s, which is cut to 30.
it.each([
  ['unknown', null, 0],
  ['shorter than the song', 40, 0],
  ['ten seconds longer', 54, 10],
  ['never trimmed', 89, 30],
])('rings End to the end of a recording whose length is %s', (_length, recordingEndSec, durationSec) =>
  expect(sectionTimes(fullBandSong, recordingEndSec).get('end')).toEqual({ startSec: 44, durationSec }),
);

// Without a next section, the tag's own start stands in for the next one, so it lasts 0 s even
// though the recording runs on to 60.
it('takes no authored start, and gives a last section that is not End no length', () => {
  const sections = fullBandSong.sections.slice(0, -1).map((section) => ({ ...section, startSec: 99 }));
  expect(sectionTimes({ ...fullBandSong, sections }, 60).get('tag')).toEqual({ startSec: 40, durationSec: 0 });
});
