import type { SongMix } from '../../playback/song-on-air';
import type { CoreRole } from '../package/manifest';
import { VOCAL_GROUP_ID } from '../slide/simple-controls';
import { type ArrangementMix, channelOf } from './channels';
import { type MixedSong, playedStems } from './mix-files';
import { isStemSilenced, type PlayedStem, solosOf } from './solos';

/** How long the levels take to follow, at equal power, when a playing song is given a whole mix at once. */
export const MIX_EASE_SEC = 0.4;

/** The level of every file that a mix plays, by file; 1 is as recorded. The master is none of them. */
export function fileLevels(mix: ArrangementMix, song: MixedSong, on: SongMix): ReadonlyMap<string, number> {
  return new Map(
    on === 'full'
      ? stemLevels(mix, song).map(({ file, level }) => [file, level])
      : song.audio.coreTier.map(({ file, role }) => [file, sumLevel(mix, role, song)]),
  );
}

/** How loud each stem of the Full mix plays, with every fader, mute and solo. */
export function stemLevels(mix: ArrangementMix, song: MixedSong): (PlayedStem & { readonly level: number })[] {
  const solos = solosOf(mix, song);
  return playedStems(song).map(({ file, group }) => {
    const faders = channelOf(mix.groups, group).level * channelOf(mix.stems, file).level;
    return { file, group, level: isStemSilenced(mix, { file, group }, solos) ? 0 : faders };
  });
}

/**
 * How loud a sum of the Simple mix plays, which moves the vocals alone. They follow the first singer of the Full mix,
 * so that a solo elsewhere silences them too, unless the Full mixer is switched off or the song has no stems.
 */
export function sumLevel(mix: ArrangementMix, role: CoreRole, song: MixedSong): number {
  if (role !== 'vocals') return 1;
  const singer =
    mix.fullMixer === false ? undefined : stemLevels(mix, song).find(({ group }) => group === VOCAL_GROUP_ID);
  if (singer) return singer.level;
  const { muted, level } = channelOf(mix.groups, VOCAL_GROUP_ID);
  return muted ? 0 : level;
}

/** Brings the Simple mix up to the Full mix's loudness: its sums were scaled down so that none clips. */
export function simpleMixMakeUpGain({ audio }: MixedSong): number {
  return audio.coreTierGain > 0 ? 1 / audio.coreTierGain : 1;
}
