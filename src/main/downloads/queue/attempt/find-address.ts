/*
 * Turns a row from the queue into the address its bytes come from. A stock row already carries its
 * address; any other row goes through the service: access check, item content, request for the
 * file, then one transact that stores the grant and reports the start. Replacements found on the
 * way go to follow, which may move the attempt to another file id, so the steps after it read
 * attempt.fileId and not the queued row. A null answer ends the attempt quietly, a DownloadError
 * fails it.
 */
import { reasonOf } from '../../../../shared/log';
import { problemDetailOfRejection } from '../../../../shared/network/problem-detail';
import { type Grant, grantFromAnswer } from '../../../../shared/store/grant';
import { type AccessAnswer, findDownloadEndpoint } from '../../../../shared/store/item-access';
import type { ItemContent } from '../../../../shared/store/item-content';
import { buildContentRemovedProblem } from '../../../../shared/store/refusals';
import { int01, textOrNull } from '../../../../shared/values/json';
import type { FileRow } from '../../../db/schema';
import { DownloadError } from '../../policy/download-error';
import { itemIdOf } from '../../policy/row-rules';
import type { DownloadPorts } from '../../ports';
import type { ReportDownload } from '../download-reports';
import type { Attempt } from './attempts';
import type { FollowReplacement } from './follow-replacement';
import type { KeepItemFacts } from './item-facts';

/** Where a row's bytes are now. The row is read anew: meanwhile it may have become that of a replacement. */
export interface FoundAddress {
  readonly row: FileRow;
  readonly url: string;
}

export interface AddressParts {
  readonly follow: FollowReplacement;
  readonly keepFacts: KeepItemFacts;
  readonly report: ReportDownload;
}

/** Answers null when the attempt is over, since another file has taken the row's place. */
export type FindAddress = (attempt: Attempt, row: FileRow) => Promise<FoundAddress | null>;

export function createAddressFinder(
  ports: Pick<DownloadPorts, 'files' | 'access' | 'content' | 'http' | 'transact' | 'log'>,
  { follow, keepFacts, report }: AddressParts,
): FindAddress {
  const { files, access, content, http, transact, log } = ports;

  /** The service gives a file out anew for each attempt. */
  async function findInStore(attempt: Attempt, queued: FileRow): Promise<FoundAddress | null> {
    const itemId = itemIdOf(queued);
    const answer = await attempt.unlessStopped(access.checkAccess(itemId, { skipCache: true }));
    if (!answer.hasAccess) return followRefusal(attempt, itemId, answer);

    const item = await attempt.unlessStopped(readContent(attempt.fileId, itemId));
    // Followed before the endpoint is looked up: after 'moved' the lookup below asks for the new
    // file's endpoint, out of the same access answer.
    if (item?.file_aliases && (await follow(attempt, item.file_aliases, 'download-metadata')) === 'over') return null;

    const endpoint = findDownloadEndpoint(answer, attempt.fileId);
    if (endpoint === null) throw new DownloadError('File no longer available', buildContentRemovedProblem('file'));
    const { id, url, reportPlayback, replacedBy } = await attempt.unlessStopped(askForFile(endpoint));
    if (url === null) throw new DownloadError('Failed to get download URL from API');
    // The grant can name a successor for the file just asked for, here made into a map of old id
    // to new id. After 'moved' the attempt keeps this grant, and its serve id is stored on the new
    // row.
    const replacement = replacedBy && { [attempt.fileId]: replacedBy };
    if (replacement && (await follow(attempt, replacement, 'serve-replaced-by')) === 'over') return null;

    // The row is read last, so that it carries the status and serve id just written. The facts are
    // skipped when the content couldn't be read.
    const row = transact(() => {
      if (item) keepFacts(attempt.fileId, itemId, answer, item);
      const granted = { serveId: id, reportPlayback: int01(reportPlayback) };
      files.updateStatus(attempt.fileId, 'downloading', granted);
      report({ fileId: attempt.fileId, serveId: id }, 'download_started');
      return files.getById(attempt.fileId);
    });
    return row && { row, url };
  }

  /** A file is refused too when its seller has replaced it; the new one has an access of its own, so it begins anew. */
  async function followRefusal(attempt: Attempt, itemId: string, answer: AccessAnswer): Promise<null> {
    const denial = await attempt.unlessStopped(access.classifyDenial(itemId, attempt.fileId, answer));
    if (denial.kind === 'replaced' || denial.kind === 'access-denied') {
      const followed = await follow(attempt, denial.aliasMap, 'download-denied-probe');
      // The attempt now stands for the new file, so it is that row which goes back to pending;
      // null then ends this attempt, and the queue can take the row up again. With 'same' nothing
      // replaces the file, and the refusal is thrown below.
      if (followed === 'moved') files.updateStatus(attempt.fileId, 'pending');
      if (followed !== 'same') return null;
    }
    const problem = denial.kind === 'replaced' ? null : denial.problemDetail;
    throw new DownloadError(textOrNull(answer.reason?.title) ?? 'No access to this item', problem);
  }

  /** What the item holds completes its row, but the file comes without it too. */
  async function readContent(fileId: string, itemId: string): Promise<ItemContent | null> {
    // Just the content call is inside this catch. unlessStopped wraps readContent from outside, so
    // a stop isn't taken for missing content.
    try {
      return await content.fetchContent(itemId);
    } catch (failure) {
      log.warn('downloads.metadata.refresh-failed', { fileId, reason: reasonOf(failure) });
      return null;
    }
  }

  async function askForFile(endpoint: string): Promise<Grant> {
    try {
      return grantFromAnswer(await http.apiRequest(endpoint));
    } catch (failure) {
      // An empty title counts as none, hence || and not ?? for the message.
      const problem = problemDetailOfRejection(failure);
      throw new DownloadError(problem?.title || reasonOf(failure), problem);
    }
  }

  return async (attempt, row) => {
    if (row.accessType !== 'stock') return findInStore(attempt, row);
    if (!row.serveEndpoint) throw new DownloadError('No serve endpoint available for stock media');
    return { row, url: row.serveEndpoint };
  };
}
