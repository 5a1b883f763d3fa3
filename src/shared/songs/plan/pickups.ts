import { barGridBeat, gridBeatSec } from '../beats/beat-grid';
import { derive } from '../beats/derivation';
import type { SongPackage } from '../package/manifest';
import type { Plan } from './song-plan';

/** How long before a section's downbeat its vocal comes in, as long as those beats sound in the recording. */
export function vocalPickupSec(song: SongPackage, sectionId: string): number {
  const section = song.sections.find(({ id }) => id === sectionId);
  if (!section || section.vocalOffsetBeats >= 0) return 0;
  const downbeat = barGridBeat(song, section.startBar);
  return gridBeatSec(song, downbeat) - gridBeatSec(song, downbeat + section.vocalOffsetBeats);
}

/** How long a play from the top sings before the song's own start; never from before the recording. */
export function openingPickupSec(song: SongPackage, { entries: [first] }: Plan): number {
  return first ? Math.min(vocalPickupSec(song, first.sectionId), Math.max(0, first.recordingStartSec)) : 0;
}

/**
 * How much of the recording's declared lead-in a play from the top plays on every stem. Only the section recorded
 * right after the Start section has one; without a declaration, Start may hold nothing but the count's bars.
 */
export function openingRunInSec(song: SongPackage, { entries: [first] }: Plan): number {
  const preRollBeats = song.preRollBeats ?? 0;
  if (!first || !(preRollBeats > 0)) return 0;
  const before = song.sections.findIndex(({ id }) => id === first.sectionId) - 1;
  const start = derive(song).sections[before];
  if (!start || song.sections[before]?.type !== 'start') return 0;
  return Math.min(Math.max(0, first.recordingStartSec - start.startSec), gridBeatSec(song, preRollBeats));
}

/** How long before plan second 0 a play from the top starts sounding. */
export function openingLeadSec(song: SongPackage, plan: Plan): number {
  return Math.max(openingPickupSec(song, plan), openingRunInSec(song, plan));
}

/** Where a seek lands: between the start of the opening lead and the plan's end. */
export function seekPlanSec(song: SongPackage, plan: Plan, planSec: number): number {
  return Math.min(plan.durationSec, Math.max(0 - openingLeadSec(song, plan), planSec));
}

/** Where a play from an item's row starts; the first row sounds as the song's top does. */
export function itemStartPlanSec(song: SongPackage, plan: Plan, itemId: string): number | null {
  const entry = plan.entries.find((candidate) => candidate.itemId === itemId);
  if (!entry) return null;
  return entry === plan.entries[0] ? 0 - openingLeadSec(song, plan) : entry.planStartSec;
}

/** Where a play from the top starts: with its count, or with the opening lead when that reaches further back. */
export function playStartPlanSec(song: SongPackage, plan: Plan, countStartPlanSec: number | null): number {
  return Math.min(0, countStartPlanSec ?? 0, 0 - openingLeadSec(song, plan));
}
