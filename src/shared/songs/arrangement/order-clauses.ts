import type { AddedItem, OrderChanges, PlayedItem, RecordedSection } from './order-changes';

const NUMBER_WORDS = ['one', 'two', 'three', 'four'];

/** The changes and pads of an order in words: "Bridge 2 instead of Bridge 1", "two more choruses to finish". */
export function orderClauses(
  { swaps, leftOut, added }: OrderChanges,
  recorded: readonly RecordedSection[],
  played: readonly PlayedItem[],
): string[] {
  const missing = [...leftOut].map(({ section }) => section.label);
  return [
    ...swaps.map((swap) => `${swap.played.label} instead of ${swap.recorded.label}`),
    ...(missing.length > 0 ? [`${listed(missing)} left out`] : []),
    ...addedClauses(added, recorded, played),
    ...played.flatMap(({ section, padAfter }) => (section && padAfter ? [`talk pad after ${section.label}`] : [])),
  ];
}

/** A section that recurs is counted by its type; any other is named, once for each place. */
function addedClauses(
  added: readonly AddedItem[],
  recorded: readonly RecordedSection[],
  played: readonly PlayedItem[],
): string[] {
  // By their words; null for a named section, which has no count.
  const clauses = new Map<string, { type: string; place: string; count: number } | null>();
  for (const { item, moved } of added) {
    const { section, index, sound } = item;
    if (!section) continue;
    const place = placeOf(item, played);
    const recurs = recorded.filter((other) => other.sound === sound).length > 1 || played[index - 1]?.sound === sound;
    if (recurs) {
      const { type } = section;
      const key = `${type} ${place}`;
      clauses.set(key, { type, place, count: (clauses.get(key)?.count ?? 0) + 1 });
    } else {
      clauses.set(`${section.label} ${moved ? 'moved' : 'again'} ${place}`, null);
    }
  }
  return [...clauses].map(([clause, counted]) => {
    if (!counted) return clause;
    const { type, place, count } = counted;
    return `${NUMBER_WORDS[count - 1] ?? count} more ${count > 1 ? plural(type) : type} ${place}`;
  });
}

function placeOf({ index, sound }: PlayedItem, played: readonly PlayedItem[]): string {
  if (played.slice(index).every((item) => item.sound === sound)) return 'to finish';
  const before = played.slice(0, index).findLast(({ section }) => section);
  return before?.section ? `after ${before.section.label}` : 'to start';
}

function listed(labels: readonly string[]): string {
  const last = labels.at(-1) ?? '';
  return labels.length > 1 ? `${labels.slice(0, -1).join(', ')} and ${last}` : last;
}

function plural(type: string): string {
  return type.endsWith('s') ? `${type}es` : `${type}s`;
}
