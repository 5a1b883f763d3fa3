/*
 * Checks which steps each kind of session passes on, with a body and access that only write down
 * what they are asked. One table runs every request against a playlist, a single item and a
 * preview; the last two share their expected steps because both get the driver without a queue.
 * Further tests follow that driver's memory of an ended item over several calls.
 */
import { expect, it } from 'vitest';
import type { DriverAccess, DriverBody, SessionDriver, SessionTag } from '../session/ports/driver';
import { createSessionDriver } from './session-driver';

/** A driver over steps that only say what was asked of them. */
function driverOf(tag: SessionTag, facts: Partial<DriverAccess> = {}) {
  const asked: string[] = [];
  // Name and arguments are joined by spaces, so next(true) is written as 'next true'.
  const say =
    (name: string) =>
    (...values: readonly unknown[]) =>
      void asked.push([name, ...values].join(' '));
  const body: DriverBody = {
    play: say('play'),
    pause: say('pause'),
    next: say('next'),
    previous: say('previous'),
    goToSlide: say('goToSlide'),
    seek: say('seek'),
    advance: say('advance'),
  };
  const access: DriverAccess = {
    // Playing by default, because a driver without a queue ignores an end while paused; a test can
    // replace it through facts.
    isPlaying: () => true,
    endItem: say('endItem'),
    reopenPlay: say('reopenPlay'),
    ...facts,
  };
  return { driver: createSessionDriver(tag, body, access), asked };
}

const request = {
  play: (driver: SessionDriver) => driver.play(),
  pause: (driver: SessionDriver) => driver.pause(),
  'Next by the operator': (driver: SessionDriver) => driver.next(false),
  'a step by itself': (driver: SessionDriver) => driver.next(true),
  previous: (driver: SessionDriver) => driver.previous(),
  'a jump to the first slide': (driver: SessionDriver) => driver.goToSlide(0, true),
  'a jump to another': (driver: SessionDriver) => driver.goToSlide(3, false),
  seek: (driver: SessionDriver) => driver.seek(12),
  'a released hold': (driver: SessionDriver) => driver.advance(),
  'an end by the plan': (driver: SessionDriver) => driver.slideEnded('plan'),
  'an end by the media': (driver: SessionDriver) => driver.slideEnded('media'),
};

// An empty list means that the request is swallowed. Alone, play first calls reopenPlay, with
// false because nothing has ended yet. In a playlist an end by the media does nothing, and an end
// by the plan becomes a step by itself.
it.each<[keyof typeof request, inPlaylist: string[], alone: string[]]>([
  ['play', ['play'], ['reopenPlay false', 'play']],
  ['pause', ['pause'], ['pause']],
  ['Next by the operator', ['next false'], []],
  ['a step by itself', ['next true'], []],
  ['previous', ['previous'], []],
  ['a jump to the first slide', ['goToSlide 0 true'], ['goToSlide 0 true']],
  ['a jump to another', ['goToSlide 3 false'], []],
  ['seek', ['seek 12'], ['seek 12']],
  ['a released hold', ['advance'], ['advance']],
  ['an end by the plan', ['next true'], ['endItem plan']],
  ['an end by the media', [], ['endItem media']],
])('answers %s by the kind of session', (name, inPlaylist, alone) => {
  for (const [tag, expected] of [
    ['playlist', inPlaylist] as const,
    ['single', alone] as const,
    ['preview', alone] as const,
  ]) {
    // A new driver for each kind, so neither the list nor the memory of an ended item carries
    // over.
    const { driver, asked } = driverOf(tag);
    request[name](driver);
    expect(asked).toEqual(expected);
  }
});

it('names the kind of session', () => {
  const names = (['playlist', 'single', 'preview'] as const).map((tag) => driverOf(tag).driver.driverName);
  expect(names).toEqual(['playlist', 'single-file', 'slide-preview']);
});

it('plays an item that has ended from the top, unless the operator has moved it', () => {
  const { driver, asked } = driverOf('single');
  // The first end makes the next play reopen with true, which also clears the memory, so the
  // second play gives false. The second end is undone by playheadMoved, so the last play gives
  // false too.
  driver.slideEnded('plan');
  driver.play();
  driver.play();
  driver.slideEnded('media');
  driver.playheadMoved();
  driver.play();
  expect(asked.filter((step) => step.startsWith('reopenPlay'))).toEqual([
    'reopenPlay true',
    'reopenPlay false',
    'reopenPlay false',
  ]);
});

it('does not end an item that is not playing', () => {
  const { driver, asked } = driverOf('single', { isPlaying: () => false });
  driver.slideEnded('media');
  expect(asked).toEqual([]);
});
