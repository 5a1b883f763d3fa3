/*
 * Sums up the chord settings in a short list, with the parts that don't apply left out.
 */
import type { LyricDisplay } from '../../../../../shared/songs/lyrics/lyric-choices';
import { CHORD_MODE_OPTIONS, MUSICIANS_VIEW_OPTIONS } from '../../../kit/controls/choices/tab-pills';

/** "Corner · page turn · Capo 2", in its parts. */
export function chordsSummary(
  { chords, musiciansView }: LyricDisplay,
  capoFret: number,
  spell: (copy: string) => string,
): string[] {
  const mode = CHORD_MODE_OPTIONS.find(({ value }) => value === chords)?.label;
  const style = MUSICIANS_VIEW_OPTIONS.find(({ value }) => value === musiciansView)?.label.toLowerCase();
  // Corner chords with capo 2 give three parts; with `off` the capo is dropped too, and fret 0 is
  // never told.
  const parts = [mode, chords === 'corner' && style, chords !== 'off' && capoFret > 0 && `Capo ${capoFret}`];
  return parts.flatMap((part) => (part ? [spell(part)] : []));
}
