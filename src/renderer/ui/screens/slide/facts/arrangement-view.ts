/*
 * Compares a song's arrangement with its recording and lays the result out for display. The same
 * planner runs twice, over the arrangement's items and over the recorded order, so that both
 * lengths are measured alike. The order summary gives the rows and their line, the mix comparison
 * gives the mix changes, and the plan's durations fill in each row's seconds and share.
 */
import type { SongEditorOpening } from '../../../../../shared/ipc/songs';
import { type OrderNote, orderSummary } from '../../../../../shared/songs/arrangement/order-summary';
import { recordedOrder } from '../../../../../shared/songs/arrangement/recorded-order';
import { type MixChange, mixChanges } from '../../../../../shared/songs/mix/mixer/mix-changes';
import { plan } from '../../../../../shared/songs/plan/song-plan';
import { shortLabel } from '../../../../../shared/songs/strip/drawn/short-label';
import { shareOf } from '../../../../../shared/values/share-of';

/** How an arrangement differs from its song's recording. */
export interface ArrangementView {
  /**
   * True only when order, mix and length in whole seconds all agree with the recording.
   */
  readonly asRecorded: boolean;
  /** The running order, with what it leaves out where that was. */
  readonly rows: readonly ArrangementRow[];
  /** The order's changes in one line. */
  readonly orderLine: string | null;
  readonly mixChanges: readonly MixChange[];
  /** In whole seconds, with the difference; null for the recording's own. */
  readonly length: { readonly seconds: number; readonly difference: number } | null;
}

export type ArrangementRow = PlayedRow | LeftOutRow;

export interface PlayedRow {
  readonly kind: 'played';
  /**
   * The arrangement item's id, not the section's: a section played twice has two items.
   */
  readonly itemId: string;
  /** From 1. */
  readonly number: number;
  readonly type: string;
  readonly label: string;
  readonly shortLabel: string;
  /** Null without words. */
  readonly firstLine: string | null;
  readonly note: OrderNote | null;
  readonly seconds: number;
  /** Of the whole, from 0 to 1. */
  readonly share: number;
  readonly padAfter: boolean;
}

export interface LeftOutRow {
  readonly kind: 'leftOut';
  readonly sectionId: string;
  readonly type: string;
  readonly label: string;
}

export function songArrangementView({
  song,
  content: { arrangement },
  recordingEndSec,
}: Pick<SongEditorOpening, 'song' | 'content' | 'recordingEndSec'>): ArrangementView {
  const { items } = arrangement;
  const played = plan(song, items, recordingEndSec);
  // The recorded order has no items of its own, so each section id serves as the item's id too.
  const recorded = plan(
    song,
    recordedOrder(song).map((sectionId) => ({ id: sectionId, sectionId })),
    recordingEndSec,
  );
  const secondsOf = new Map(played.entries.map(({ itemId, durationSec }) => [itemId, durationSec]));
  // Shares are taken of this sum of the items' durations, not of the plan's own length. Items of
  // 30 and 90 seconds make 120, and the first has a share of 0.25.
  const total = [...secondsOf.values()].reduce((sum, seconds) => sum + seconds, 0);
  const sections = new Map(song.sections.map((section) => [section.id, section]));

  const { rows, line } = orderSummary(song, items);
  const changes = mixChanges(song, arrangement);
  const seconds = Math.floor(played.durationSec);
  // Both lengths are rounded down before they are subtracted, so the difference fits the seconds
  // shown. 200.9 against 200.1 gives 0 and so no length at all, while 201.0 against 200.9 gives 1.
  const difference = seconds - Math.floor(recorded.durationSec);
  return {
    asRecorded: line === null && changes.length === 0 && difference === 0,
    orderLine: line,
    mixChanges: changes,
    length: difference === 0 ? null : { seconds, difference },
    rows: rows.flatMap((row): readonly ArrangementRow[] => {
      const section = sections.get(row.sectionId);
      // A section the song doesn't have still gets a row, labelled with its id.
      const { type, label } = section ?? { type: '', label: row.sectionId };
      if (row.kind === 'leftOut') return [{ kind: 'leftOut', sectionId: row.sectionId, type, label }];
      const item = items[row.index];
      // A row whose index meets no item is dropped; the rows after it keep their numbers, which
      // come from the index.
      if (!item) return [];
      // An item the plan has no entry for counts as 0 seconds.
      const itemSeconds = secondsOf.get(item.id) ?? 0;
      return [
        {
          kind: 'played',
          itemId: item.id,
          number: row.index + 1,
          type,
          label,
          shortLabel: shortLabel({ type, label }),
          firstLine: section?.lines[0]?.text ?? null,
          note: row.note,
          seconds: itemSeconds,
          share: shareOf(itemSeconds, total),
          padAfter: item.padAfter,
        },
      ];
    }),
  };
}
