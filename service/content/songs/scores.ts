/*
 * Gathers the written songs under their slugs, checked against Score while the exact keys are kept
 * for the type below.
 */
import type { Score } from './score';
import coats from './scores/coats-by-the-door.json';
import enough from './scores/enough-to-go-round.json';
import good from './scores/good-to-be-here.json';
import lanterns from './scores/lanterns-on-the-hill.json';
import letTheDay from './scores/let-the-day-go-down.json';
import winter from './scores/winter-has-a-door.json';

/** The songs that were written for this store. */
export const SCORES = {
  'lanterns-on-the-hill': lanterns,
  'coats-by-the-door': coats,
  'let-the-day-go-down': letTheDay,
  'enough-to-go-round': enough,
  'winter-has-a-door': winter,
  'good-to-be-here': good,
} satisfies Readonly<Record<string, Score>>;

/**
 * A song added above also needs an entry in SHOWN in songs.ts, or that file no longer compiles.
 */
export type Slug = keyof typeof SCORES;
