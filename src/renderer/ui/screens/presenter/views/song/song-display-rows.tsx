/*
 * Hands the chord and capo state of the song on air to ChordRows and sends each choice to the
 * playback store under the slide's id; a chord pick first goes through lyricsPicking, which turns
 * it into the change to send.
 */
import { ChordRows } from '../../../../kit/panel/chord-rows';
import { lyricsPicking, type SongControlsView } from '../../facts/song-controls';
import { usePlayback } from '../../state/playback-context';

/** How the musicians read the song on air, for this play. */
export function SongDisplayRows({ view }: { readonly view: SongControlsView }) {
  const { setSongLyrics, setSongCapo } = usePlayback();
  const { slideId, song, display, capoFret, keyOffset } = view;
  return (
    <ChordRows
      display={display}
      capo={{
        fret: capoFret,
        song: { key: song.key, offset: keyOffset },
        onChange: (fret) => setSongCapo(slideId, fret),
      }}
      onPick={(picked) => setSongLyrics(slideId, lyricsPicking(view, picked))}
    />
  );
}
