import type { SlotPatch } from '../../../shared/slides/apply-patch';
import { audioOf, type SlideDocument } from '../../../shared/slides/document';
import type { LegacyCells } from '../../../shared/slides/legacy/columns';

/** The slot that stores the level of a slide's bed; null for a slide without one, which must not get any. */
export function bedVolumeSlots(layers: SlideDocument, level: number): SlotPatch | null {
  const { background } = audioOf(layers);
  return background && { 'audio.background': { ...background, volume: level } };
}

/** The columns that store a vocal level: only a split track keeps it. */
export function vocalLevelColumns(level: number): Partial<LegacyCells> {
  return { split_track_enabled: 1, split_track_right_volume: level };
}
