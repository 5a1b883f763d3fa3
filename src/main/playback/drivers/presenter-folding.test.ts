/*
 * Checks how places in a queue fold back to stored slides and whole slideshows, and how a
 * slideshow is left or looped. One mixed queue serves the table of places, including places beyond
 * both ends, while exits and loops get small queues of their own.
 */
import { describe, expect, it } from 'vitest';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import { connector } from '../testing/slides';
import {
  anchorRealSlideId,
  groupExitTarget,
  groupLoopBackTarget,
  groupSpanAt,
  nextLogicalSlide,
} from './presenter-folding';

const slide = (id: string) => preparedSlide({ id });
/**
 * The number only goes into the id; a span is found by groupId and isGroupChild. Changes come
 * last, so a case can add a connector or the loop flag.
 */
const picture = (groupId: string, number: number, changes: Parameters<typeof preparedSlide>[0] = {}) =>
  preparedSlide({ id: `pseudo_group_${groupId}_${number}`, isPseudo: true, isGroupChild: true, groupId, ...changes });

const service = [
  slide('song'),
  slide('pseudo_pad_1'),
  picture('G', 0),
  picture('G', 1),
  picture('G', 2),
  picture('H', 0),
  slide('video'),
];

// Each row holds the place, its span, its anchor and the id that is up next. Place 1 is a pad, so
// its anchor is the song before it. Place 9 is drawn back to the last slide for the anchor, but
// has nothing next; -1 has no anchor, and the first slide is next.
it.each([
  [0, null, 'song', 'pseudo_pad_1'],
  [1, null, 'song', 'pseudo_group_G_0'],
  [2, { groupId: 'G', first: 2, last: 4 }, 'G', 'pseudo_group_H_0'],
  [3, { groupId: 'G', first: 2, last: 4 }, 'G', 'pseudo_group_H_0'],
  [4, { groupId: 'G', first: 2, last: 4 }, 'G', 'pseudo_group_H_0'],
  [5, { groupId: 'H', first: 5, last: 5 }, 'H', 'video'],
  [6, null, 'video', undefined],
  [9, null, 'video', undefined],
  [-1, null, null, 'song'],
])('folds place %i of a service', (index, span, anchor, upNext) => {
  // Spans are cached by queue and all rows share one, so place 5 also shows that the span kept for
  // G is not given for H.
  expect(groupSpanAt(service, index)).toEqual(span);
  expect(anchorRealSlideId(service, index)).toBe(anchor);
  expect(nextLogicalSlide(service, index)?.id).toBe(upNext);
});

it('has no anchor before the first stored slide', () => {
  expect(anchorRealSlideId([], 0)).toBeNull();
  expect(anchorRealSlideId([slide('dynamic_pad_1'), slide('song')], 0)).toBeNull();
});

describe('the way out of a slideshow', () => {
  const out = connector({ overlapDuration: 3 });
  const own = connector({ overlapDuration: 5 });

  it.each([
    ['its exit, before the last slide’s own connector', { groupExitTransition: out }, { transition: own }, out],
    ['the last slide’s own connector', { transition: out }, { transition: own }, own],
    ['a cut', { transition: out }, {}, null],
  ])('is %s', (_way, first, last, transition) => {
    // Asked from the first slide, whose groupExitTransition wins; otherwise the last slide's
    // connector counts, never the first one's. Index 2 is the queue's length, as nothing follows.
    const slides = [picture('G', 0, first), picture('G', 1, last)];
    expect(groupExitTarget(slides, 0)).toEqual({ index: 2, transition });
  });

  it('is none elsewhere', () => expect(groupExitTarget([slide('song')], 0)).toBeNull());
});

describe('the way back of a looping slideshow', () => {
  const looping = (...transitions: (ReturnType<typeof connector> | null)[]) =>
    transitions.map((transition, number) => picture('G', number, { groupLoop: true, transition }));

  // The fade back is read from the connector on the first slide: 3 seconds there, asked at place
  // 2, gives a crossfade of 3 into place 0.
  it.each([
    [
      'fades into its first slide',
      looping(connector({ fadeInDuration: 3 }), null, null),
      2,
      { index: 0, crossfade: 3 },
    ],
    ['cuts to its first slide', looping(null, null), 1, { index: 0, crossfade: 0 }],
    [
      'cuts over a fade without a length',
      looping(connector({ fadeInDuration: 0, fadeOutDuration: 0 }), null),
      1,
      { index: 0, crossfade: 0 },
    ],
    ['begins at its last slide alone', looping(null, null), 0, null],
    ['is not for one slide', looping(connector()), 0, null],
    ['is not for a slideshow that ends', [picture('G', 0), picture('G', 1)], 1, null],
  ])('%s', (_way, slides, index, target) => expect(groupLoopBackTarget(slides, index)).toEqual(target));
});
