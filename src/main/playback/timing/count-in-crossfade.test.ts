/*
 * Checks how long the count before a song takes and how it lies over the slide on air. The first
 * tests work a count out from a slide; the later ones pass ready-made counts on and check the fade
 * that results, at a slide's own end and on an operator's step.
 */
import { expect, it } from 'vitest';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { connector, songSlide } from '../testing/slides';
import { countInAtSlideEnd, countInOnStep, countInTiming } from './count-in-crossfade';

const count = { bars: 2, sec: 4, leadSec: 4 };
/** The song sings for a second before its own start. */
const withPickup = { bars: 2, sec: 4, leadSec: 3 };

it('counts a song in at its own tempo', () => {
  expect(countInTiming(songSlide(), 2)).toEqual(count);
  // A slower song stretches its count: 4 / 0.8 = 5 seconds.
  expect(countInTiming(songSlide({ playbackRate: 0.8 }), 2)).toEqual({ bars: 2, sec: 5, leadSec: 5 });
});

it('counts nothing in where the slide starts at once', () => {
  expect(countInTiming(null, 2)).toBeNull();
  expect(countInTiming(preparedSlide(), 2)).toBeNull();
  expect(countInTiming(songSlide(), 0)).toBeNull();
});

// The lead-in is the count's lead plus the connector's length, at most what the slide has left: 4
// + 5 = 9, with the 5-second fade waiting 4. The pickup shortens the lead to 3, yet the total
// stays at the count's 4. With 6 seconds available, 9 becomes 6 and the wait 6 - 5 = 1.
it.each([
  ['over a crossfade', count, { totalSec: 5, fadeOutSec: 5 }, 100, [9, 5, 4]],
  ['over a cut', count, { totalSec: 0, fadeOutSec: 0 }, 100, [4, 0, 4]],
  ['with a pickup heard after the end', withPickup, { totalSec: 0, fadeOutSec: 0 }, 100, [4, 0, 3]],
  ['from the start of a slide shorter than that', count, { totalSec: 5, fadeOutSec: 5 }, 6, [6, 5, 1]],
])('brings the band in where it would have come at a slide end, %s', (_, timing, fade, availableSec, numbers) => {
  const [totalSec, fadeOutSec, fadeOutDelaySec] = numbers;
  expect(countInAtSlideEnd(timing, fade, availableSec)).toEqual({
    overlapSec: totalSec,
    fadeInSec: 0,
    fadeOutSec,
    fadeOutDelaySec,
    totalSec,
  });
});

it('fades a slide over the count of a step, but holds a pad until the band plays', () => {
  const pad = preparedSlide({ padPurpose: 'talk', transition: connector({ overlapDuration: 5 }) });
  expect(countInOnStep(count, preparedSlide())).toMatchObject({ fadeOutSec: 4, fadeOutDelaySec: 0, totalSec: 4 });
  expect(countInOnStep(count, pad)).toMatchObject({ fadeOutSec: 5, fadeOutDelaySec: 4, totalSec: 9 });
  // A length given with the step outranks the pad's own 5 seconds: 4 + 2 = 6.
  expect(countInOnStep(count, pad, 2)).toMatchObject({ fadeOutSec: 2, fadeOutDelaySec: 4, totalSec: 6 });
});
