import type { SongLiveMix } from '../../../playback/song-on-air';
import { canonicalJson } from '../../../values/json';
import type { SlotChannels } from '../../slide/song-slot';
import { type ArrangementMix, type ChannelMixes, channelOf, levelsDiffer } from '../channels';

/** Every group and stem as recorded. */
export const RECORDED_MIX: SongLiveMix = { groups: {}, stems: {}, master: 1 };

/** A mix as it is heard: it holds only what differs from the recording. */
export function mixOf({ groups, stems, master = 1 }: ArrangementMix): SongLiveMix {
  return { groups: changedOnly(groups), stems: changedOnly(stems), master: heardLevel(master) };
}

/** Whether two mixes sound alike, whatever they store. */
export function sameMix(a: ArrangementMix, b: ArrangementMix): boolean {
  return canonicalJson(mixOf(a)) === canonicalJson(mixOf(b));
}

function changedOnly(channels: ChannelMixes = {}): SlotChannels {
  const heard = Object.keys(channels).map((id) => {
    const channel = channelOf(channels, id);
    return [id, { ...channel, level: heardLevel(channel.level) }] as const;
  });
  return Object.fromEntries(heard.filter(([, { level, muted, soloed }]) => level !== 1 || muted || soloed));
}

/** A fader that was put back by hand is as if it had never been moved. */
const heardLevel = (level: number) => (levelsDiffer(level, 1) ? level : 1);
