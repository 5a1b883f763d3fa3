import type { SongPackage } from '../../package/manifest';
import type { Plan, Position } from '../../plan/song-plan';
import type { PageSize } from '../lyric-choices';
import { comeUpSec, sectionOf } from './placed-page';
import { hasInstrumentalChords, lastSungEndSec, pages } from './section-pages';

/** What is announced in the corner before it comes up. */
export interface LineCue {
  readonly sectionId: string;
  /** The first line of a page; null for a section without words, announced by its chords. */
  readonly lineIndex: number | null;
}

/** The next page to come up, from `cueDurationSec` before it does. */
export function cue(
  song: SongPackage,
  { entries }: Plan,
  { itemIndex, planSec }: Position,
  { linesPerPage, cueingChords }: { linesPerPage: PageSize; cueingChords: boolean },
): LineCue | null {
  if (!entries[itemIndex]) return null;
  const { pageLeadSec, cueLeadSec, cueDurationSec } = song.display;
  /** When the singing of the page that came up last ends. */
  let sungEndPlanSec: number | null = null;

  for (const { sectionId, planStartSec, recordingStartSec, durationSec } of entries.slice(Math.max(0, itemIndex - 1))) {
    const section = sectionOf(song, sectionId);
    if (!section) continue;
    if (cueingChords && section.lines.length === 0 && hasInstrumentalChords(section)) {
      if (planStartSec <= planSec) continue;
      return planStartSec - planSec <= cueDurationSec ? { sectionId, lineIndex: null } : null;
    }

    const toPlanSec = planStartSec - recordingStartSec;
    for (const page of pages(section, linesPerPage)) {
      const comesUpSec = comeUpSec(song, section, page);
      if (comesUpSec - recordingStartSec >= durationSec) break;
      const comesUpPlanSec = comesUpSec + toPlanSec;
      if (comesUpPlanSec <= planSec) {
        const sungEnd = lastSungEndSec(section.lines, page);
        sungEndPlanSec = sungEnd === null ? null : sungEnd + toPlanSec;
        continue;
      }
      // Small pages turn over quickly: the next words would be announced over those still being sung.
      const isStillSung =
        linesPerPage < 4 && sungEndPlanSec !== null && comesUpPlanSec + pageLeadSec - sungEndPlanSec < cueLeadSec;
      const lineIndex = page[0] ?? null;
      return comesUpPlanSec - planSec <= cueDurationSec && !isStillSung ? { sectionId, lineIndex } : null;
    }
  }
  return null;
}
