import type { Material } from '../workshop/workshop';

/** All that a service has to give. Every id stands in addresses, and no two are the same. */
export interface Content {
  /** With another edition, everything is made anew. */
  readonly edition: string;
  readonly store: Store;
  readonly products: readonly Product[];
  readonly stock: readonly StockCategory[];
  /** Ids begin with `service_`. */
  readonly serviceMusic: readonly StockItem[];
  readonly includedPlaylists: readonly IncludedPlaylist[];
  /** Some of all that, which a newcomer wants at once. */
  readonly metFirst: readonly Asset[];
}

/** A file to give out, made when it is first wanted. */
export interface Asset extends Material {
  readonly title: string;
  /** With its extension. */
  readonly filename: string;
  readonly type: 'video' | 'audio' | 'image' | 'multitrack';
  readonly seconds?: number;
  readonly resolution?: string;
  readonly poster?: Asset;
  /** A short piece of it, or one that is faster to fetch. */
  readonly preview?: Asset;
}

export interface Store {
  readonly id: string;
  readonly title: string;
  readonly description: string;
  readonly thumbnail: Asset;
  readonly filters: readonly { readonly id: string; readonly title: string; readonly values: readonly string[] }[];
}

/** What is sold: a song in its looks, or files. */
export interface Product extends Look {
  /** Unix seconds. */
  readonly publishedAt: number;
  /** Of two, the higher comes first. */
  readonly popularity: number;
  readonly access: 'subscription' | 'free';
  readonly thumbnail: Asset;
  /** Values of the store's filters. */
  readonly under: readonly string[];
  readonly looks: readonly Look[];
}

/** What a product and each of its looks tell alike; a look's id begins with `var_`. */
export interface Look {
  readonly id: string;
  readonly title: string;
  readonly description: string;
  readonly files: readonly Asset[];
  readonly specifications: readonly Specification[];
}

export interface Specification {
  readonly heading: string;
  readonly value: string;
  readonly key?: string;
  readonly value_key?: string;
}

export interface StockCategory {
  readonly id: string;
  readonly title: string;
  readonly layout: 'list' | 'medium-landscape-thumbs';
  readonly items: readonly StockItem[];
}

export interface StockItem extends Asset {
  /** Unix seconds: what was fetched before is fetched anew. */
  readonly updatedAt: number;
  /** The music's key. */
  readonly key?: string;
  readonly tags?: readonly string[];
}

/** As the application reads it. */
export interface IncludedPlaylist {
  readonly default_id: string;
  readonly name: string;
  readonly data: { readonly slides: readonly object[]; readonly [member: string]: unknown };
}

/** Every file of the content once, in the order in which a newcomer meets them: what is drawn everywhere, then the Store from its top. */
export function assetsOf({ store, products, stock, serviceMusic, metFirst }: Content): Asset[] {
  const sold = products.flatMap(({ files, looks }) => [...files, ...looks.flatMap((look) => look.files)]);
  const given = [...metFirst, ...sold, ...stock.flatMap(({ items }) => items), ...serviceMusic];
  const posters = [store, ...products].map(({ thumbnail }) => thumbnail);
  const all = [...posters, ...given.map(({ poster }) => poster), ...given.flatMap((asset) => [asset.preview, asset])];
  return [...new Map(all.flatMap((asset) => (asset ? [[asset.id, asset] as const] : []))).values()];
}
