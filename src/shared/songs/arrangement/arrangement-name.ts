/** The arrangement that a look without a title makes. */
export const MOTION_BACKGROUND_NAME = 'Motion background';

/** The name of the arrangement that a look's download adds to a song, with a number when the song has one so named. */
export function newArrangementName(look: string, taken: readonly string[]): string {
  const base = nameOfLook(look);
  const used = new Set(taken.map(folded));
  let name = base;
  for (let number = 2; used.has(folded(name)); number += 1) name = `${base} ${number}`;
  return name;
}

/** Whether an arrangement carries the look's own name, without a number. */
export function sameArrangementName(name: string, look: string): boolean {
  return folded(name) === folded(nameOfLook(look));
}

function nameOfLook(title: string): string {
  return title.trim() || MOTION_BACKGROUND_NAME;
}

function folded(name: string): string {
  return name.trim().toLowerCase();
}
