import type { SongLive } from '../../playback/song-on-air';
import { isEmptySlot } from '../../values/json';
import type { LyricDisplay } from '../lyrics/lyric-choices';
import { lyricDisplayOf } from '../lyrics/lyric-display';
import { type ArrangementMix, type ChannelMixes, channelOf } from '../mix/channels';

/** The slide's mix with this play's faders, mutes and solos over it; the slide's own mix itself when there are none. */
export function liveMix<Mix extends ArrangementMix>(own: Mix, live: SongLive | null): Mix {
  if (!live) return own;
  const { groups, stems, master } = live;
  if (isEmptySlot(groups) && stems === undefined && master === undefined) return own;
  return {
    ...own,
    groups: channelsOver(own.groups, groups),
    ...(stems && { stems: channelsOver(own.stems, stems) }),
    ...(master !== undefined && { master }),
  };
}

/**
 * The arrangement that chooses the mix of the next Play. This play's faders have no say in it: one moved on the Full mix
 * would keep the song there after the switch is turned off.
 */
export function liveSwitched<Mix extends ArrangementMix>(own: Mix, live: Pick<SongLive, 'fullMixer'> | null): Mix {
  return live?.fullMixer === undefined ? own : { ...own, fullMixer: live.fullMixer };
}

export function liveDisplay(own: LyricDisplay, live: SongLive | null): LyricDisplay {
  return live ? lyricDisplayOf(live.lyrics, own) : own;
}

function channelsOver(own: ChannelMixes | undefined, changes: SongLive['groups']): ChannelMixes {
  const changed = Object.entries(changes).map(([id, change]) => [id, { ...channelOf(own, id), ...change }] as const);
  return { ...own, ...Object.fromEntries(changed) };
}
