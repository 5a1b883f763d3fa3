/*
 * Answers the requests for the store, its product list and a single product, none of which asks
 * who the customer is. The list is filtered and sorted anew for each request and then cut into a
 * page, so the cursor is nothing but the id of the last product shown. The ids of categories are
 * derived from the filter values by one function, used both for telling them and for reading them
 * back.
 */
import type { Catalogue } from '../catalogue/catalogue';
import type { Product } from '../catalogue/content';
import { productOnWire } from '../catalogue/wire';
import { json, notFound } from '../http/answer';
import { part } from '../http/asked';
import type { Routes } from '../http/routes';

/** The store's front, its list and its products: anybody may look at them. */
export function browsingRoutes(catalogue: Catalogue): Routes {
  const { store } = catalogue.content;
  return {
    'GET /v2/stores/:store'(asked) {
      if (part(asked, 'store') !== store.id) return notFound('store');
      const categories = store.filters.map(({ id, title, values }) => ({
        id,
        title,
        values: values.map((value) => ({ id: filterId(value), title: value })),
      }));
      const { id, title, description } = store;
      const thumbnail = catalogue.address(store.thumbnail);
      const sorts = { sort_options: SORT_OPTIONS, default_sort: 'latest' };
      return json({ store: { id, title, description, thumbnail, categories, ...sorts } });
    },

    'GET /v2/stores/:store/products'(asked) {
      if (part(asked, 'store') !== store.id) return notFound('store');
      // An absent, zero or unreadable limit becomes 24, and a negative one becomes 1.
      const limit = Math.max(1, Number(asked.query.get('limit')) || 24);
      const found = findProducts(catalogue, asked.query);
      // An unknown or absent cursor gives -1 + 1 = 0, the first page. A cursor found at index 4
      // starts the page at 5. The type and filters must stay the same from page to page, or the
      // position means something else.
      const from = found.findIndex(({ id }) => id === asked.query.get('starting_after')) + 1;
      const page = found.slice(from, from + limit);
      const products = page.map(({ id, title, thumbnail, publishedAt }) => ({
        id,
        title,
        thumbnail: catalogue.address(thumbnail),
        published_at: publishedAt,
      }));
      // An empty page has no last product, so its cursor is null.
      const pagination = {
        has_more: from + limit < found.length,
        cursors: { starting_after: page.at(-1)?.id ?? null },
      };
      return json({ products, pagination });
    },

    'GET /v2/stores/:store/products/:product'(asked) {
      const product = catalogue.products().find(({ id }) => id === part(asked, 'product'));
      if (part(asked, 'store') !== store.id || !product) return notFound('product');
      return json({ product: productOnWire(product, catalogue) });
    },
  };
}

const SORT_OPTIONS = [
  { value: 'latest', label: 'Latest' },
  { value: 'popular', label: 'Popular' },
  { value: 'az', label: 'A-Z' },
];

/**
 * The keys are the values offered in SORT_OPTIONS; a new option needs its order here, as an
 * unknown one falls back to the latest.
 */
const ORDERS: Readonly<Record<string, (a: Product, b: Product) => number>> = {
  latest: (a, b) => b.publishedAt - a.publishedAt,
  popular: (a, b) => b.popularity - a.popularity,
  az: (a, b) => a.title.localeCompare(b.title, 'en-GB'),
};

/**
 * Values that differ only in capitals, or in space against hyphen, would share an id.
 */
const filterId = (value: string): string => value.toLowerCase().replaceAll(' ', '-');

/** Of each filter that has values chosen, a product must be under one of them. */
function findProducts(catalogue: Catalogue, query: URLSearchParams): Product[] {
  const chosen = (query.get('category') ?? '').split(',').filter(Boolean);
  // Values within one filter widen the choice and different filters narrow it. A filter with
  // nothing chosen is dropped, since no product could be under one of no values.
  const groups = catalogue.content.store.filters
    .map(({ values }) => values.filter((value) => chosen.includes(filterId(value))))
    .filter((values) => values.length > 0);
  // Each word must occur somewhere in the title or description, in any order and also inside a
  // longer word.
  const words = (query.get('search') ?? '').toLowerCase().split(/\s+/);
  // Filtering makes a new array, so the sort at the end doesn't reorder the catalogue's own.
  return catalogue
    .products()
    .filter(({ under }) => groups.every((values) => values.some((value) => under.includes(value))))
    .filter(({ title, description }) => words.every((word) => `${title} ${description}`.toLowerCase().includes(word)))
    .sort(ORDERS[query.get('type') ?? ''] ?? ORDERS.latest);
}
