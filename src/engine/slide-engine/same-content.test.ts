/*
 * Compares one prepared song slide with a copy that differs in a single respect, and expects the
 * copy to count as the same where a player needn't be rebuilt.
 */
import { expect, it } from 'vitest';
import type { PlayableSlide, PreparedSong } from '../../shared/playback/prepared-slide';
import { preparedSlide } from '../../shared/testing/prepared-slide';
import { playsTheSame } from './same-content';

// Of a song, only the members that a case names are compared.
const song = { padLevel: 1, padKey: 'D' } as PreparedSong;

it.each<[what: string, changes: Partial<PlayableSlide>, same: boolean]>([
  ['its place', { index: 3 }, true],
  ['the Pad at End offer', { padAtEndOffered: true, padAtEndReady: true }, true],
  [
    'its connector',
    {
      transition: {
        type: 'crossfade',
        overlapDuration: 2,
        fadeInDuration: null,
        fadeOutDuration: null,
        autoPadConfig: null,
      },
    },
    true,
  ],
  ["the pad's level", { song: { ...song, padLevel: 0.2 } }, true],
  ["the pad's key", { song: { ...song, padKey: 'E' } }, false],
  ['its words', { textContent: 'Welcome' }, false],
  ['its media', { mediaUrl: 'media://other' }, false],
  ['its id', { id: 'other' }, false],
])('compares slides that differ in %s', (_, changes, same) => {
  // A row's `song` replaces the whole song, so the rows spread the shared one to differ in one
  // member. A pad level of 0.2 against 1 is blanked before comparing; the key isn't.
  expect(playsTheSame(preparedSlide({ song }), preparedSlide({ song, ...changes }))).toBe(same);
});
