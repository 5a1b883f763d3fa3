import { filesPercent } from './percent';
import {
  type DownloadQueueGroup,
  type DownloadQueueState,
  isOwedStatus,
  type QueueEntry,
  type QueueStatus,
} from './queue-state';
import { refreshRunOwes } from './refresh-run';

type Entries = Pick<DownloadQueueState, 'entries'>;

/** How many things are still on their way: a file each, or a whole group. */
export function queueCount(
  { entries, refreshRun }: Pick<DownloadQueueState, 'entries' | 'refreshRun'>,
  groups: readonly DownloadQueueGroup[] = [],
): number {
  const owing = new Set(groups.filter(({ owns }) => refreshRunOwes(refreshRun, owns)));
  let alone = 0;
  for (const { fileId, status } of entries.values()) {
    if (!isOwedStatus(status)) continue;
    const group = groupOf(fileId, groups);
    if (group) owing.add(group);
    else alone += 1;
  }
  return alone + owing.size;
}

export const groupOf = (fileId: string, groups: readonly DownloadQueueGroup[]): DownloadQueueGroup | undefined =>
  groups.find(({ owns }) => owns(fileId));

export const byFile = ({ entries }: Entries, fileId: string): QueueEntry | null => entries.get(fileId) ?? null;

const entriesOf = ({ entries }: Entries, fileIds: readonly string[]): readonly QueueEntry[] =>
  fileIds.flatMap((fileId) => entries.get(fileId) ?? []);

/** How a set of files is coming along; null when none of it is on its way. */
export function phaseOfFiles(
  state: Pick<DownloadQueueState, 'entries' | 'paused'>,
  fileIds: readonly string[],
): 'downloading' | 'waiting' | 'paused' | null {
  const owed = entriesOf(state, fileIds).filter(({ status }) => isOwedStatus(status));
  if (owed.length === 0) return null;
  // A paused queue stops only the transfer under way: the others still read as waiting.
  if (state.paused || owed.every(({ status }) => status === 'paused')) return 'paused';
  return owed.some(({ status }) => status === 'downloading') ? 'downloading' : 'waiting';
}

/** In whole per cent. Files that have landed stay in, so that it never steps back. */
export const percentOfFiles = (state: Entries, fileIds: readonly string[]): number =>
  Math.floor(filesPercent(entriesOf(state, fileIds).filter(({ status }) => status !== 'failed')));

export const allCompletedOfFiles = ({ entries }: Entries, fileIds: readonly string[]): boolean =>
  fileIds.length > 0 && fileIds.every((fileId) => entries.get(fileId)?.status === 'completed');

const completed = (entries: Iterable<QueueEntry>): QueueEntry[] =>
  [...entries].filter(({ status }) => status === 'completed');

/** Changes whenever the file has joined the queue, begun, failed or landed. */
export function stageOfFile(state: Entries, fileId: string): QueueStatus | number | null {
  const entry = byFile(state, fileId);
  return entry?.status === 'completed' ? entry.seq : (entry?.status ?? null);
}

/** Changes whenever one of the files has just landed; 0 while none has. */
export const lastCompletionOfFiles = (state: Entries, fileIds: readonly string[]): number =>
  Math.max(0, ...completed(entriesOf(state, fileIds)).map(({ seq }) => seq));

/** The product of the file that has landed last. Not for a subscription: the answer is made anew. */
export function lastCompletedProduct({ entries }: Entries): {
  readonly productId: string | null;
  readonly seq: number;
} {
  let latest: { readonly productId: string | null; readonly seq: number } = { productId: null, seq: 0 };
  for (const entry of completed(entries.values())) if (entry.seq > latest.seq) latest = entry;
  return { productId: latest.productId, seq: latest.seq };
}

/** What has landed last, the latest first. Not for a subscription: the answer is made anew. */
export const recentCompleted = ({ entries }: Entries, limit = 5): readonly QueueEntry[] =>
  completed(entries.values())
    .sort((a, b) => b.seq - a.seq)
    .slice(0, limit);
