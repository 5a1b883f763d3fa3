/** A song's title in runs that a line never breaks within: its words, and each bracketed part as a whole. */
export function songTitleGroups(title: string): string[] {
  const runs: string[] = [];
  let bracketed: string[] = [];
  let depth = 0;
  for (const word of title.match(/\S+/g) ?? []) {
    const change = countOf(word, /[([]/g) - countOf(word, /[)\]]/g);
    if (depth === 0 && change <= 0) {
      runs.push(word);
      continue;
    }
    bracketed.push(word);
    depth = Math.max(0, depth + change);
    if (depth === 0) {
      runs.push(bracketed.join(' '));
      bracketed = [];
    }
  }
  // Words after a bracket that never closes may break anywhere.
  return [...runs, ...bracketed];
}

function countOf(word: string, brackets: RegExp): number {
  return word.match(brackets)?.length ?? 0;
}
