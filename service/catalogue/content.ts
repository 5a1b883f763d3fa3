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

/** Every file of the content once. */
export function assetsOf({ store, products, stock, serviceMusic }: Content): Asset[] {
  const files = products.flatMap(({ files, looks }) => [...files, ...looks.flatMap((look) => look.files)]);
  const items = [...stock.flatMap((category) => category.items), ...serviceMusic];
  const given = [...files, ...items];
  const posters = [
    store.thumbnail,
    ...products.map(({ thumbnail }) => thumbnail),
    ...given.map(({ poster }) => poster),
  ];
  const all = [...posters, ...given, ...given.map(({ preview }) => preview)];
  return [...new Map(all.flatMap((asset) => (asset ? [[asset.id, asset] as const] : []))).values()];
}
