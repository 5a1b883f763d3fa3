import { resolveAliasId } from '../../../shared/files/file-aliases';
import { type Log, reasonOf } from '../../../shared/log';
import { statusOfRejection } from '../../../shared/network/problem-detail';
import { type AccessAnswer, NO_ITEM_ACCESS } from '../../../shared/store/item-access';
import type { ItemContent } from '../../../shared/store/item-content';
import { isItemGone } from '../../../shared/store/refusals';
import { textOrNull } from '../../../shared/values/json';
import { grantOf, type ItemReads } from '../store-item';
import type { RowItem } from './file-rows';

export interface StoreItemRequest<Reference> {
  readonly playlistId: string;
  /** The variant's id, else the product's. */
  readonly itemId: string;
  readonly productId: string;
  readonly variantId: string | null;
  /** The word by which the account held it. */
  readonly accessType: string | null;
  readonly refs: readonly Reference[];
  /** Only what shows the item is fetched. */
  readonly hydrateOnly: boolean;
}

/** A request, with what the service says of its item. */
export interface Pull<Reference> {
  readonly request: StoreItemRequest<Reference>;
  /** Those that name a file, by its present id. */
  readonly named: readonly { readonly ref: Reference; readonly fileId: string }[];
  readonly content: ItemContent | null;
  /** The store no longer has the item. */
  readonly isGone: boolean;
  readonly access: AccessAnswer;
  readonly rowItem: RowItem;
}

export interface PullReaderPorts extends ItemReads {
  readonly aliases: { apply(aliases: unknown, options: { readonly source: string }): Promise<unknown> };
  readonly log: Log;
}

/** Asks the service for a request's item. It never fails: what isn't answered counts as not had. */
export function createPullReader<Reference extends Readonly<Record<string, unknown>>>({
  content,
  access,
  aliases,
  log,
}: PullReaderPorts): (request: StoreItemRequest<Reference>) => Promise<Pull<Reference>> {
  async function readContent(itemId: string): Promise<Pick<Pull<Reference>, 'content' | 'isGone'>> {
    try {
      return { content: await content.fetchContent(itemId), isGone: false };
    } catch (failure) {
      log.warn('store.queue.content-failed', { itemId, status: statusOfRejection(failure) });
      return { content: null, isGone: isItemGone(failure) };
    }
  }

  function readAccess(itemId: string): Promise<AccessAnswer> {
    return access.checkAccess(itemId, { skipCache: true }).catch((failure) => {
      log.warn('store.queue.access-failed', { itemId, reason: reasonOf(failure) });
      // It says no, but isn't the service's refusal.
      return NO_ITEM_ACCESS;
    });
  }

  return async (request) => {
    const { itemId, productId, variantId, accessType, refs } = request;
    const [item, answer] = await Promise.all([readContent(itemId), readAccess(itemId)]);
    const replaced = item.content?.file_aliases;
    // Before anything is judged: under its old id, a replaced file looks withdrawn.
    if (replaced) await aliases.apply(replaced, { source: 'cloud-pull' });
    const named = refs.flatMap((ref) => {
      const wanted = textOrNull(ref.file_id);
      if (wanted === null) return [];
      const fileId = resolveAliasId(replaced, wanted);
      return { ref: { ...ref, file_id: fileId }, fileId };
    });
    const rowItem = { productId, variantId, grant: grantOf(answer, accessType), content: item.content };
    return { request, named, ...item, access: answer, rowItem };
  };
}
