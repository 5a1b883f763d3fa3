import { contentFromWire, type ItemContent } from '../../shared/store/item-content';

/** Reads what an item holds; rejects with the request's failure, or for an answer that doesn't say. */
export const createContentFetcher = ({ api }: { readonly api: { request(path: string): Promise<unknown> } }) => ({
  fetchContent: async (itemId: string): Promise<ItemContent> =>
    contentFromWire(await api.request(`/v2/me/content/${encodeURIComponent(itemId)}`)),
});
