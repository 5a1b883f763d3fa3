import { recordedSections } from '../../../../../../shared/songs/arrangement/recorded-order';
import type { SongPackage, SongSection } from '../../../../../../shared/songs/package/manifest';
import { plan } from '../../../../../../shared/songs/plan/song-plan';
import type { SlotItem } from '../../../../../../shared/songs/slide/song-slot';

/** A section as a row of either list tells of it. */
export interface SectionWords {
  readonly sectionId: string;
  readonly type: string;
  readonly label: string;
  /** Null when nothing is sung. */
  readonly firstLine: string | null;
}

export interface OrderRow extends SectionWords {
  readonly itemId: string;
  /** From 1. */
  readonly number: number;
  /** At the recorded tempo; 0 for a section that the song lacks. */
  readonly durationSec: number;
  readonly padAfter: boolean;
}

/** What an order can be made of. */
export const paletteSections = (song: SongPackage): SectionWords[] => recordedSections(song).map(wordsOfSection);

export function orderRows(
  song: SongPackage,
  items: readonly SlotItem[],
  recordingEndSec: number | null,
): { readonly rows: readonly OrderRow[]; readonly durationSec: number } {
  const { entries, durationSec } = plan(song, items, recordingEndSec);
  const lengths = new Map(entries.map((entry) => [entry.itemId, entry.durationSec]));
  const sections = new Map(song.sections.map((section) => [section.id, section]));
  const rows = items.map(({ id, sectionId, padAfter }, index) => {
    const section = sections.get(sectionId);
    const words = section ? wordsOfSection(section) : { sectionId, type: '', label: sectionId, firstLine: null };
    return { ...words, itemId: id, number: index + 1, durationSec: lengths.get(id) ?? 0, padAfter };
  });
  return { rows, durationSec };
}

function wordsOfSection({ id, type, label, lines }: SongSection): SectionWords {
  return { sectionId: id, type, label, firstLine: lines[0]?.text ?? null };
}
