/*
 * Makes a store product out of each written song. A score is laid out on its beats, and that one
 * layout feeds the recording, the lyric cards, the manifest and the films. Nothing is rendered
 * here: assets and materials carry make functions and name in from what they are built of, so the
 * packs and films of a song share one recording.
 */
import { join } from 'node:path';
import type { SongPackage } from '../../../src/shared/songs/package/manifest';
import type { Asset, Product } from '../../catalogue/content';
import type { Material } from '../../workshop/workshop';
import { type FilmName, film, PUBLISHED_AT, poster } from '../pictures/assets';
import type { Drawing } from '../pictures/stills';
import { cardsOf } from './film/cards';
import { drawCards } from './film/draw-cards';
import { makeSongFilm } from './film/make-song-film';
import { manifestOf } from './manifest';
import { audioOf } from './mixer';
import { writeFullPack, writeStandardPack } from './packages';
import { songProduct } from './product';
import { MIX, recordSong } from './recording/record-song';
import { layOut, type Score } from './score';
import { SCORES, type Slug } from './scores';

interface Shown {
  readonly film: FilmName;
  readonly still: Drawing;
  readonly under: readonly string[];
}

/** What each song is shown with, the newest first. */
const SHOWN: Readonly<Record<Slug, Shown>> = {
  'lanterns-on-the-hill': { film: 'candles', still: 'candles', under: ['Advent', 'Light', 'Hope'] },
  'coats-by-the-door': { film: 'waves', still: 'arches', under: ['All year', 'Welcome'] },
  'let-the-day-go-down': { film: 'water', still: 'lighthouse', under: ['All year', 'Evening', 'Rest'] },
  'enough-to-go-round': { film: 'leaves', still: 'harvest', under: ['Harvest', 'Thanksgiving'] },
  'winter-has-a-door': { film: 'stars', still: 'snow', under: ['Christmas', 'Hope'] },
  'good-to-be-here': { film: 'mist', still: 'meadow', under: ['All year', 'Welcome', 'Thanksgiving'] },
};

const STANDARD_COLOUR = '0x205ca0';

/**
 * This runs on import, and layOut throws when a line's syllables and notes do not match, so such a
 * score keeps the module from loading. The place in SHOWN is passed on as the song's age.
 */
export const songs: readonly Product[] = Object.entries(SHOWN).map(([slug, shown], at) =>
  productOf(slug as Slug, shown, at),
);

export const backgroundOf = (slug: Slug): Asset => film(SHOWN[slug].film);

/**
 * Has to equal the id that pack gives the standard kind in productOf.
 */
export const packIdOf = (slug: Slug): string => `${slug}-standard`;

export function manifestFor(slug: Slug): SongPackage {
  const song = layOut(SCORES[slug]);
  return manifestOf(song, { id: slug, background: SHOWN[slug].film, audio: audioOf(song) });
}

/**
 * The place sets two values below. Each step back is a week: the third song, at 2, is dated
 * 1,209,600 seconds before the first. Popularity is (at * 5) % 7, which gives the six songs 0, 5,
 * 3, 1, 6 and 4, all different.
 */
function productOf(slug: Slug, { film: background, still, under }: Shown, at: number): Product {
  const score: Score = SCORES[slug];
  const song = layOut(score);
  const picture = poster(still);
  // Its path is a folder, which recordSong fills; the packs and films pick their files out of it
  // by name.
  const recording: Material = {
    id: `${slug}-recording`,
    make: (path, _, signal) => recordSong(song, path, signal),
  };
  const cards: Material = {
    id: `${slug}-cards`,
    make: (path, _, signal) => drawCards(cardsOf(song), path, signal),
  };
  const shared = { title: score.title, seconds: song.seconds, poster: picture };

  const manifest = manifestFor(slug);
  // Either list may be absent from the manifest. The names must match files that recordSong
  // writes, since each is looked up below as that name with .m4a in the recording's folder.
  const members = [...(manifest.audio.coreTier ?? []), ...(manifest.audio.fullStems ?? [])].map(({ file }) => file);
  const pack = (kind: 'standard' | 'full', write: typeof writeStandardPack): Asset => ({
    ...shared,
    id: `${slug}-${kind}`,
    filename: `${slug}-${kind}.zip`,
    type: 'multitrack',
    from: [recording],
    // Both kinds get the same table of files; the writer passed in makes the difference between
    // them.
    make: (path, [folder = '']) =>
      write(path, manifest, Object.fromEntries(members.map((file) => [file, join(folder, `${file}.m4a`)]))),
  });

  const words = { ...shared, filename: `${slug}.mp4`, type: 'video' } as const;
  /** Its first chorus. */
  const chorus = song.sections.find(({ type }) => type === 'chorus')?.beat ?? 0;
  // This short piece is also the preview of both whole films.
  const clip: Asset = {
    ...words,
    id: `${slug}-clip`,
    seconds: 20,
    resolution: '360p',
    from: [cards, recording],
    // The paths arrive in the order of from, here cards and then recording, so the two lists must
    // be changed together.
    make: (path, [drawn = '', sound = ''], signal) => {
      // Starts two seconds ahead of the chorus, but not before the recording: a chorus at second
      // 16 gives 14, one at second 1 gives 0. A song without a chorus uses beat 0.
      const part = { from: Math.max(0, song.secondOf(chorus) - 2), seconds: 20, height: 360 };
      const behind = { colour: STANDARD_COLOUR };
      return makeSongFilm({ song, cards: drawn, sound: mixIn(sound), behind, ...part }, path, signal);
    },
  };
  const whole = { from: 0, seconds: song.seconds, height: 720 };
  const films = {
    motion: {
      ...words,
      id: `${slug}-motion`,
      resolution: '720p',
      preview: clip,
      from: [cards, recording, film(background)],
      // Here a third path follows, the background film, which takes the place of the plain colour.
      make: (path, [drawn = '', sound = '', behind = ''], signal) =>
        makeSongFilm({ song, cards: drawn, sound: mixIn(sound), behind: { film: behind }, ...whole }, path, signal),
    },
    standard: {
      ...words,
      id: `${slug}-plain`,
      filename: `${slug}-plain.mp4`,
      resolution: '720p',
      preview: clip,
      from: [cards, recording],
      make: (path, [drawn = '', sound = ''], signal) => {
        const behind = { colour: STANDARD_COLOUR };
        return makeSongFilm({ song, cards: drawn, sound: mixIn(sound), behind, ...whole }, path, signal);
      },
    },
  } satisfies Readonly<Record<string, Asset>>;

  // Only the product and its looks get underscores in their ids, as in prod_good_to_be_here; the
  // assets keep the hyphens.
  return songProduct({
    slug: slug.replaceAll('-', '_'),
    score,
    publishedAt: PUBLISHED_AT - at * 7 * 86_400,
    popularity: (at * 5) % 7,
    under,
    thumbnail: picture,
    packs: [pack('standard', writeStandardPack), pack('full', writeFullPack)],
    films,
  });
}

/**
 * The same name under which recordSong stores the mix.
 */
const mixIn = (folder: string): string => join(folder, `${MIX}.m4a`);
