/*
 * Follows a single play from the press to the presenter's answer, using a real shell store and
 * request port made afresh for each case.
 */
import { expect, it } from 'vitest';
import { createRequestPort } from '../ports/request-port';
import type { SinglePlayRequest } from '../ports/single-play-port';
import { createShellStore } from '../state/shell-store';
import { playSingleTrip } from './single-play-trip';

it.each([
  { answer: true, lands: 'playback', source: 'store' },
  { answer: false, lands: 'store', source: null },
])('leads to the presenter, and back when it answers $answer', async ({ answer, lands, source }) => {
  const shell = createShellStore({ view: 'store' });
  const port = createRequestPort<SinglePlayRequest>();
  const trip = playSingleTrip(shell, 'store', { fileId: 'film', context: 'store_view' }, port);
  // Checked before any handler exists: the trip sets source and view ahead of its first await, so
  // both have changed while the request still waits.
  expect(shell.getState()).toMatchObject({ view: 'playback', singleRequestSource: 'store' });
  port.register(async () => answer);
  expect(await trip).toBe(answer);
  expect(shell.getState()).toMatchObject({ view: lands, singleRequestSource: source });
});
