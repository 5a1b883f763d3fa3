/*
 * Lays out the sound fields of the open slide: volume, channel levels, key and tempo. Values come
 * from the form, and a handler passes `change` only the field it moved, so the others are left out
 * of the edit.
 */
import { KeyTempoSection } from '../../../../kit/panel/key-tempo-section';
import { LevelField, VOCAL_ICONS, VOLUME_ICONS } from '../../../../kit/panel/level-field';
import { PanelSection, SwitchField } from '../../../../kit/panel/panel';
import { usePlaylists } from '../../../playlists/editor';
import { useOpenSlide } from './open-slide';

export function Volume() {
  const { form, change } = useOpenSlide();
  return (
    <PanelSection title="Volume">
      <LevelField label="Volume" icons={VOLUME_ICONS} percent={form.volume} onChange={(volume) => change({ volume })} />
    </PanelSection>
  );
}

/** The vocals alone where the brand has a mixer for them, else both channels. */
export function SplitTrack() {
  const { form, change } = useOpenSlide();
  const hasMixer = usePlaylists((state) => state.flags.splitTrackMixerEnabled);
  // With the mixer on, the split-track switch and the left channel are not offered. The vocal
  // field writes `rightVolume`, the same value as the right channel below, so both layouts share
  // one setting.
  if (hasMixer) {
    return (
      <PanelSection title="Vocal Level">
        <LevelField
          label="Vocal Level"
          icons={VOCAL_ICONS}
          percent={form.rightVolume}
          onChange={(rightVolume) => change({ rightVolume })}
        />
      </PanelSection>
    );
  }
  // The channel fields appear only while the switch is on. Turning it off sends `splitTrack` alone
  // and leaves both channel levels out of the change.
  return (
    <PanelSection title="Split track">
      <SwitchField
        label="Split-track audio"
        checked={form.splitTrack}
        onChange={(splitTrack) => change({ splitTrack })}
      />
      {form.splitTrack && (
        <>
          <LevelField
            isLong
            label="Left Channel (Backing)"
            percent={form.leftVolume}
            onChange={(leftVolume) => change({ leftVolume })}
          />
          <LevelField
            isLong
            label="Right Channel (Vocals)"
            percent={form.rightVolume}
            onChange={(rightVolume) => change({ rightVolume })}
          />
        </>
      )}
    </PanelSection>
  );
}

export function KeyTempo() {
  // The song's key is read from the row and has no handler here; only the offset and the tempo are
  // edited, and both live in the form.
  const { row, form, change } = useOpenSlide();
  return (
    <KeyTempoSection
      songKey={row.music_key}
      keyOffset={form.keyOffset}
      tempoPercent={form.tempo}
      onKeyOffset={(keyOffset) => change({ keyOffset })}
      onTempoPercent={(tempo) => change({ tempo })}
    />
  );
}
