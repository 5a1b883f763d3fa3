/*
 * Draws the chord, style and capo choices of a song and hands each pick to the playback store. No
 * choice is kept here: the values shown come from `view`, so a pick shows once a new view arrives.
 * Style appears only while chords are in the corner, and capo whenever chords aren't off.
 */
import { useId } from 'react';
import type { LyricDisplay } from '../../../../../shared/songs/lyrics/lyric-choices';
import { CapoStepper } from '../../../kit/controls/capo-stepper';
import { OptionRow } from '../../../kit/controls/option-row';
import { CHORD_MODE_OPTIONS, MUSICIANS_VIEW_OPTIONS, PillChoice } from '../../../kit/controls/tab-pills';
import { lyricsPicking, type SongControlsView } from '../../facts/song-controls';
import { usePlayback } from '../../store/playback-context';

/** How the musicians read the song on air, for this play. */
export function SongDisplayRows({ view }: { readonly view: SongControlsView }) {
  const { setSongLyrics, setSongCapo } = usePlayback();
  const { slideId, song, display, capoFret, keyOffset } = view;
  // Prefixes the names of both pill groups, so that two mounted copies of these rows don't share
  // one.
  const name = useId();
  // Takes just the field that was picked; `lyricsPicking` gets the view with it.
  const pick = (picked: Partial<LyricDisplay>) => setSongLyrics(slideId, lyricsPicking(view, picked));
  return (
    <>
      <OptionRow label="Chords">
        <PillChoice
          name={`${name}-chords`}
          label="Chords"
          options={CHORD_MODE_OPTIONS}
          value={display.chords}
          onSelect={(chords) => pick({ chords })}
        />
      </OptionRow>
      {display.chords === 'corner' && (
        <OptionRow label="Style">
          <PillChoice
            name={`${name}-style`}
            label="Style"
            options={MUSICIANS_VIEW_OPTIONS}
            value={display.musiciansView}
            onSelect={(musiciansView) => pick({ musiciansView })}
          />
        </OptionRow>
      )}
      {display.chords !== 'off' && (
        <OptionRow label="Capo">
          <CapoStepper
            fret={capoFret}
            song={{ key: song.key, offset: keyOffset }}
            onChange={(fret) => setSongCapo(slideId, fret)}
          />
        </OptionRow>
      )}
    </>
  );
}
