/*
 * Describes stills, films and countdowns as assets whose files come into being only when their
 * `make` is called. Every still is a link into the one folder that `drawStills` fills, whereas a
 * film is encoded by itself and a countdown is laid over the finished waves film. An asset that
 * builds on another names it in `from` and takes its path as the second argument of `make`, in the
 * same order.
 */
import { link } from 'node:fs/promises';
import { join } from 'node:path';
import type { Asset, StockItem } from '../../catalogue/content';
import type { Material } from '../../workshop/workshop';
import { FILMS } from './films/films';
import { CLOCK_FADE_SEC, makeCountdown, makeFilm } from './films/make-film';
import { type Drawing, drawStills, type SIZES, stillName } from './stills';

/** The day on which all of this came out, in Unix seconds. */
export const PUBLISHED_AT = 1_798_761_600;

/** All drawings at once: opening the browser takes longer than drawing them. */
const stills: Material = { id: 'stills', make: (path, _, signal) => drawStills(path, signal) };

/** Another asset's file, or one in its folder, under a name of its own. */
export const sameAs = (material: Material, file = ''): Pick<Asset, 'from' | 'make'> => ({
  from: [material],
  // With no `file`, `join` gives the material's own path; with one, a file inside its folder. A
  // hard link takes no second copy of the bytes, but both paths have to be on the same file
  // system.
  make: (path, [from = '']) => link(join(from, file), path),
});

const still = (name: Drawing, size: keyof typeof SIZES, title: string): Asset => ({
  id: `still-${name}-${size}`,
  title,
  filename: stillName(name, size),
  type: 'image',
  ...(size === 'full' ? { resolution: '1080p' } : {}),
  ...sameAs(stills, stillName(name, size)),
});

/**
 * Only the full size carries a resolution, so a poster has none, and its title is just the
 * drawing's name.
 */
export const poster = (name: Drawing): Asset => still(name, 'small', name);

export type FilmName = keyof typeof FILMS;

const FILM_TITLES: Readonly<Record<FilmName, { title: string; still: Drawing }>> = {
  mist: { title: 'Morning Mist', still: 'dawn' },
  water: { title: 'Evening Sea', still: 'lighthouse' },
  stars: { title: 'Stars over the Lake', still: 'quiet' },
  candles: { title: 'Four Candles', still: 'candles' },
  leaves: { title: 'Autumn Wood', still: 'autumn' },
  waves: { title: 'Waves of Colour', still: 'currents' },
};

export const film = (name: FilmName): StockItem => ({
  id: name,
  title: FILM_TITLES[name].title,
  filename: `${name}.mp4`,
  type: 'video',
  seconds: FILMS[name].seconds,
  resolution: '1080p',
  poster: poster(FILM_TITLES[name].still),
  updatedAt: PUBLISHED_AT,
  make: (path, _, signal) => makeFilm(FILMS[name], path, signal),
});

export const films = Object.keys(FILMS).map((name) => film(name as FilmName));

/** Each is drawn for itself: who asks for the short one doesn't wait for the long one. */
const countdown = (minutes: 1 | 5, title: string, id: string): StockItem => ({
  id,
  title,
  filename: `${id}.mp4`,
  type: 'video',
  seconds: minutes * 60 + CLOCK_FADE_SEC,
  resolution: '1080p',
  poster: poster(`countdown-${minutes}`),
  updatedAt: PUBLISHED_AT,
  from: [film('waves')],
  make: (path, [waves = ''], signal) => makeCountdown(minutes, waves, path, signal),
});

/**
 * The order matters: the Sunday service takes the first entry, both for its slide and for its
 * assets. That one lasts 60 + 4 = 64 seconds.
 */
export const countdowns: readonly StockItem[] = [
  countdown(1, 'One Minute to Go', 'countdown-1-minute'),
  countdown(5, 'Five Minutes to Go', 'countdown-5-minutes'),
];

/**
 * Only drawings with a title here are offered as pictures. Others, such as 'dawn' and the
 * countdown drawings, serve as posters without being listed.
 */
const STILL_TITLES: Partial<Record<Drawing, string>> = {
  arches: 'Arches',
  autumn: 'Autumn Wood',
  blossom: 'Blossom',
  candles: 'Four Candles',
  currents: 'Currents',
  easter: 'Easter Morning',
  harvest: 'Harvest',
  lighthouse: 'Lighthouse',
  meadow: 'Meadow',
  quiet: 'Quiet Lake',
  snow: 'Snow',
  star: 'Star of Bethlehem',
};

/**
 * The ids have the form `still-arches-full`, which the slideshow looks up letter by letter.
 */
export const pictures: readonly StockItem[] = Object.entries(STILL_TITLES).map(([name, title]) => ({
  ...still(name as Drawing, 'full', title),
  poster: poster(name as Drawing),
  updatedAt: PUBLISHED_AT,
}));
