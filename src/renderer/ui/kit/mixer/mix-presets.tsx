/*
 * Draws one pill for each starting mix and lights those that the current mix matches. Nothing is
 * remembered here: the light is worked out from the mix on each render, so a pressed pill lights
 * only once the parent passes the taken mix back.
 */
import type { SongLiveMix } from '../../../../shared/playback/song-on-air';
import type { ArrangementMix } from '../../../../shared/songs/mix/channels';
import type { MixedSong } from '../../../../shared/songs/mix/mix-files';
import { MIX_PRESETS, matchesPreset, presetMix } from '../../../../shared/songs/mix/mixer/starting-mixes';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { TabPill, TabPills } from '../controls/choices/tab-pills';

/** The mixes to begin from. One is lit while the song's mix is exactly it. */
export function MixPresets({
  song,
  mix,
  onTake,
}: {
  readonly song: MixedSong;
  readonly mix: ArrangementMix;
  /**
   * Gets the preset's mix with the master that stands, or 1 where the mix has none: a master of
   * 0.5 stays 0.5.
   */
  readonly onTake: (mix: SongLiveMix) => void;
}) {
  const spell = useSpell();
  return (
    <TabPills fill ariaLabel={spell('Starting mixes')}>
      {MIX_PRESETS.map((preset) => {
        const isLit = matchesPreset(preset, mix, song);
        return (
          <TabPill
            key={preset.title}
            active={isLit}
            ariaPressed={isLit}
            onClick={() => onTake(presetMix(preset, song, mix.master ?? 1))}
          >
            <Spell>{preset.title}</Spell>
          </TabPill>
        );
      })}
    </TabPills>
  );
}
