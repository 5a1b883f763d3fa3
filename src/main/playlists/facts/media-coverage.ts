import type { LegacySlideWithTransition } from '../../../shared/playlists/playlist-rows';
import { isTopLevel } from './transition-facts';

/** Finds the slides that lack media which they can play without, such as a pad, and what would supply it. */
export interface MediaCoverageProvider<Item> {
  /** Null when there is nothing to tell. */
  coverage(topLevelRows: readonly LegacySlideWithTransition[]): MediaCoverage<Item> | null;
}

export interface MediaCoverage<Item> {
  readonly uncoveredSlideIds: readonly string[];
  /** Items of the catalogue that would cover them. */
  readonly queueableItems: readonly Item[];
}

/** A slideshow's own slides have no card that could be pointed at, so no provider is asked about them. */
export function mediaCoverageFor<Item>(
  rows: readonly LegacySlideWithTransition[],
  providers: readonly MediaCoverageProvider<Item>[],
): MediaCoverage<Item> {
  const topLevel = rows.filter(isTopLevel);
  const answers = providers.flatMap((provider) => provider.coverage(topLevel) ?? []);
  return {
    uncoveredSlideIds: [...new Set(answers.flatMap(({ uncoveredSlideIds }) => uncoveredSlideIds))],
    queueableItems: answers.flatMap(({ queueableItems }) => queueableItems),
  };
}
