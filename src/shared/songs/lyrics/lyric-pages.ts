import { round } from '../../values/rounding';
import type { SongPackage } from '../package/manifest';

/** Whether the song's chords are shown anywhere. */
export function chordsEnabled(song: Pick<SongPackage, 'chordsEnabled'>): boolean {
  return song.chordsEnabled !== false;
}

/** Whether a line answers the one before it: its whole text stands in one pair of round brackets. */
export function isResponseLine(line: { text: string }): boolean {
  const text = line.text.trim();
  return text.length > 2 && text.startsWith('(') && text.indexOf(')') === text.length - 1;
}

/** The recording second at which a lyric page comes up; null when the page has no line. */
export function pageTimeSec(song: SongPackage, sectionId: string, page: number): number | null {
  return secondsBeforePage(song, sectionId, page, song.display.pageLeadSec);
}

/** The recording second at which a page's upcoming-line cue comes up; null when the page has no line. */
export function cueTimeSec(song: SongPackage, sectionId: string, page: number): number | null {
  return secondsBeforePage(song, sectionId, page, song.display.cueLeadSec);
}

function secondsBeforePage(song: SongPackage, sectionId: string, page: number, leadSec: number): number | null {
  const section = song.sections.find(({ id }) => id === sectionId);
  const firstLine = section?.lines[section.pages[page]?.[0] ?? -1];
  return firstLine === undefined ? null : round(firstLine.tSec - leadSec, 3);
}
