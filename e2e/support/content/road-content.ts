/*
 * Describes a store whose media can be told apart by colour and pitch. Small makers build on each
 * other: media wraps the making of one file, sound and film choose what is in it, and stock, pad
 * and song dress the result for the catalogue. roadContent lays these over tinyContent, replacing
 * its edition, products, stock and service music. Loading this makes no media here; a file comes
 * about when its make is called.
 */
import { rename } from 'node:fs/promises';
import type { Asset, Content, StockItem } from '../../../service/catalogue/content';
import { firstLight, tinyContent } from '../../../service/tiny/tiny-content';
import { tinySong } from '../../../service/tiny/tiny-song';
import type { Material } from '../../../service/workshop/workshop';
import { makeRoadMedia, type RoadMedia } from './road-media';

/** What each thing from the store looks like in the room, or sounds like in hertz; no two are the same. */
export const SHOWN = { countdown: '#ff0000', morning: '#00a000', plain: '#808000' };
export const SOUNDS = {
  countdown: 400,
  vocals: 300,
  piano: 500,
  drums: 900,
  otherSong: 650,
  padG: 750,
  padA: 1100,
  padD: 1500,
  music: 1300,
};

const media = (name: string, what: RoadMedia): Material => ({
  id: name,
  async make(path) {
    // The file is made beside its final place, under a name that keeps its ending, such as
    // ‘-vocals.m4a’. Renamed only when finished, it is never at path half made.
    const named = `${path}-${name}`;
    await makeRoadMedia(named, what);
    await rename(named, path);
  },
});

/**
 * The default of 16 seconds is also what the pads and the service music state as their length, so
 * these have to change together.
 */
const sound = (name: string, hertz: number, seconds = 16) => media(`${name}.m4a`, { hertz, seconds });

function film(id: string, title: string, colour: string, { hertz, seconds }: Pick<RoadMedia, 'hertz' | 'seconds'>) {
  // Without a pitch the key is left out, not set to undefined. The poster is declared further
  // down, so film can't be called before that line has run.
  const { make } = media(`${id}.mp4`, { colours: [colour], ...(hertz && { hertz }), seconds: seconds ?? 1 });
  return { id, title, filename: `${id}.mp4`, type: 'video', seconds: seconds ?? 1, poster, make } as const;
}

const { thumbnail: poster } = tinyContent.store;
const publishedAt = 1_798_761_600;
const stock = (asset: Asset): StockItem => ({ ...asset, updatedAt: publishedAt });
/**
 * The key runs through all the names: ‘G’ gives the id pad-G, the title ‘Pad in G’ and the file
 * pad-G.m4a.
 */
const pad = (key: string, hertz: number): StockItem => ({
  ...stock({
    id: `pad-${key}`,
    title: `Pad in ${key}`,
    filename: `pad-${key}.m4a`,
    type: 'audio',
    poster,
    make: sound(`pad-${key}`, hertz).make,
  }),
  seconds: 16,
  key,
});

function song(id: string, title: string, key: string, sounds: Parameters<typeof tinySong>[0]['sounds']) {
  // The motion film has the colour of the stock background ‘morning’ and the standard one has its
  // own, so the picture tells which of them is shown.
  const films = {
    motion: film(`${id}-motion`, title, SHOWN.morning, { seconds: 3 }),
    standard: film(`${id}-plain`, title, SHOWN.plain, { seconds: 3 }),
  };
  // Long enough for a press before each section's end.
  const score = { ...firstLight, title, key, bpm: 80 };
  return tinySong({
    id,
    score,
    background: 'morning',
    publishedAt,
    popularity: 2,
    under: [],
    thumbnail: poster,
    sounds,
    films,
  });
}

/**
 * One tone does for all three parts: this song only has to differ from First Light, whose parts
 * have a pitch each.
 */
const other = sound('other', SOUNDS.otherSong);

/** What a church needs for one service. */
export const roadContent: Content = {
  ...tinyContent,
  edition: 'road',
  products: [
    song('first-light', 'First Light', 'G', {
      vocals: sound('vocals', SOUNDS.vocals),
      piano: sound('piano', SOUNDS.piano),
      drums: sound('drums', SOUNDS.drums),
    }),
    song('evening-star', 'Evening Star', 'D', { vocals: other, piano: other, drums: other }),
    {
      id: 'prod_countdown',
      title: 'Five Seconds to Go',
      description: 'For services that begin soon.',
      publishedAt: publishedAt - 86_400,
      popularity: 1,
      access: 'free',
      thumbnail: poster,
      under: [],
      files: [film('countdown', 'Countdown', SHOWN.countdown, { hertz: SOUNDS.countdown, seconds: 5 })],
      specifications: [],
      looks: [],
    },
  ],
  stock: [
    {
      id: 'motion_backgrounds',
      title: 'Motion Backgrounds',
      layout: 'medium-landscape-thumbs',
      items: [stock(film('morning', 'Morning', SHOWN.morning, { seconds: 3 }))],
    },
    {
      id: 'pads',
      title: 'Pads',
      layout: 'list',
      items: [pad('G', SOUNDS.padG), pad('A', SOUNDS.padA), pad('D', SOUNDS.padD)],
    },
  ],
  serviceMusic: [
    {
      ...stock({
        id: 'service_music',
        title: 'First Light',
        filename: 'music.m4a',
        type: 'audio',
        poster,
        make: sound('music', SOUNDS.music).make,
      }),
      seconds: 16,
      key: 'G',
      tags: ['upbeat'],
    },
  ],
};
