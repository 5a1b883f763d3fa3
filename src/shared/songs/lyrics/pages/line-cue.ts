import type { SongPackage } from '../../package/manifest';
import type { Entry, Plan, Position } from '../../plan/song-plan';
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
  const fromBefore = entries.slice(Math.max(0, itemIndex - 1));
  for (const next of pagesOf(song, fromBefore, linesPerPage, cueingChords)) {
    const { sectionId, lineIndex, comesUpPlanSec } = next;
    if (comesUpPlanSec <= planSec) {
      if (lineIndex !== null) sungEndPlanSec = next.sungEndPlanSec;
      continue;
    }
    // Small pages turn over quickly: the next words would be announced over those still being sung.
    const isStillSung =
      lineIndex !== null &&
      linesPerPage < 4 &&
      sungEndPlanSec !== null &&
      comesUpPlanSec + pageLeadSec - sungEndPlanSec < cueLeadSec;
    return comesUpPlanSec - planSec <= cueDurationSec && !isStillSung ? { sectionId, lineIndex } : null;
  }
  return null;
}

/** What can be announced, with its place in the plan. */
interface AnnouncedPage extends LineCue {
  readonly comesUpPlanSec: number;
  /** Null when nobody was heard ending. */
  readonly sungEndPlanSec: number | null;
}

function* pagesOf(
  song: SongPackage,
  entries: readonly Entry[],
  linesPerPage: PageSize,
  withChords: boolean,
): Generator<AnnouncedPage> {
  for (const { sectionId, planStartSec, recordingStartSec, durationSec } of entries) {
    const section = sectionOf(song, sectionId);
    if (!section) continue;
    if (withChords && section.lines.length === 0 && hasInstrumentalChords(section)) {
      yield { sectionId, lineIndex: null, comesUpPlanSec: planStartSec, sungEndPlanSec: null };
    }
    const toPlanSec = planStartSec - recordingStartSec;
    for (const page of pages(section, linesPerPage)) {
      const comesUpSec = comeUpSec(song, section, page);
      if (comesUpSec - recordingStartSec >= durationSec) break;
      const sungEndSec = lastSungEndSec(section.lines, page);
      yield {
        sectionId,
        lineIndex: page[0] ?? null,
        comesUpPlanSec: comesUpSec + toPlanSec,
        sungEndPlanSec: sungEndSec === null ? null : sungEndSec + toPlanSec,
      };
    }
  }
}
