import type { Accidents } from '../accidents';
import type { Workshop } from '../workshop/workshop';
import { type Asset, assetsOf, type Content, type Look, type Product } from './content';

/** The content as customers find it today: items may be withdrawn, and files replaced. */
export interface Catalogue {
  readonly content: Content;
  products(): Product[];
  /** By a product's id or a look's. */
  item(id: string): Item | null;
  /** By the id it has today, or had before it was replaced. */
  asset(id: string): Asset | null;
  /** Today's id of a file. */
  idOf(asset: Asset): string;
  /** The old id and the new one of each of these files that was replaced. */
  replaced(files: readonly Asset[]): Readonly<Record<string, string>>;
  /** What it is a file of; anybody may have one that is no product's. */
  productOf(asset: Asset): Product | null;
  /** Where anybody can fetch it. */
  address(asset: Asset): string;
  sizeOf(asset: Asset): number | null;
}

export interface Item {
  readonly product: Product;
  /** Null for a product without looks. */
  readonly look: Look | null;
  readonly files: readonly Asset[];
}

export function createCatalogue(
  content: Content,
  { origin, accidents, workshop }: { origin(): string; accidents: Accidents; workshop: Workshop },
): Catalogue {
  const assets = new Map(assetsOf(content).map((asset) => [asset.id, asset]));
  const items = new Map<string, Item>();
  for (const product of content.products) {
    items.set(product.id, { product, look: null, files: product.files });
    for (const look of product.looks) items.set(look.id, { product, look, files: look.files });
  }
  const sold = new Map([...items.values()].flatMap(({ product, files }) => files.map(({ id }) => [id, product])));
  const replacements = () => accidents.arranged('replaced');
  const isHere = (id: string) => !accidents.arranged('withdrawn').some(({ at }) => at === id);
  const idOf = ({ id }: Asset) => replacements().find(({ at }) => at === id)?.by ?? id;

  return {
    content,
    products: () => content.products.filter(({ id }) => isHere(id)),
    item(id) {
      const item = items.get(id);
      return item && isHere(id) && isHere(item.product.id) ? item : null;
    },
    asset: (id) => assets.get(replacements().find(({ by }) => by === id)?.at ?? id) ?? null,
    idOf,
    replaced: (files) =>
      Object.fromEntries(files.map((file) => [file.id, idOf(file)] as const).filter(([before, now]) => before !== now)),
    productOf: ({ id }) => sold.get(id) ?? null,
    address: ({ id, filename }) => `${origin()}/media/${id}/${encodeURIComponent(filename)}`,
    sizeOf: workshop.sizeOf,
  };
}
