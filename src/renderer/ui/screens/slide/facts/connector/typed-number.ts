/** What a number's field offers, and what is stored of it. */
export interface NumberRange {
  readonly min: number;
  readonly max: number;
}

/** A typed number within its range; null for what doesn't begin as one. */
export function typedNumber(text: string, { min, max }: NumberRange): number | null {
  const typed = Number.parseFloat(text);
  return Number.isFinite(typed) ? Math.min(max, Math.max(min, typed)) : null;
}
