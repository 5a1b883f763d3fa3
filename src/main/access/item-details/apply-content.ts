import { codeOf, type Log, reasonOf } from '../../../shared/log';
import type { ItemContent } from '../../../shared/store/item-content';
import { isObject } from '../../../shared/values/json';

/** The seller's replacements of files, as whoever reads an item passes them on. */
export interface Replacements {
  /** Null when the map holds none. */
  apply(aliases: unknown, options: { readonly source: string }): Promise<{ readonly applied: number } | null>;
}

export interface ApplyContentPorts {
  readonly aliases: Replacements;
  readonly library: { cacheContent(content: ItemContent, itemId: string, grants: null): void };
  readonly log: Log;
}

/** Takes over what the service says of an item: replaced files first, then its document. Answers how many were replaced. */
export async function applyContentAnswer(
  { aliases, library, log }: ApplyContentPorts,
  content: ItemContent,
  itemId: string,
  source: string,
): Promise<number> {
  const replaced = await applyAliases();
  library.cacheContent(content, itemId, null);
  return replaced;

  async function applyAliases(): Promise<number> {
    const { file_aliases } = content;
    if (!file_aliases) return 0;
    try {
      return (await aliases.apply(file_aliases, { source }))?.applied ?? 0;
    } catch (failure) {
      log.warn('content.fetch.alias-heal-failed', {
        itemId,
        aliases: isObject(file_aliases) ? Object.keys(file_aliases).length : 0,
        error: failure instanceof Error ? failure.name : 'unknown',
        code: codeOf(failure),
        reason: reasonOf(failure).slice(0, 200),
      });
      return 0;
    }
  }
}
