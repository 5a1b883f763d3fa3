/// <reference path="../assets.d.ts" />
import { writeFile } from 'node:fs/promises';
import type { Asset, Content, StockItem } from '../catalogue/content';
import type { Score } from '../content/songs/score';
import clip from './clip.mp4?inline';
import picture from './picture.jpg?inline';
import { tinySong } from './tiny-song';
import sound from './tone.m4a?inline';

/** Ten seconds long, and everything that a song has. */
export const firstLight: Score = {
  title: 'First Light',
  writers: ['Ada Fenwick'],
  about: 'A song for trying things out.',
  key: 'G',
  bpm: 120,
  time: '4/4',
  sections: [
    { id: 'start', type: 'start', label: 'Start', bars: 1 },
    { id: 'intro', type: 'intro', label: 'Intro', chords: 'G' },
    { id: 'verse-1', type: 'verse', label: 'Verse 1', theme: 'verse' },
    { id: 'chorus', type: 'chorus', label: 'Chorus', theme: 'chorus' },
    { id: 'end', type: 'end', label: 'End', bars: 0 },
  ],
  themes: {
    verse: { chords: 'G', tune: ['1 G4 A4 B4 G4'], words: ['[G]First light is here'] },
    chorus: {
      chords: 'C | D',
      tune: ['1 C5 B4 A4 G4', '@4 1 A4 A4 2 B4'],
      words: ['[C]Good mor-ning, all', '(good [D]mor-ning)'],
    },
  },
  patterns: {},
};

/**
 * Takes a file that is inlined as a data address and gives the function that writes it. What
 * follows the comma is the base64 text: `data:audio/mp4;base64,AAAA` becomes three bytes. That
 * text can't hold a comma itself, so the second piece is all of it. An address without a comma
 * writes an empty file instead of failing. Decoding waits until the file is made.
 */
const of = (address: string) => (path: string) => writeFile(path, Buffer.from(address.split(',')[1] ?? '', 'base64'));
/**
 * All three parts of the song share this one material. The workshop keeps things by id, so it is
 * made once and its path is handed over three times.
 */
const tone = { id: 'tone', make: of(sound) };
/**
 * The one picture for the store, the products, the films and the sounds. Being of type `image`, it
 * is granted without a wish for playback reports.
 */
const poster: Asset = { id: 'poster', title: 'Poster', filename: 'poster.jpg', type: 'image', make: of(picture) };
/**
 * What the films have in common. It lacks `id` and `title`, which each film adds for itself: the
 * workshop names files by id, so two films with one id would share one file. `as const` keeps
 * `video` a literal type, which the spread into an `Asset` needs.
 */
const film = { filename: 'film.mp4', type: 'video', seconds: 3, resolution: '180p', poster, make: of(clip) } as const;
/**
 * Stands as the `preview` of the other films and has none of its own.
 */
const preview: Asset = { ...film, id: 'preview', title: 'Preview' };

/**
 * Fixed rather than read from the clock, so the content is the same on every run. The countdown
 * lies 86_400 below it, which makes the song the newer of the two products.
 */
const publishedAt = 1_798_761_600;
/**
 * The song names its `background` by the id `morning`, which is given to a film built here; the
 * two have to change together.
 */
const stockFilm = (id: string, title: string): StockItem => ({ ...film, id, title, preview, updatedAt: publishedAt });
/**
 * The file name follows from the id: `pad-g` gives `pad-g.m4a`. It borrows the `make` of `tone`
 * but doesn't list it in `from`, so each sound is written as its own copy under its own id and
 * waits for no other material.
 */
const stockSound = (id: string, title: string, key: string, tags: readonly string[] = []): StockItem => ({
  id,
  title,
  filename: `${id}.m4a`,
  type: 'audio',
  seconds: 10,
  poster,
  key,
  tags,
  updatedAt: publishedAt,
  make: tone.make,
});

/** A little of everything, there at once. */
export const tinyContent: Content = {
  edition: 'tiny',
  store: {
    id: 'store_lumaret',
    title: 'Lumaret Songs',
    description: 'Songs and media for your services.',
    thumbnail: poster,
    filters: [{ id: 'season', title: 'Season', values: ['All year', 'Easter'] }],
  },
  products: [
    tinySong({
      id: 'first-light',
      background: 'morning',
      score: firstLight,
      publishedAt,
      popularity: 2,
      under: ['All year'],
      thumbnail: poster,
      sounds: { vocals: tone, piano: tone, drums: tone },
      films: {
        motion: { ...film, id: 'first-light-motion', title: firstLight.title, preview },
        standard: { ...film, id: 'first-light-plain', title: firstLight.title, preview },
      },
    }),
    {
      id: 'prod_countdown',
      title: 'Three Seconds to Go',
      description: 'For services that begin soon.',
      publishedAt: publishedAt - 86_400,
      popularity: 1,
      access: 'free',
      thumbnail: poster,
      under: ['Easter'],
      files: [{ ...film, id: 'countdown', title: 'Countdown', preview }],
      specifications: [],
      looks: [],
    },
  ],
  stock: [
    {
      id: 'motion_backgrounds',
      title: 'Motion Backgrounds',
      layout: 'medium-landscape-thumbs',
      items: [stockFilm('morning', 'Morning')],
    },
    {
      id: 'pads',
      title: 'Pads',
      layout: 'list',
      items: [stockSound('pad-g', 'Pad in G', 'G'), stockSound('pad-a', 'Pad in A', 'A')],
    },
  ],
  serviceMusic: [
    stockSound('service_first-light', 'First Light', 'G', ['upbeat']),
    stockSound('service_first-light-piano', 'First Light (Piano)', 'G', ['upbeat', 'piano']),
  ],
  includedPlaylists: [
    {
      default_id: 'welcome',
      name: 'Welcome',
      data: {
        slides: [{ position: 0, slide_type: 'background', background_color: '#205ca0', text_content: 'Welcome' }],
      },
    },
  ],
  metFirst: [],
};
