import type { SongSection } from '../../package/manifest';

const ABBREVIATIONS = new Map([
  ['intro', 'In'],
  ['verse', 'V'],
  ['chorus', 'C'],
  ['bridge', 'B'],
  ['tag', 'Tag'],
  ['link', 'Lk'],
]);

/** A section's name as short as its block: "V2". */
export function shortLabel({ type, label }: Pick<SongSection, 'type' | 'label'>): string {
  // The song's one final marker.
  if (type === 'end' || type === 'ending') return 'End';
  const [, name = label, number = ''] = /^(.*?) *(?: |^)(\d+)$/.exec(label) ?? [];
  return (ABBREVIATIONS.get(type) ?? name.slice(0, 3)) + number;
}
