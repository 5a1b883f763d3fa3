/*
 * Builds one complete service as plain data, and beside it the list of assets that the service is
 * played with. Small helpers turn a picture group, a song or a stock item into the objects that
 * the slides are made of, and the last `map` numbers the slides from 0 after the groups are
 * spread, so a group and each of its pictures take a position of their own. Songs and pictures are
 * named once in the slides and again for the asset list, so a change to one has to be made in the
 * other.
 */
import { createHash } from 'node:crypto';
import type { Asset, IncludedPlaylist, StockItem } from '../catalogue/content';
import { pads } from './music/pads';
import { serviceMusic } from './music/service-music';
import { countdowns, pictures } from './pictures/assets';
import { SCORES, type Slug } from './songs/scores';
import { backgroundOf, packIdOf, songs } from './songs/songs';

/** A service from the first person at the door to the last one out. */
export const sundayService: IncludedPlaylist = {
  default_id: 'sunday-service',
  name: 'A Sunday Service',
  data: {
    final_action: 'pause',
    total_duration_seconds: 0,
    min_app_version: { desktop: '2.0.0', ios: '2.0.0' },
    slides: [
      ...slideshow('pre', 'all', ['arches', 'meadow']),
      { slide_type: 'media', file_reference: stock(countdowns[0]) },
      { slide_type: 'background', background_color: '#4A5568', text_content: 'Good morning, and welcome' },
      song('coats-by-the-door'),
      song('lanterns-on-the-hill'),
      { slide_type: 'background', background_color: '#1A1A2E', text_content: 'Let us pray', hold_until_advanced: true },
      song('good-to-be-here'),
      ...slideshow('post', 'upbeat', ['blossom']),
    ].map((slide, position) => ({ position, ...slide })),
    transitions: [],
  },
};

/**
 * The slugs of the song slides above, in the same order. Packs and background films are both
 * picked by this list, so a song added only to the slides would leave its files out.
 */
const played: readonly Slug[] = ['coats-by-the-door', 'lanterns-on-the-hill', 'good-to-be-here'];
const packs = songs.flatMap(({ looks }) => looks.flatMap(({ files }) => files));

/** All that it is played with: what is soon made, then its films, in the order in which they are seen. */
export const ofSundayService: readonly Asset[] = [
  ...pictures.filter(({ id }) => /arches|meadow|blossom/.test(id)),
  ...packs.filter(({ id }) => played.some((slug) => id === packIdOf(slug))),
  // As the whole band plays it.
  ...serviceMusic.filter(({ id }) => id.replace('service_', '') in SCORES),
  ...pads,
  ...countdowns.slice(0, 1),
  ...played.map(backgroundOf),
];

/** Pictures that follow each other while music plays. */
function slideshow(role: 'pre' | 'post', theme: string, names: readonly string[]): object[] {
  // The group slide and its pictures are tied together by this id alone: 'pre' gives `pre-service`
  // on all of them.
  const group_id = `${role}-service`;
  const pool = { theme, piano: false, christmas: false };
  const audio = { source: 'stock_pool', file_id: null, pool, crossfade_seconds: 4, volume: null };
  const children = names.map((name) => ({
    slide_type: 'media',
    group_id,
    file_reference: stock(pictures.find(({ id }) => id === `still-${name}-full`)),
    frame_duration_seconds: 10,
  }));
  const group_config = JSON.stringify({ background: { audio } });
  return [{ slide_type: 'group', group_id, service_role: role, group_config }, ...children];
}

/**
 * A picture that `find` doesn't know arrives as undefined and becomes a null reference, so its
 * slide stays in place. The first countdown becomes `stock_countdown-1-minute` with the extension
 * `mp4`, and null as its key.
 */
function stock(item: StockItem | undefined): object | null {
  if (!item) return null;
  const { id, title, type, key = null, filename } = item;
  return {
    type: 'stock',
    file_id: `stock_${id}`,
    stock_key: key,
    title,
    media_type: type,
    extension: filename.split('.').at(-1),
  };
}

/** A song from beginning to end, as it was recorded. */
function song(slug: Slug): object {
  const sections = SCORES[slug].sections.filter(({ type }) => type !== 'start');
  // The slug is part of the text, so sections with the same id in two songs still get different
  // item ids.
  const items = sections.map(({ id }) => ({ id: uuidOf(`${slug} ${id}`), sectionId: id, padAfter: false }));
  const file = packIdOf(slug);
  const name = slug.replaceAll('-', '_');
  const slot = { songId: slug, fileId: file, arrangement: { items, groups: {}, stems: {}, master: 1 } };
  const reference = {
    type: 'store',
    access_type: 'subscription',
    product_id: `prod_${name}`,
    variant_id: `var_${name}_motion`,
    file_id: file,
  };
  // `layers` is a string of JSON, while `layer_refs` stays an object. Its key is the path to
  // `fileId` inside that JSON, and both carry the same file id.
  return { slide_type: 'song', layers: JSON.stringify({ v: 1, song: slot }), layer_refs: { 'song.fileId': reference } };
}

/**
 * The same text gives the same id each time, so building the service again changes nothing. Of the
 * 64 hex digits the first 32 are kept, in groups of 8, 4, 4, 4 and 12.
 */
function uuidOf(text: string): string {
  const digest = createHash('sha256').update(text).digest('hex');
  return digest.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*$/, '$1-$2-$3-$4-$5');
}
