import { round } from '../../../values/rounding';
import type { Wording } from '../../../words/wording';
import type { SlotChannel } from '../../slide/song-slot';
import { type ArrangementMix, channelOf, levelsDiffer } from '../channels';
import type { MixedSong } from '../mix-files';
import { fullMixerGroups, simpleMixerGroup } from './mixer-groups';

/** One thing that an arrangement mixes otherwise than it was recorded. */
export interface MixChange {
  /** The song's own name for it, or "Master". */
  readonly name: Wording;
  /** Whole per cent where it is a level. */
  readonly change: 'soloed' | 'muted' | number;
}

/** What the mixer's faders show moved: groups, their instruments, and the master last. */
export function mixChanges(song: MixedSong, mix: ArrangementMix): readonly MixChange[] {
  const groups = fullMixerGroups(song);
  const vocals = groups.length === 0 ? simpleMixerGroup(song) : null;
  const { master = 1 } = mix;
  return [
    ...groups.flatMap(({ id, name }) => changesOf(name, channelOf(mix.groups, id))),
    ...groups.flatMap(({ stems }) => stems.flatMap(({ file, label }) => changesOf(label, channelOf(mix.stems, file)))),
    ...(vocals ? changesOf(vocals.name, { ...channelOf(mix.groups, vocals.id), soloed: false }) : []),
    ...(levelsDiffer(master, 1) ? [{ name: { copy: 'Master' }, change: percentOf(master) }] : []),
  ];
}

/** "Bass muted", "Vocals at 70%": the song's own names stay as they are. */
export function mixChangeWords({ name, change }: MixChange, spell: (text: string) => string): string {
  const channel = 'copy' in name ? spell(name.copy) : name.name;
  return typeof change === 'number' ? `${channel} ${spell('at')} ${change}%` : `${channel} ${spell(change)}`;
}

function changesOf(channel: string, { level, muted, soloed }: SlotChannel): readonly MixChange[] {
  const name = { name: channel };
  return [
    ...(soloed ? [{ name, change: 'soloed' } as const] : []),
    ...(muted ? [{ name, change: 'muted' } as const] : []),
    ...(!muted && levelsDiffer(level, 1) ? [{ name, change: percentOf(level) }] : []),
  ];
}

const percentOf = (level: number): number => round(level * 100, 0);
