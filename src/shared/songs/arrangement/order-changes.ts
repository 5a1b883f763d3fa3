import type { Step } from './order-alignment';

/** What a section is called, and what it is. */
export interface NamedSection {
  readonly id: string;
  readonly type: string;
  readonly label: string;
}

export interface RecordedSection {
  readonly section: NamedSection;
  readonly sound: string;
}

/** An item of the order; it has no section when the song lacks it. */
export interface PlayedItem {
  readonly index: number;
  readonly sectionId: string;
  readonly section: NamedSection | undefined;
  readonly sound: string;
  readonly padAfter: boolean;
}

/** What turns the recorded order into the played one, each list in running order. */
export interface OrderChanges {
  readonly swaps: readonly { readonly index: number; readonly played: NamedSection; readonly recorded: NamedSection }[];
  readonly added: readonly AddedItem[];
  readonly leftOut: ReadonlySet<RecordedSection>;
}

export interface AddedItem {
  readonly item: PlayedItem;
  /** It was recorded elsewhere and isn't played there. */
  readonly moved: boolean;
}

export function orderChanges(steps: readonly Step<RecordedSection, PlayedItem>[]): OrderChanges {
  const leftOut = new Set(steps.flatMap((step) => (step.kind === 'delete' ? [step.recorded] : [])));
  const swaps: OrderChanges['swaps'][number][] = [];
  const inserts: PlayedItem[] = [];
  steps.forEach((step, position) => {
    if (step.kind !== 'insert') return;
    const before = steps[position - 1];
    const { index, section: played } = step.played;
    if (played && before?.kind === 'delete' && before.recorded.section.type === played.type) {
      leftOut.delete(before.recorded);
      swaps.push({ index, played, recorded: before.recorded.section });
    } else {
      inserts.push(step.played);
    }
  });

  const added = inserts.map((item) => {
    const source = [...leftOut].find(({ sound }) => sound === item.sound);
    return { item, moved: source !== undefined && leftOut.delete(source) };
  });
  return { swaps, added, leftOut };
}
