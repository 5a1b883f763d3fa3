/*
 * Checks that a reopened presenter returns to the seat it had in the same session, and not in
 * another one. The mini player is the exception: the view stays where it was.
 */
import { expect, it } from 'vitest';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import { openStore } from '../../testing/open-store';
import { keepSeat } from './seat';

const slides = [preparedSlide()];

/**
 * The map outlives each store, as storage outlives a page. The view starts on 'store', so only
 * keepSeat's return can explain 'playback'.
 */
function open(kept: Map<string, string>) {
  const opened = openStore({ shell: { view: 'store' } });
  keepSeat(opened.store, { getItem: (key) => kept.get(key) ?? null, setItem: (key, value) => kept.set(key, value) });
  return opened;
}

it.each(['controller', 'presentation', 'mini'] as const)('is taken again after a crash: %s', (seat) => {
  const kept = new Map<string, string>();
  const { store, onAir } = open(kept);
  onAir(slides);
  if (seat === 'presentation') store.enterPresentation();
  if (seat === 'mini') store.setMini(true);

  const after = open(kept);
  after.onAir(slides);
  expect([after.frame.getState().view, after.state().mode]).toEqual([
    seat === 'mini' ? 'store' : 'playback',
    seat === 'presentation' ? seat : 'controller',
  ]);
  // Another service begins where it is started.
  const later = open(kept);
  // The kept seat carries the first session's id, which 'session-2' doesn't match.
  later.onAir(slides, { sessionId: 'session-2' });
  expect(later.frame.getState().view).toBe('store');
});
