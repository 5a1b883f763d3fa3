import { link } from 'node:fs/promises';
import { join } from 'node:path';
import type { Asset, StockItem } from '../../catalogue/content';
import type { Material } from '../../workshop/workshop';
import { FILMS } from './films/films';
import { CLOCK_FADE_SEC, cutLastMinute, makeCountdown, makeFilm } from './films/make-film';
import { type Drawing, drawStills, type SIZES, stillName } from './stills';

/** The day on which all of this came out, in Unix seconds. */
export const PUBLISHED_AT = 1_798_761_600;

/** All drawings at once: opening the browser takes longer than drawing them. */
const stills: Material = { id: 'stills', effort: 1, make: (path, _, signal) => drawStills(path, signal) };

/** Another asset's file, or one in its folder, under a name of its own. */
export const sameAs = (material: Material, file = ''): Pick<Asset, 'from' | 'make' | 'effort'> => ({
  from: [material],
  effort: material.effort ?? 0,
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
  effort: 30,
  make: (path, _, signal) => makeFilm(FILMS[name], path, signal),
});

export const films = Object.keys(FILMS).map((name) => film(name as FilmName));

const fiveMinutes: StockItem = {
  id: 'countdown-5-minutes',
  title: 'Five Minutes to Go',
  filename: 'countdown-5-minutes.mp4',
  type: 'video',
  seconds: 300 + CLOCK_FADE_SEC,
  resolution: '1080p',
  poster: poster('countdown-5'),
  updatedAt: PUBLISHED_AT,
  from: [film('waves')],
  effort: 120,
  make: (path, [waves = ''], signal) => makeCountdown(5, waves, path, signal),
};

export const countdowns: readonly StockItem[] = [
  {
    ...fiveMinutes,
    id: 'countdown-1-minute',
    title: 'One Minute to Go',
    filename: 'countdown-1-minute.mp4',
    seconds: 60 + CLOCK_FADE_SEC,
    poster: poster('countdown-1'),
    from: [fiveMinutes],
    make: (path, [film = ''], signal) => cutLastMinute(5, film, path, signal),
  },
  fiveMinutes,
];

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

export const pictures: readonly StockItem[] = Object.entries(STILL_TITLES).map(([name, title]) => ({
  ...still(name as Drawing, 'full', title),
  poster: poster(name as Drawing),
  updatedAt: PUBLISHED_AT,
}));
