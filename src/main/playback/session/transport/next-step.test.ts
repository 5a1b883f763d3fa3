/*
 * Checks the decision behind a Next as a pure function, with no session, clock or timers. Two
 * tables change a few facts of one ordinary situation: the first compares the complete step that
 * results, the second just the kind of outcome where the press doesn't go on to a slide.
 */
import { expect, it } from 'vitest';
import { decideNext, type NextFacts, type NextStep, type StepOn } from './next-step';

const PLAYING: NextFacts = {
  auto: false,
  holding: false,
  plays: true,
  padSounds: false,
  pendingCut: null,
  crossfadeTo: null,
  inRapidWindow: false,
  fadingToPause: false,
  currentIndex: 0,
  exitIndex: null,
  slideCount: 5,
};
const STEP: StepOn = {
  kind: 'go',
  index: 1,
  mayFade: true,
  mayCountIn: true,
  fromRest: false,
  opensRapidWindow: true,
};
const CUT = { mayFade: false, mayCountIn: false };

// A row lists only what differs from the baseline on both sides. With `crossfadeTo` 1 and
// `exitIndex` 3 the running fade goes elsewhere than the press, so it neither lands nor makes the
// step a cut.
it.each<[what: string, facts: Partial<NextFacts>, step: Partial<StepOn>]>([
  ['goes on by the connector', {}, {}],
  ['counts no song in by itself: the slide before has planned it', { auto: true }, { mayCountIn: false }],
  ['cuts while paused', { plays: false }, CUT],
  ['cuts soon after another step', { inRapidWindow: true }, CUT],
  ['leaves a slideshow whole', { exitIndex: 3 }, { index: 3 }],
  ['cuts out of a fade to pause', { fadingToPause: true }, { ...CUT, fromRest: true }],
  ['cuts out of a hold', { holding: true }, { ...CUT, fromRest: true }],
  ['counts in off a last pad that sounds', { holding: true, padSounds: true }, { mayFade: false, fromRest: true }],
  [
    'cuts out of a hold released before',
    { auto: true, pendingCut: 'released-hold' },
    { ...CUT, fromRest: true, opensRapidWindow: false },
  ],
  ['cuts when its fade missed its time', { auto: true, pendingCut: 'faded' }, { ...CUT, opensRapidWindow: false }],
  ['leaves a slideshow that fades within itself by the connector', { crossfadeTo: 1, exitIndex: 3 }, { index: 3 }],
])('%s', (_, facts, step) => {
  // `toEqual` compares the merged step whole, so a flag that changes without being listed in its
  // row fails too.
  expect(decideNext({ ...PLAYING, ...facts })).toEqual({ ...STEP, ...step });
});

// The playlist ends once the target reaches `slideCount`: 4 + 1 = 5 after the last slide, or an
// `exitIndex` of 5.
it.each<[what: string, facts: Partial<NextFacts>, kind: NextStep['kind']]>([
  ['lands a fade that goes there', { crossfadeTo: 1 }, 'land-crossfade'],
  ['lands a fade out of the slideshow', { crossfadeTo: 3, exitIndex: 3 }, 'land-crossfade'],
  ['waits for the operator in a hold', { auto: true, holding: true }, 'stay'],
  ['ends the playlist after its last slide', { currentIndex: 4 }, 'end-of-playlist'],
  ['ends the playlist after a last slideshow', { exitIndex: 5 }, 'end-of-playlist'],
])('%s', (_, facts, kind) => {
  expect(decideNext({ ...PLAYING, ...facts }).kind).toBe(kind);
});
