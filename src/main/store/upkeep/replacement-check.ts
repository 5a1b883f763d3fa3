import { accessTypeOf } from '../../../shared/files/access-type';
import { codeOf, type Log, reasonOf } from '../../../shared/log';
import { FOREIGN_ANSWER, looksOffline } from '../../../shared/network/failure-codes';
import { statusOfRejection } from '../../../shared/network/problem-detail';
import type { ItemContent } from '../../../shared/store/item-content';
import { isObject } from '../../../shared/values/json';
import type { FileRow } from '../../db/schema';
import type { ItemReads } from '../store-item';

/**
 * Asks the store once a day of every item that is held, slowly and never during a service: sellers replace files, and a
 * film may have become a song to mix. A day that is cut short goes on where it was.
 */
export interface ReplacementCheck {
  /** It never fails. */
  runIfDue(): Promise<void>;
}

export interface ReplacementCheckPorts extends Pick<ItemReads, 'content'> {
  completedRows(): readonly FileRow[];
  /** Moves files to those in their place and keeps the answer; answers how many files were moved. */
  applyAnswer(answer: ItemContent, itemId: string): Promise<number>;
  keepAnswer(answer: ItemContent, itemId: string): void;
  /** Whether the item is known to be sold as a song's package. */
  listsSongPackage(productId: string, variantId: string | null): boolean;
  /** Other films can become songs now. */
  offerMoved(): void;
  /** In milliseconds; null for never. */
  lastCheckedAt(): number | null;
  recordChecked(atMs: number): void;
  nowMs(): number;
  wait(ms: number): Promise<void>;
  isServiceActive(): boolean;
  isAuthenticated(): boolean;
  readonly log: Log;
}

interface HeldItem {
  readonly itemId: string;
  readonly productId: string;
  readonly variantId: string | null;
}

const DAY_MS = 86_400_000;
const ITEM_GAP_MS = 1000;
const MOST_TRIES = 3;
/** The store speaks of the item itself: it is gone, or no longer this customer's. */
const ABOUT_THE_ITEM: readonly (number | null)[] = [403, 404, 410];

export function createReplacementCheck(ports: ReplacementCheckPorts): ReplacementCheck {
  const { content, completedRows, nowMs, wait, log } = ports;
  let day = newDay();
  let isRunning = false;

  const mayAsk = () => !ports.isServiceActive() && ports.isAuthenticated();

  function isDue(): boolean {
    const checkedAt = ports.lastCheckedAt();
    // A time to come was written by a clock that was wrong.
    return checkedAt === null || checkedAt > nowMs() || nowMs() - checkedAt >= DAY_MS;
  }

  /** Answers whether the item is done with for today. */
  function settleFailure({ itemId }: HeldItem, failure: unknown): boolean {
    const message = reasonOf(failure);
    const isStoreAway = codeOf(failure) === FOREIGN_ANSWER || (looksOffline(message) && !message.includes('timed out'));
    if (isStoreAway) return false;
    const tries = (day.tries.get(itemId) ?? 0) + 1;
    day.tries.set(itemId, tries);
    if (tries < MOST_TRIES && !ABOUT_THE_ITEM.includes(statusOfRejection(failure))) return false;
    day.failed += 1;
    return true;
  }

  /** Answers whether the item is done with for today. */
  async function check(item: HeldItem, heldIds: ReadonlySet<string>): Promise<boolean> {
    let answer: ItemContent;
    try {
      answer = await content.fetchContent(item.itemId);
    } catch (failure) {
      return settleFailure(item, failure);
    }
    if (!mayAsk()) return false;
    const { file_aliases: aliases } = answer;
    if (!isObject(aliases) || !Object.keys(aliases).some((oldId) => heldIds.has(oldId))) keep(item, answer);
    else if ((await ports.applyAnswer(answer, item.itemId)) > 0) day.replaced += 1;
    return true;
  }

  function keep({ itemId, productId, variantId }: HeldItem, answer: ItemContent): void {
    try {
      const wasSong = ports.listsSongPackage(productId, variantId);
      ports.keepAnswer(answer, itemId);
      if (ports.listsSongPackage(productId, variantId) !== wasSong) ports.offerMoved();
    } catch (failure) {
      log.warn('downloads.replacement-check.cache-failed', { itemId, reason: reasonOf(failure) });
    }
  }

  async function run(): Promise<void> {
    const today = day;
    const rows = completedRows();
    const heldIds = new Set(rows.map(({ fileId }) => fileId));
    const owed = heldItems(rows).filter(({ itemId }) => !today.asked.has(itemId));
    for (const [position, item] of owed.entries()) {
      if (position > 0) await wait(ITEM_GAP_MS);
      if (!mayAsk() || !(await check(item, heldIds))) return;
      today.asked.add(item.itemId);
    }
    ports.recordChecked(nowMs());
    const { asked, replaced, failed } = today;
    log.event('downloads.replacement-check.complete', { items: asked.size, replaced, failed });
    day = newDay();
  }

  return {
    async runIfDue() {
      if (!ports.isAuthenticated()) day = newDay();
      if (isRunning || !mayAsk() || !isDue()) return;
      isRunning = true;
      try {
        await run();
      } catch (failure) {
        log.warn('downloads.replacement-check.failed', { reason: reasonOf(failure) });
      } finally {
        isRunning = false;
      }
    },
  };
}

const newDay = () => ({ asked: new Set<string>(), tries: new Map<string, number>(), replaced: 0, failed: 0 });

/** The items of the store with a file here, but for films that have become songs, and for what was withdrawn. */
function heldItems(rows: readonly FileRow[]): readonly HeldItem[] {
  const items = new Map<string, HeldItem>();
  for (const { accessType, supersededAt, contentRemovedAt, productId, variantId } of rows) {
    const itemId = variantId || productId;
    if (accessTypeOf(accessType) !== 'store' || supersededAt !== null || contentRemovedAt !== null) continue;
    if (itemId !== '' && !items.has(itemId)) items.set(itemId, { itemId, productId, variantId });
  }
  return [...items.values()];
}
