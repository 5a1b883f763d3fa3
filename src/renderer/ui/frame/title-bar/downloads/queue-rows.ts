/*
 * Sorts the download queue into the panel's sections and turns each row into the words and file
 * ids it is drawn with. Files that belong to a group are folded into one row for that group, and
 * the rest stand alone. Both functions work only from their arguments, so a caller takes rows from
 * bucketsOf and passes them one by one to viewOf, with the same refresh run for both.
 */
import { songPackKindOf, songPackMixName } from '../../../../../shared/files/song-packs';
import {
  type DownloadQueueGroup,
  type DownloadQueueState,
  isOwedStatus,
  type QueueEntry,
} from '../../../window/downloads/queue/queue-state';
import { refreshRunOwes } from '../../../window/downloads/queue/refresh-run';
import { groupOf } from '../../../window/downloads/queue/selectors';

/** One file, or a group of files that the operator knows as one download. */
export type QueueRow =
  { readonly entry: QueueEntry } | { readonly group: DownloadQueueGroup; readonly members: readonly QueueEntry[] };

export type SectionId = 'active' | 'pending' | 'paused' | 'completed';
export type Buckets = Readonly<Record<SectionId, readonly QueueRow[]>>;

const MOST_COMPLETED = 5;

/**
 * A null section matches no bucket, so a lone failed file drops out when the rows are filtered by
 * section.
 */
const SECTION_OF = {
  downloading: 'active',
  queued: 'pending',
  paused: 'paused',
  completed: 'completed',
  failed: null,
} as const;

type Queue = Pick<DownloadQueueState, 'entries' | 'paused' | 'refreshRun'>;

/** The queue as the panel lists it. A failed file is in none of its sections. */
export function bucketsOf(queue: Queue, groups: readonly DownloadQueueGroup[]): Buckets {
  const all = [...queue.entries.values()];
  const grouped = groups.map((group) => {
    // Compared by identity: groupOf has to hand back one of the objects in this same groups array,
    // or the group ends up without members.
    const members = all.filter(({ fileId }) => groupOf(fileId, groups) === group);
    return { row: { group, members }, section: sectionOfGroup(group, members, queue) };
  });
  const files = all
    .filter(({ fileId }) => !groupOf(fileId, groups))
    .map((entry) => ({ row: { entry }, section: SECTION_OF[entry.status] }));
  // Groups come before lone files here. Only the completed section is sorted again afterwards.
  const inSection = (id: SectionId): QueueRow[] =>
    [...grouped, ...files].filter(({ section }) => section === id).map(({ row }) => row);
  return {
    active: inSection('active'),
    pending: inSection('pending'),
    paused: inSection('paused'),
    completed: inSection('completed')
      .sort((a, b) => landedAt(b) - landedAt(a))
      .slice(0, MOST_COMPLETED),
  };
}

/**
 * The order of the tests is the precedence. A group with nothing owed is completed if one member
 * is, even if another failed, and is in no section otherwise. While something is owed, a running
 * member beats a pause: one file downloading in a paused queue still gives 'active'.
 */
function sectionOfGroup(
  { owns }: DownloadQueueGroup,
  members: readonly QueueEntry[],
  { paused, refreshRun }: Queue,
): SectionId | null {
  const has = (status: QueueEntry['status']) => members.some((member) => member.status === status);
  const isOwed = refreshRunOwes(refreshRun, owns);
  if (!isOwed && !members.some(({ status }) => isOwedStatus(status))) return has('completed') ? 'completed' : null;
  if (has('downloading')) return 'active';
  if (paused || has('paused')) return 'paused';
  // A group the refresh run still owes counts as active even when none of its members is
  // downloading, or when it has no members yet.
  return isOwed ? 'active' : 'pending';
}

/**
 * A group ranks by its latest completed member: with completed seqs 3 and 9 it counts as 9 and
 * stands above a lone file of 7. Groups in the completed section have at least one such member, so
 * Math.max gets a value there.
 */
const landedAt = (row: QueueRow): number =>
  'entry' in row
    ? row.entry.seq
    : Math.max(...row.members.filter(({ status }) => status === 'completed').map(({ seq }) => seq));

/** What a row says, and what its buttons ask for. */
export interface RowView {
  /**
   * One of fileId and groupId is set and the other is null, which tells a lone file's row from a
   * group's.
   */
  readonly fileId: string | null;
  readonly groupId: string | null;
  readonly title: string;
  /** Whole. */
  readonly percent: number;
  /** Stands before the percent. */
  readonly lead: string | null;
  /** Stands under the title of what is here. */
  readonly subtitle: string | null;
  /**
   * File ids even for a group, so a button on its row acts on the members whose status allows it.
   */
  readonly cancels: readonly string[];
  readonly resumes: readonly string[];
}

export function viewOf(row: QueueRow, refreshRun: Queue['refreshRun'], spell: (text: string) => string): RowView {
  const members = 'entry' in row ? [row.entry] : row.members;
  const orders = {
    cancels: members.filter(({ status }) => isOwedStatus(status)).map(({ fileId }) => fileId),
    resumes: members.filter(({ status }) => status === 'paused').map(({ fileId }) => fileId),
  };
  if ('group' in row) {
    const { size, percent } = row.group.summarise(row.members, refreshRun);
    const title = spell(row.group.title);
    return {
      ...orders,
      fileId: null,
      groupId: row.group.id,
      title,
      percent: Math.round(percent),
      lead: size,
      subtitle: size,
    };
  }
  const { fileId, title, productTitle, percent } = row.entry;
  const pack = songPackKindOf(title);
  // When the title is no song pack's, mix takes over the empty value of pack, and the subtitle
  // falls through to the product title.
  const mix = pack && spell(songPackMixName(pack));
  return {
    ...orders,
    fileId,
    groupId: null,
    title: (pack ? (productTitle ?? title) : title) ?? spell('Unknown file'),
    percent: Math.round(percent),
    lead: mix,
    // A file of the stock library is its whole product.
    subtitle: mix ?? (productTitle === title ? null : productTitle),
  };
}
