/*
 * Checks which of two player factories a slide is given to, by counting the calls of bare mocks.
 */
import { expect, it, vi } from 'vitest';
import { preparedSlide } from '../../../shared/testing/prepared-slide';
import type { PlayerContext, PlayerFactory } from '../protocol';
import { createAudioPlayer } from './audio-player';

// The last case shows that `isPseudo` alone does not make a pad: the two pads also have a
// `padPurpose`, and one of them has no shared background.
it.each([
  ['a pad between two keys', { isPseudo: true, padPurpose: 'link', sharedBackgroundGroup: 'pads' }, true],
  ['a pad without a picture', { isPseudo: true, padPurpose: 'talk' }, true],
  ["a slideshow's slide", { isPseudo: true }, false],
] as const)('plays %s with its own player', (_, changes, isPad) => {
  const players = { pad: vi.fn<PlayerFactory>(), media: vi.fn<PlayerFactory>() };
  createAudioPlayer(players)({} as PlayerContext, preparedSlide(changes));
  expect([players.pad.mock.calls.length, players.media.mock.calls.length]).toEqual(isPad ? [1, 0] : [0, 1]);
});
