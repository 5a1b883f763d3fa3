import type { BrowseQuery } from '../ipc/catalogue';

/** What a list of the store's products is asked for. */
export interface ListQuery {
  readonly search: string;
  /** The chosen values of all categories, in the order in which they were chosen. */
  readonly categories: readonly string[];
  readonly sort: string;
}

const PAGE = 24;

/** The order that every list begins in. */
export const LATEST = 'latest';
export const FIRST_QUERY: ListQuery = { search: '', categories: [], sort: LATEST };

/** One page, from a cursor on. The first one of all is asked for before the Store's own code is there. */
export const pageOf = (
  storeId: string,
  { search, categories, sort }: ListQuery = FIRST_QUERY,
  cursor: string | null = null,
): BrowseQuery => ({ storeId, limit: PAGE, cursor, search, categories, sort });
