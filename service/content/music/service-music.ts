/*
 * Turns a table of songs, ways of playing and keys into stock audio items. Each row's score is
 * arranged, moved into its key and laid out as soon as the module loads, because the item needs
 * its length; the recording itself waits until `make` is called. The ambient tracks are then
 * listed a second time under ids of their own, sharing the files of the first.
 */
import type { StockItem } from '../../catalogue/content';
import { PUBLISHED_AT, poster, sameAs } from '../pictures/assets';
import type { Drawing } from '../pictures/stills';
import { recordMix } from '../songs/recording/record-song';
import { layOut } from '../songs/score';
import { SCORES, type Slug } from '../songs/scores';
import { ARRANGEMENTS, inKey } from './arrangements';
import type { PadKey } from './keys';

/** One track: a song, how it is played, and its mood. */
type Track = readonly [Slug, keyof typeof ARRANGEMENTS, PadKey, ...('upbeat' | 'reflective')[]];

/** Enough for every choice that the application offers to have something in it. */
const TRACKS: readonly Track[] = [
  ['lanterns-on-the-hill', 'band', 'G'],
  ['winter-has-a-door', 'band', 'G'],
  ['coats-by-the-door', 'band', 'Bb', 'upbeat'],
  ['enough-to-go-round', 'band', 'C', 'upbeat'],
  ['let-the-day-go-down', 'band', 'F', 'reflective'],
  ['good-to-be-here', 'band', 'A', 'reflective'],
  ['winter-has-a-door', 'piano', 'F'],
  ['coats-by-the-door', 'piano', 'C', 'upbeat'],
  ['enough-to-go-round', 'piano', 'D', 'upbeat'],
  ['let-the-day-go-down', 'piano', 'Eb', 'reflective'],
  ['good-to-be-here', 'piano', 'G', 'reflective'],
  ['enough-to-go-round', 'christmas', 'D', 'upbeat'],
  ['winter-has-a-door', 'christmas', 'F', 'reflective'],
  ['coats-by-the-door', 'christmas-piano', 'A', 'upbeat'],
  ['lanterns-on-the-hill', 'christmas-piano', 'D', 'reflective'],
  ['lanterns-on-the-hill', 'ambient', 'E'],
  ['let-the-day-go-down', 'ambient', 'C'],
  ['good-to-be-here', 'ambient', 'D'],
];

export const serviceMusic: readonly StockItem[] = TRACKS.map(([slug, how, key, ...mood]) => {
  const { arrange, parts, tags, called } = ARRANGEMENTS[how];
  // `inKey` counts its steps from the score's own key, which the arrangements leave as it is, so
  // the arranged score can be moved just like the original.
  const score = inKey(arrange(SCORES[slug]), key);
  const song = layOut(score);
  // A band track keeps the bare slug, and `ofSundayService` finds band tracks by exactly that.
  // 'coats-by-the-door' for piano becomes `service_coats-by-the-door-piano`, which is no slug.
  const name = how === 'band' ? slug : `${slug}-${how}`;
  return {
    id: `service_${name}`,
    title: called ? `${score.title} (${called})` : score.title,
    filename: `${name}.m4a`,
    type: 'audio',
    seconds: song.seconds,
    key,
    tags: [...mood, ...tags],
    poster: poster(pictureOf(tags, mood)),
    updatedAt: PUBLISHED_AT,
    make: (path, _, signal) => recordMix(song, parts(score), path, signal),
  };
});

/**
 * The tags are asked before the mood, so an upbeat Christmas track still gets the star. A track
 * without a mood falls through to 'dawn'.
 */
function pictureOf(tags: readonly string[], [mood]: readonly string[]): Drawing {
  if (tags.includes('christmas')) return 'star';
  if (tags.includes('ambient')) return 'quiet';
  return mood === 'upbeat' ? 'meadow' : 'dawn';
}

/** The quiet ones can be chosen one by one, too. */
export const quietMusic: readonly StockItem[] = serviceMusic
  .filter(({ tags }) => tags?.includes('ambient'))
  .map((track) => ({ ...track, ...sameAs(track), id: track.id.replace('service_', 'quiet-'), tags: [] }));
