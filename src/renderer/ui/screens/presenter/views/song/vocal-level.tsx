/*
 * Shows one vocal slider in percent, fed from one of two places. A song with a vocal level comes
 * first and is moved through its vocals group; otherwise the slide's own vocal percent is used, if
 * it has vocals.
 */
import { VOCAL_GROUP_ID } from '../../../../../../shared/songs/slide/simple-controls';
import { RangeSlider } from '../../../../kit/controls/range-slider';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { vocalLevelOf } from '../../facts/song-controls';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectHasVocals } from '../../state/selectors';
import { useSongControls } from './use-song-controls';

/** How loud the voices are: those of a film whose channels are apart, or those of the song's mix. */
export function VocalLevel() {
  // Checked outside Level, so that none of its subscriptions exist while the controls are off.
  return usePlaybackStore((state) => state.vocalControlsEnabled) && <Level />;
}

function Level() {
  const { setSongGroup, setVocalPercent } = usePlayback();
  const vocalPercent = usePlaybackStore((state) => state.vocalPercent);
  const hasVocals = usePlaybackStore(selectHasVocals);
  const song = useSongControls();
  const sung = song && vocalLevelOf(song);
  // Compared with null because 0 is a real level: silenced voices must keep their slider.
  if (song && sung !== null) {
    // The mix counts in fractions and the slider in whole percents, so 80 is sent as 0.8 and 0.8
    // is drawn as 80.
    const move = (percent: number) => setSongGroup(song.slideId, VOCAL_GROUP_ID, { level: percent / 100 });
    return <VocalSlider percent={Math.round(sung * 100)} onMove={move} />;
  }
  return hasVocals && <VocalSlider percent={vocalPercent} onMove={setVocalPercent} />;
}

function VocalSlider({ percent, onMove }: { readonly percent: number; readonly onMove: (percent: number) => void }) {
  const name = useSpell()('Vocal level');
  return (
    <div className="playback-volume-control qx-level">
      <span>
        <Spell>Vocal</Spell>
      </span>
      <RangeSlider
        min={0}
        max={100}
        value={percent}
        title={name}
        aria-label={name}
        onChange={({ currentTarget }) => onMove(currentTarget.valueAsNumber)}
      />
      <span>{percent}%</span>
    </div>
  );
}
