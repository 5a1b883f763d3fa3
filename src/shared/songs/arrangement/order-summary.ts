import { capitalised } from '../../values/texts/capitalised';
import { align } from './order-alignment';
import { type NamedSection, orderChanges, type PlayedItem } from './order-changes';
import { orderClauses } from './order-clauses';
import { recordedSections } from './recorded-order';

/** What an order changes against the song's recording, as the slide settings show it. */
export interface OrderSummary {
  /** The running order, with each change where it happens. */
  readonly rows: readonly OrderRow[];
  /** The whole order in one line; null when it is the recording's, without a pad. */
  readonly line: string | null;
}

export type OrderRow =
  | { readonly kind: 'played'; readonly index: number; readonly sectionId: string; readonly note: OrderNote | null }
  /** A recorded section that the order leaves out, where it was. */
  | { readonly kind: 'leftOut'; readonly sectionId: string };

export type OrderNote =
  /** By the label of the recorded section it replaced. */
  { readonly kind: 'insteadOf'; readonly label: string } | { readonly kind: 'extra' } | { readonly kind: 'moved' };

export interface SummarySong {
  readonly sections: readonly SummarySection[];
}

export interface SummarySection extends NamedSection {
  readonly lines?: readonly { readonly text: string }[];
}

export interface SummaryItem {
  readonly sectionId: string;
  readonly padAfter?: boolean;
}

export function orderSummary(song: SummarySong, items: readonly SummaryItem[]): OrderSummary {
  const sections = new Map(song.sections.map((section) => [section.id, section]));
  const recorded = recordedSections(song).map((section) => ({ section, sound: soundOf(section) }));
  const played = items.map(({ sectionId, padAfter = false }, index): PlayedItem => {
    const section = sections.get(sectionId);
    return { index, sectionId, section, sound: section ? soundOf(section) : sectionId, padAfter };
  });
  const steps = align(recorded, played);
  const changes = orderChanges(steps);

  const notes = new Map<number, OrderNote>();
  for (const { index, recorded } of changes.swaps) notes.set(index, { kind: 'insteadOf', label: recorded.label });
  for (const { item, moved } of changes.added) {
    notes.set(notedIndex(item, played), { kind: moved ? 'moved' : 'extra' });
  }
  const rows = steps.flatMap((step): OrderRow[] => {
    if (step.kind === 'delete') {
      return changes.leftOut.has(step.recorded) ? [{ kind: 'leftOut', sectionId: step.recorded.section.id }] : [];
    }
    const { index, sectionId } = step.played;
    return [{ kind: 'played', index, sectionId, note: notes.get(index) ?? null }];
  });

  const clauses = orderClauses(changes, recorded, played);
  return { rows, line: clauses.length === 0 ? null : capitalised(clauses.join(', ')) };
}

/** Sections of one type with the same words are the same to a listener; without words, only a section itself is. */
function soundOf({ id, type, lines = [] }: SummarySection): string {
  return lines.length === 0 ? id : `${type}|${lines.map(({ text }) => text.toLowerCase()).join('\n')}`;
}

/** Where an added item is marked: among neighbours that sound the same, at the first section played twice running. */
function notedIndex({ index, sound }: PlayedItem, played: readonly PlayedItem[]): number {
  let first = index;
  while (played[first - 1]?.sound === sound) first -= 1;
  for (let next = first + 1; played[next]?.sound === sound; next += 1) {
    if (played[next]?.sectionId === played[next - 1]?.sectionId) return next;
  }
  return index;
}
