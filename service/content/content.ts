/*
 * Puts together the one content object that the catalogue serves, from songs, pictures, films and
 * music made in other modules. Countdowns and pictures appear twice: as stock, and as files of
 * free products under ids of their own, because no two ids may be the same. Everything is computed
 * once, when the module loads.
 */
import type { Asset, Content, Product } from '../catalogue/content';
import { ofSundayService, sundayService } from './included-playlist';
import { pads } from './music/pads';
import { quietMusic, serviceMusic } from './music/service-music';
import { countdowns, films, PUBLISHED_AT, pictures, poster, sameAs } from './pictures/assets';
import { songs } from './songs/songs';

/** An asset of the stock as a file of a product. */
const sold = (asset: Asset): Asset => ({ ...asset, ...sameAs(asset), id: `${asset.id}-file` });

/**
 * What the free products have in common, spread first into each. As const keeps 'free' a literal,
 * as Product demands; with popularity 0, anything more popular comes before them.
 */
const shared = { access: 'free', specifications: [], looks: [], popularity: 0 } as const;

/**
 * Their dates lie 50 and 60 days before PUBLISHED_AT, counted in seconds.
 */
const freeProducts: readonly Product[] = [
  {
    ...shared,
    id: 'prod_countdowns',
    title: 'Five Minutes to Go',
    description: 'Large figures over slow waves, so that everybody is seated in time.',
    publishedAt: PUBLISHED_AT - 50 * 86_400,
    thumbnail: poster('countdown-5'),
    under: ['All year', 'Welcome'],
    files: countdowns.map(sold),
  },
  {
    ...shared,
    id: 'prod_seasons',
    title: 'The Four Seasons',
    description: 'A picture for each season, with room for words.',
    publishedAt: PUBLISHED_AT - 60 * 86_400,
    thumbnail: poster('blossom'),
    under: ['All year'],
    files: pictures.filter(({ id }) => /blossom|meadow|autumn|snow/.test(id)).map(sold),
  },
];

const products = [...songs, ...freeProducts];
/**
 * Written out by hand to keep this order in the filter.
 */
const seasons = ['Advent', 'Christmas', 'Harvest', 'All year'];
/**
 * Every value of a product that isn't a season becomes a theme, once and in alphabetical order: of
 * 'All year' and 'Welcome' only 'Welcome' stays. A new season must therefore be added above, or it
 * turns up among the themes.
 */
const themes = [...new Set(products.flatMap(({ under }) => under))].filter((value) => !seasons.includes(value)).sort();

/** Everything that was written, drawn and played for this store. */
export const content: Content = {
  edition: '2',
  store: {
    id: 'store_lumaret',
    title: 'Lumaret Songs',
    description: 'Songs with every part on its own fader.',
    thumbnail: poster('dawn'),
    filters: [
      { id: 'season', title: 'Season', values: seasons },
      { id: 'theme', title: 'Theme', values: themes },
    ],
  },
  products,
  stock: [
    { id: 'motion_backgrounds', title: 'Motion Backgrounds', layout: 'medium-landscape-thumbs', items: films },
    { id: 'static_backgrounds', title: 'Static Backgrounds', layout: 'medium-landscape-thumbs', items: pictures },
    { id: 'countdowns', title: 'Countdowns', layout: 'medium-landscape-thumbs', items: countdowns },
    { id: 'pads', title: 'Pads', layout: 'list', items: pads },
    { id: 'reflective_instrumental_music', title: 'Reflective Instrumental Music', layout: 'list', items: quietMusic },
  ],
  serviceMusic,
  includedPlaylists: [sundayService],
  metFirst: ofSundayService,
};
