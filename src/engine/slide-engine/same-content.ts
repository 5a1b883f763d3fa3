import type { PreparedSlide } from '../../shared/playback/prepared-slide';

/**
 * Whether a player that was built for one of the slides shows the other one too. A slide's place, its connector and the
 * Pad at End offer don't concern a player, and it hears of the pad's level by itself.
 */
export function playsTheSame(a: PreparedSlide, b: PreparedSlide): boolean {
  return a.id === b.id && contentOf(a) === contentOf(b);
}

function contentOf({ index, transition, padAtEndOffered, padAtEndReady, song, ...content }: PreparedSlide): string {
  return JSON.stringify([content, song && { ...song, padLevel: null }]);
}
