/*
 * Lets the user set the levels, key and tempo of a song that is otherwise played as recorded. The
 * values shown come from the stored row together with what has been typed for this slide but may
 * not be stored yet, and each control sends only its own field back through the levels store. The
 * arrangement and display sections below lead into the Song Editor.
 */
import { useStore } from 'zustand';
import { round } from '../../../../../../shared/values/rounding';
import { KeyTempoSection } from '../../../../kit/panel/key-tempo-section';
import { LevelField, VOLUME_ICONS } from '../../../../kit/panel/level-field';
import { PanelSection } from '../../../../kit/panel/panel';
import { Spell } from '../../../../window/spelling/spelling';
import { usePlaylists } from '../../../playlists/editor';
import { useSlideStore } from '../../state/slide-store';
import { useOpenSlide } from '../slide/open-slide';
import { EditArrangement } from './edit-song';
import { SongDisplay } from './song-display';
import { useSongOpening } from './use-song-opening';

const STEP = 5;

/** A song as it was recorded, at levels, a key and a tempo of its own. */
export function SongSimple() {
  const { row } = useOpenSlide();
  const { levels } = useSlideStore();
  // The selector picks out what was typed for this slide alone, so typing on another slide doesn't
  // draw this panel again.
  const { master, vocalLevel, keyOffset, tempoPercent } = levels.shown(
    row,
    useStore(levels.typed, (typed) => typed[row.id]),
  );
  // Both must hold: this very slide is on air, and it is so in a service. Only the key and tempo
  // section is held by it; the levels stay free.
  const isHeld = usePlaylists(({ songOnAir }) => songOnAir?.slideId === row.id && songOnAir.inService);
  const { song } = row;
  const opening = useSongOpening(row.id, song);
  // Levels are stored as fractions and shown as whole percentages. Rounding hides floating-point
  // remainders: 0.29 * 100 comes to 28.999999999999996 and is shown as 29.
  const percent = (level: number) => round(level * 100, 0);
  // Shared by both layouts below, so the volume behaves the same whether or not a vocals slider
  // stands beside it.
  const volume = {
    label: 'Volume',
    step: STEP,
    percent: percent(master),
    // The way back from percent: 60 on the slider is sent as 0.6.
    onChange: (moved: number) => levels.change(row.id, { master: moved / 100 }),
  };
  // Stands after the hooks, which accept a null song, so that their order stays the same on each
  // render.
  if (!song) return null;
  return (
    <>
      <PanelSection title={song.hasVocals ? 'Levels' : 'Volume'}>
        {song.hasVocals ? (
          <>
            <LevelField {...volume} />
            <LevelField
              label="Vocals"
              step={STEP}
              percent={percent(vocalLevel)}
              onChange={(moved) => levels.change(row.id, { vocalLevel: moved / 100 })}
            />
          </>
        ) : (
          <LevelField {...volume} icons={VOLUME_ICONS} />
        )}
      </PanelSection>
      <KeyTempoSection
        songKey={song.key}
        held={isHeld}
        keyOffset={keyOffset}
        tempoPercent={tempoPercent}
        onKeyOffset={(offset) => levels.change(row.id, { keyOffset: offset })}
        onTempoPercent={(tempo) => levels.change(row.id, { tempoPercent: tempo })}
      />
      <PanelSection title="Arrangement">
        <p className="qx-note">
          <Spell>Sections and instruments as recorded</Spell>
        </p>
        <EditArrangement />
      </PanelSection>
      <SongDisplay song={song} opening={opening} />
    </>
  );
}
