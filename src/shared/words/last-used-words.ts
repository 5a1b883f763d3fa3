const DAY_MS = 86_400_000;

/** By this computer's calendar: what was used late last night was used yesterday. Both moments are in Unix seconds. */
export function lastUsedWords(usedAt: number, now: number): string {
  // A day on which the clocks change has 23 or 25 hours.
  const days = Math.round((startOfDay(now * 1000) - startOfDay(usedAt * 1000)) / DAY_MS);
  if (days < 1) return 'Last used today';
  if (days === 1) return 'Last used yesterday';
  if (days < 14) return `Last used ${days} days ago`;
  if (days < 60) return `Last used ${Math.floor(days / 7)} weeks ago`;
  return `Last used ${Math.floor(days / 30)} months ago`;
}

const startOfDay = (ms: number): number => new Date(ms).setHours(0, 0, 0, 0);
