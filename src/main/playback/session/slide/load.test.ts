import { expect, it } from 'vitest';
import { createSessionRig } from '../../testing/session-rig';
import { playlistOf, still } from '../../testing/slides';

it('loads a slide in one order', () => {
  /** Notes what is asked, with the slide on air and its occupancy at that moment. */
  const note = (what: string) => {
    const live = rig.forFeatures()?.live();
    rig.note(`${what} (${live?.currentSlideId} ${live?.occupancyId})`);
  };
  const rig = createSessionRig({
    features: {
      padAtEnd: {
        // Moves the slide asked for from 2 to 1, so the jump to three has to load two.
        land(index) {
          note('pads leave');
          return Math.max(0, index - 1);
        },
      },
      exitBridge: { dropStaleBridge: (index) => note(`an old bridge before ${index} leaves`) },
      reports: {
        // Without an open play the load would skip `endPlay`.
        hasOpenPlay: () => true,
        endPlay: () => note('the play ends'),
        slideEntered: () => note('a play begins'),
      },
      song: {
        leaving: () => note('the song leaves'),
        lengthOf() {
          note('the slide is timed');
          return 30;
        },
      },
      liveEdit: { landed: () => note('a waiting edit lands') },
    },
  });
  rig.session.start(playlistOf([still('one'), still('two'), still('three')]));
  // Drops what the start told, leaving the jump alone.
  rig.news();
  rig.session.goToSlideByOperator(2);
  expect(rig.news()).toEqual([
    'pads leave (one 1)',
    'an old bridge before 1 leaves (one 1)',
    'the play ends (one 1)',
    'ended',
    'the song leaves (one 1)',
    'the slide is timed (two 2)',
    'loaded',
    'a play begins (two 2)',
    'a waiting edit lands (two 2)',
    'preload-slide',
    'state-update',
    'slide-change',
  ]);
});

// The queue is replaced during the load, so the slide must be read again afterwards to get 0.5.
it('loads a slide as the song that leaves has changed it', () => {
  const { session } = createSessionRig({
    features: ({ live, changeQueue }) => ({
      song: { leaving: () => changeQueue((live()?.slides ?? []).map((slide) => ({ ...slide, volume: 0.5 }))) },
    }),
  });
  session.start(playlistOf([still('one'), still('two')]));
  session.next();
  expect(session.getPublicState()).toMatchObject({ currentSlideId: 'two', volume: 0.5 });
});
