/*
 * Checks the media key installer against a fake session that presses each key as soon as its
 * handler is set.
 */
import { expect, it } from 'vitest';
import { installOutputMediaKeys } from './media-keys';

it('hands each media key to the session, on a system that lacks one of them too', () => {
  const sent: string[] = [];
  const setActionHandler = (action: MediaSessionAction, press: MediaSessionActionHandler | null) => {
    // The refusal must not keep the later keys from being installed.
    if (action === 'pause') throw new TypeError('Unknown action.');
    press?.({ action });
  };
  installOutputMediaKeys({ setActionHandler }, (key) => sent.push(key));
  expect(sent).toEqual(['play', 'next', 'previous']);
});
