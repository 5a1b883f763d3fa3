/*
 * Picks the rows whose title is still the product's id, groups them by item and asks the service
 * for each item once, one after another. Replaced ids are applied before a row is looked up; the
 * row then takes the answer's facts, except those already measured. An item that can't be read is
 * logged and passed over, so its rows still qualify on the next call.
 */
import { resolveAliasId } from '../../../shared/files/file-aliases';
import { type Log, reasonOf } from '../../../shared/log';
import { type ContentMetadataPatch, contentMetadataPatch, type ItemContent } from '../../../shared/store/item-content';
import { isObject, recordOf, textOrNull } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { FileRow } from '../../db/schema';
import type { ItemReads } from '../store-item';
import type { FileRows } from './file-rows';

/** Names the files that are still called by their product's id, since the service couldn't be asked when they came. */
export interface StubRestamp {
  /** Answers how many items were asked about, and how many files have new facts. */
  restampStubTitles(fileIds: readonly string[]): Promise<{ readonly items: number; readonly restamped: number }>;
}

export interface StubRestampPorts extends Pick<ItemReads, 'content'> {
  readonly files: Pick<FileRepository, 'getById' | 'update'>;
  readonly aliases: { apply(aliases: unknown, options: { readonly source: string }): Promise<unknown> };
  readonly rows: Pick<FileRows, 'fetchPoster'>;
  readonly log: Log;
}

export function createStubRestamp({ content, files, aliases, rows, log }: StubRestampPorts): StubRestamp {
  /** Answers how many files have new facts. */
  async function restampItem(itemId: string, fileIds: readonly string[]): Promise<number> {
    let answer: ItemContent;
    try {
      answer = await content.fetchContent(itemId);
      // Comes before the loop, which looks rows up by their present ids. A failure here gives up
      // the whole item, just as a failed fetch does.
      if (isObject(answer.file_aliases)) await aliases.apply(answer.file_aliases, { source: 'stub-restamp' });
    } catch (failure) {
      log.warn('store.restamp.content-failed', { itemId, reason: reasonOf(failure) });
      return 0;
    }
    let restamped = 0;
    for (const stub of fileIds) {
      const fileId = resolveAliasId(answer.file_aliases, stub);
      const row = files.getById(fileId);
      if (!row) continue;
      const { preview } = recordOf(answer.files?.find(({ id }) => id === fileId));
      const previewEndpoint = textOrNull(recordOf(preview).endpoint);
      // Without an endpoint in the answer the spread adds nothing, so the row keeps the one it
      // has.
      restamped += files.update(fileId, { ...newFacts(row, answer), ...(previewEndpoint && { previewEndpoint }) }) ?? 0;
      // A failed picture is only logged: the row's new facts are already stored and counted.
      await rows.fetchPoster(fileId, answer).catch((failure) => {
        log.warn('store.restamp.poster-failed', { fileId, reason: reasonOf(failure) });
      });
    }
    return restamped;
  }

  return {
    async restampStubTitles(fileIds) {
      const byItem = new Map<string, string[]>();
      for (const fileId of fileIds) {
        const row = files.getById(fileId);
        if (!row || !isCalledByItsId(row)) continue;
        // With || an empty variant id falls back to the product's id too, which ?? would let
        // through.
        const itemId = row.variantId || row.productId;
        byItem.set(itemId, [...(byItem.get(itemId) ?? []), fileId]);
      }
      if (byItem.size === 0) return { items: 0, restamped: 0 };
      let restamped = 0;
      for (const [itemId, stubs] of byItem) restamped += await restampItem(itemId, stubs);
      // Items whose fetch failed count as well, so one item with nothing restamped is a possible
      // answer.
      const done = { items: byItem.size, restamped };
      log.event('store.restamp.done', done);
      return done;
    },
  };
}

/**
 * A row stops matching once its title differs from the id, so later calls don't ask about it
 * again.
 */
const isCalledByItsId = ({ accessType, productId, productTitle }: FileRow): boolean =>
  accessType !== 'stock' && accessType !== 'user_media' && productId !== '' && productTitle === productId;

/** What was measured of a file that is here stays. */
function newFacts({ fileId, status, durationSeconds }: FileRow, answer: ItemContent): ContentMetadataPatch {
  // The size stays only for a completed file, the duration whenever it is set and not zero. A
  // completed row with size 3 and 7 seconds keeps both against a listed 10 and 9.
  const measured = [
    ...(status === 'completed' ? ['fileSize'] : []),
    ...(durationSeconds ? ['durationSeconds', 'durationFormatted'] : []),
  ];
  const facts = Object.entries(contentMetadataPatch(answer, fileId));
  return Object.fromEntries(facts.filter(([name]) => !measured.includes(name)));
}
