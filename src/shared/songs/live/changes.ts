import type { SongLive, SongLiveChannel, SongLiveMix } from '../../playback/song-on-air';
import { isEmptySlot, ownMember } from '../../values/json';
import type { LyricDisplay, LyricDisplayChoice } from '../lyrics/lyric-choices';
import { lyricDisplayChoosing, lyricDisplayOf } from '../lyrics/lyric-display';
import { type ArrangementMix, type ChannelMixes, channelOf, levelsDiffer } from '../mix/channels';
import { sameSongLive } from './same-live';

/**
 * What the operator changes of a song for the play on air. Each writer takes this play's record, null while nothing is
 * changed, and answers the next. A record holds only what differs from the slide's own, so there is something to reset
 * exactly while there is a record.
 */
export const NO_SONG_LIVE: SongLive = {
  groups: {},
  lyrics: { linesPerPage: null, chords: null, musiciansView: null },
};

type LiveChannels = SongLive['groups'];

export function withGroup(
  live: SongLive | null,
  own: ArrangementMix,
  groupId: string,
  change: SongLiveChannel,
): SongLive | null {
  const { groups, ...others } = live ?? NO_SONG_LIVE;
  return record({ ...others, groups: withChannel(groups, own.groups, groupId, change) });
}

export function withStem(
  live: SongLive | null,
  own: ArrangementMix,
  file: string,
  change: SongLiveChannel,
): SongLive | null {
  const { stems = {}, ...others } = live ?? NO_SONG_LIVE;
  return record({ ...others, stems: withChannel(stems, own.stems, file, change) });
}

/** Takes every fader, mute and solo from a whole mix, whatever this play held of them before. */
export function withMix(live: SongLive | null, own: ArrangementMix, mix: SongLiveMix): SongLive | null {
  const groups = mixOver(own.groups, mix.groups);
  const stems = mixOver(own.stems, mix.stems);
  return withMaster({ ...(live ?? NO_SONG_LIVE), groups, stems }, own, mix.master);
}

export function withMaster(live: SongLive | null, own: ArrangementMix, level: number): SongLive | null {
  const { master: _, ...others } = live ?? NO_SONG_LIVE;
  return record(levelsDiffer(level, own.master ?? 1) ? { ...others, master: level } : others);
}

/** `reads` is how the slide's own switch reads, also when nobody ever turned it. */
export function withFullMixer(live: SongLive | null, reads: boolean, on: boolean): SongLive | null {
  const { fullMixer: _, ...others } = live ?? NO_SONG_LIVE;
  return record(on === reads ? others : { ...others, fullMixer: on });
}

export function withLyrics(live: SongLive | null, own: LyricDisplay, choice: LyricDisplayChoice): SongLive | null {
  return record({ ...(live ?? NO_SONG_LIVE), lyrics: lyricDisplayChoosing(lyricDisplayOf(choice, own), own) });
}

/** This play's capo; null is the arrangement's. */
export function capoOver(fret: number, arrangementFret: number): number | null {
  return fret === arrangementFret ? null : fret;
}

function withChannel(
  held: LiveChannels,
  own: ChannelMixes | undefined,
  id: string,
  change: SongLiveChannel,
): LiveChannels {
  return { ...held, [id]: changedParts(own, id, { ...ownMember(held, id), ...change }) };
}

function mixOver(own: ChannelMixes = {}, mix: ChannelMixes): LiveChannels {
  const ids = Object.keys({ ...own, ...mix });
  return Object.fromEntries(ids.map((id) => [id, changedParts(own, id, channelOf(mix, id))]));
}

/** What a change holds that the slide's own channel doesn't. */
function changedParts(
  channels: ChannelMixes | undefined,
  id: string,
  { level, muted, soloed }: SongLiveChannel,
): SongLiveChannel {
  const own = channelOf(channels, id);
  return {
    ...(level !== undefined && levelsDiffer(level, own.level) && { level }),
    ...(muted !== undefined && muted !== own.muted && { muted }),
    ...(soloed !== undefined && soloed !== own.soloed && { soloed }),
  };
}

/** The record without the channels back at the slide's own; null when it changes nothing any more. */
function record({ groups, stems = {}, ...others }: SongLive): SongLive | null {
  const changedStems = changedChannels(stems);
  const live = {
    ...others,
    groups: changedChannels(groups),
    ...(!isEmptySlot(changedStems) && { stems: changedStems }),
  };
  return sameSongLive(live, NO_SONG_LIVE) ? null : live;
}

function changedChannels(channels: LiveChannels): LiveChannels {
  return Object.fromEntries(Object.entries(channels).filter(([, channel]) => !isEmptySlot(channel)));
}
