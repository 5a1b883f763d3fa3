/** One step from the recorded order to the played one. */
export type Step<Recorded, Played> =
  | { readonly kind: 'match'; readonly played: Played }
  | { readonly kind: 'delete'; readonly recorded: Recorded }
  | { readonly kind: 'insert'; readonly played: Played };

interface Sounding {
  readonly sound: string;
}

/**
 * Compares two orders place by place, keeping the longest run of matches that both have (their longest common
 * subsequence). At one place, deletes come before inserts.
 */
export function align<Recorded extends Sounding, Played extends Sounding>(
  recorded: readonly Recorded[],
  played: readonly Played[],
): Step<Recorded, Played>[] {
  const common = commonLengths(recorded, played);
  const steps: Step<Recorded, Played>[] = [];
  let i = 0;
  let j = 0;
  for (;;) {
    const left = recorded[i];
    const next = played[j];
    if (left && next && left.sound === next.sound) {
      steps.push({ kind: 'match', played: next });
      i += 1;
      j += 1;
    } else if (left && (!next || common(i + 1, j) >= common(i, j + 1))) {
      steps.push({ kind: 'delete', recorded: left });
      i += 1;
    } else if (next) {
      steps.push({ kind: 'insert', played: next });
      j += 1;
    } else {
      return steps;
    }
  }
}

/** How many matches are left from position i of one order and j of the other on. */
function commonLengths(a: readonly Sounding[], b: readonly Sounding[]): (i: number, j: number) => number {
  const width = b.length + 1;
  const lengths = new Uint32Array((a.length + 1) * width);
  const at = (i: number, j: number) => lengths[i * width + j] ?? 0;
  for (let i = a.length - 1; i >= 0; i -= 1) {
    for (let j = b.length - 1; j >= 0; j -= 1) {
      lengths[i * width + j] =
        a[i]?.sound === b[j]?.sound ? at(i + 1, j + 1) + 1 : Math.max(at(i + 1, j), at(i, j + 1));
    }
  }
  return at;
}
