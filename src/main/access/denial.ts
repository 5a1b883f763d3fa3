/*
 * Turns a refusal into the reason why a file can't be had. An item already known to be gone is
 * settled without a request; otherwise its content is fetched and searched for a replacement of
 * the file, then for the file itself. What neither explains stays a plain denial.
 */
import { resolveAliasId } from '../../shared/files/file-aliases';
import type { ProblemDetail } from '../../shared/network/problem-detail';
import type { AccessAnswer } from '../../shared/store/item-access';
import type { ItemContent } from '../../shared/store/item-content';
import { accessDeniedProblem, buildContentRemovedProblem, isItemGone } from '../../shared/store/refusals';

/** Why a file was refused: what the item holds tells more than the refusal. */
export type Denial =
  | { readonly kind: 'item-removed' | 'file-removed'; readonly problemDetail: ProblemDetail }
  | { readonly kind: 'replaced'; readonly aliasMap: unknown; readonly newFileId: string }
  | { readonly kind: 'access-denied'; readonly problemDetail: ProblemDetail | null; readonly aliasMap: unknown };

/** Never fails: a service that can't be asked leaves the refusal as it is, and nothing counts as withdrawn for that. */
export const createDenialClassifier =
  ({ fetchContent }: { fetchContent(itemId: string): Promise<ItemContent> }) =>
  async (itemId: string, fileId: string, { notFound, reason }: AccessAnswer): Promise<Denial> => {
    const itemRemoved = () =>
      ({ kind: 'item-removed', problemDetail: buildContentRemovedProblem('item', reason) }) as const;
    const denied = (aliasMap: unknown) =>
      ({ kind: 'access-denied', problemDetail: accessDeniedProblem(reason), aliasMap }) as const;
    if (notFound) return itemRemoved();

    let content: ItemContent;
    try {
      content = await fetchContent(itemId);
    } catch (failure) {
      return isItemGone(failure) ? itemRemoved() : denied(null);
    }
    const aliasMap = content.file_aliases ?? null;
    const newFileId = resolveAliasId(aliasMap, fileId);
    // An id without an alias comes back unchanged. This has to precede the list check, or a file
    // whose successor alone is listed would count as removed.
    if (newFileId !== fileId) return { kind: 'replaced', aliasMap, newFileId };
    // Only a list that was sent can prove a removal; with `files` null the refusal stands.
    if (content.files && !content.files.some(({ id }) => id === fileId)) {
      return { kind: 'file-removed', problemDetail: buildContentRemovedProblem('file') };
    }
    return denied(aliasMap);
  };
