import { type ArrangementMix, channelOf } from './channels';
import { type LoadedStem, type MixedSong, playedStems } from './mix-files';

/**
 * What mutes and solos silence, whatever the faders say. While anything is soloed only soloed channels sound: a soloed
 * group with all its stems, a soloed stem alone within its group. A mute wins over a solo on its own channel, which
 * still silences the others.
 */
export interface Solos {
  readonly any: boolean;
  readonly groupsOfSoloedStems: ReadonlySet<string>;
}

export type PlayedStem = Pick<LoadedStem, 'file' | 'group'>;

/** Only what the song plays can solo: a solo left on a stem that it no longer has silences nothing. */
export function solosOf({ groups, stems }: ArrangementMix, song: MixedSong): Solos {
  const played = playedStems(song);
  const soloed = played.filter(({ file }) => channelOf(stems, file).soloed);
  return {
    any: soloed.length > 0 || played.some(({ group }) => channelOf(groups, group).soloed),
    groupsOfSoloedStems: new Set(soloed.map(({ group }) => group)),
  };
}

/** Whether a group is carried through the solos by a stem of its own. */
export function anyStemSoloed(mix: ArrangementMix, group: string, song: MixedSong): boolean {
  return solosOf(mix, song).groupsOfSoloedStems.has(group);
}

export function groupSilenced(mix: ArrangementMix, group: string, song: MixedSong): boolean {
  return isGroupSilenced(mix, group, solosOf(mix, song));
}

export function stemSilenced(mix: ArrangementMix, stem: PlayedStem, song: MixedSong): boolean {
  return isStemSilenced(mix, stem, solosOf(mix, song));
}

export function isStemSilenced(mix: ArrangementMix, { file, group }: PlayedStem, solos: Solos): boolean {
  const { muted, soloed } = channelOf(mix.stems, file);
  const hasSoloedSibling = !soloed && solos.groupsOfSoloedStems.has(group);
  return muted || hasSoloedSibling || isGroupSilenced(mix, group, solos);
}

function isGroupSilenced({ groups }: ArrangementMix, group: string, solos: Solos): boolean {
  const { muted, soloed } = channelOf(groups, group);
  return muted || (solos.any && !soloed && !solos.groupsOfSoloedStems.has(group));
}
