/*
 * Checks how the end of a slide is planned, and which events fall due as its position moves on.
 * The table builds triggers for a slide, 30 seconds long unless changed, and compares the fields
 * that matter to each case. The later tests pass positions to evaluateTriggers, which marks in the
 * set itself what has fired. The order of looks therefore counts, and a case that must start
 * afresh needs a new plan.
 */
import { expect, it } from 'vitest';
import { connector } from '../testing/slides';
import { type AdvancePlanInput, type AdvanceTriggers, buildTriggers, cutAtEnd, evaluateTriggers } from './advance';

const hold = connector({ type: 'pause_until_advanced' });
const count = { bars: 2, sec: 4, leadSec: 4 };

function plan(changes: Partial<AdvancePlanInput> = {}): AdvanceTriggers {
  const triggers = buildTriggers({
    transition: null,
    slideDurationSec: 30,
    trimEndSec: null,
    pauseAtEndOverride: false,
    groupLoop: null,
    clockRate: 1,
    nextCountIn: null,
    occupancyId: 1,
    currentTimeSec: 0,
    ...changes,
  });
  // Turns the null of an endless slide into a throw, so the other tests get a set without checking
  // for one.
  if (!triggers) throw new Error('Nothing was planned');
  return triggers;
}

it('plans nothing for a slide without an end', () => {
  // The length is looked at before Pause at End, so not even a hold is planned here.
  expect(() => plan({ slideDurationSec: Number.POSITIVE_INFINITY, pauseAtEndOverride: true })).toThrow();
});

// A 2-second fade at tempo 0.9 covers 2 × 0.9 = 1.8 media seconds but still runs for 2. A count
// before a crossfade starts 4 + 2 = 6 seconds ahead. A hold armed at 29 has 1 second left, so its
// fade shrinks from 2 to 1. A count with no lead before a cut would start at 0 seconds from the
// end, after the advance had fired at 0.1; raising it to 0.1 makes both due together, with the
// transition first.
it.each<[what: string, input: Partial<AdvancePlanInput>, planned: Partial<AdvanceTriggers>]>([
  ['a cut', {}, { kind: 'cut', transitionStartSec: null, runSec: 0 }],
  ['a crossfade', { transition: connector() }, { kind: 'crossfade', transitionStartSec: 2, runSec: 2 }],
  ['a crossfade at another tempo', { transition: connector(), clockRate: 0.9 }, { transitionStartSec: 1.8, runSec: 2 }],
  [
    'a crossfade longer than the slide',
    { transition: connector(), slideDurationSec: 1.5 },
    { transitionStartSec: 1.5 },
  ],
  [
    'a hold armed late, with a shorter fade',
    { transition: hold, currentTimeSec: 29 },
    { kind: 'pause_until_advanced', pauseFadeStartSec: 29, pauseFadeSec: 1, transitionStarted: true },
  ],
  [
    'Pause at End over all else',
    { pauseAtEndOverride: true, transition: connector(), nextCountIn: count, groupLoop: { index: 0, crossfadeSec: 2 } },
    { kind: 'pause_until_advanced', transitionStartSec: null },
  ],
  [
    'a slideshow that fades back to its first slide',
    { groupLoop: { index: 3, crossfadeSec: 2 }, nextCountIn: count },
    { kind: 'group_loop', groupLoopIndex: 3, transitionStartSec: 2, transitionStarted: false },
  ],
  [
    'a slideshow that cuts back to it',
    { groupLoop: { index: 3, crossfadeSec: 0 } },
    { kind: 'group_loop', transitionStartSec: null, transitionStarted: true },
  ],
  [
    'a count before a crossfade',
    { nextCountIn: count, transition: connector() },
    { kind: 'crossfade', transitionStartSec: 6, fadeOutSec: 2, runSec: 6, countInBars: 2, uncarriedSec: 4 },
  ],
  ['a count at another tempo', { nextCountIn: count, clockRate: 0.9 }, { transitionStartSec: 3.6, runSec: 4 }],
  ['a count before a cut', { nextCountIn: count }, { transitionStartSec: 4, fadeOutSec: 0 }],
  ['a count that would start at the very end', { nextCountIn: { ...count, leadSec: 0 } }, { transitionStartSec: 0.1 }],
  ['no count over a hold', { nextCountIn: count, transition: hold }, { kind: 'pause_until_advanced', countInBars: 0 }],
])('plans %s', (_, input, planned) => {
  expect(plan(input)).toMatchObject(planned);
});

it('fires each event once, in order, also when one look finds several due', () => {
  const fading = plan({ transition: connector() });
  expect(evaluateTriggers(fading, 27.9, 30)).toEqual([]);
  expect(evaluateTriggers(fading, 28, 30)).toEqual(['transition-start']);
  // The default tolerance of 0.1 makes the advance due from 29.9, not 30.
  expect(evaluateTriggers(fading, 29.9, 30)).toEqual(['advance']);
  expect(evaluateTriggers(fading, 30, 30)).toEqual([]);
  const holding = plan({ transition: hold });
  expect(evaluateTriggers(holding, 28, 30)).toEqual(['pause-fade-start']);
  expect(evaluateTriggers(holding, 29, 30)).toEqual([]);
  // A first look at the very end finds both due, and the fade must come before the advance.
  expect(evaluateTriggers(plan({ transition: hold }), 30, 30)).toEqual(['pause-fade-start', 'advance']);
});

it('ends exactly at the end of the elapsed clock, and never at an end that no player knows', () => {
  const cut = plan();
  expect(evaluateTriggers(cut, 29.99, 30, 0)).toEqual([]);
  // Without a readable end nothing fires and nothing is marked, however far the position. The same
  // holds for a length of 0, so the last look below still gets its advance.
  expect(evaluateTriggers(cut, 400, Number.NaN)).toEqual([]);
  expect(evaluateTriggers(cut, 0, 0)).toEqual([]);
  expect(evaluateTriggers(cut, 30, 30, 0)).toEqual(['advance']);
});

it('cuts in place of a fade, with what has fired still fired', () => {
  const fading = plan({ transition: connector(), nextCountIn: count });
  // Marks both the transition and the advance as fired. The cut is a copy that keeps these marks;
  // if it reset them, the look at 30 would advance a second time.
  evaluateTriggers(fading, 30, 30);
  const cut = cutAtEnd(fading);
  expect(cut).toMatchObject({ kind: 'cut', transitionStartSec: null, runSec: 0, countInBars: 0, uncarriedSec: 0 });
  expect(evaluateTriggers(cut, 30, 30)).toEqual([]);
});
