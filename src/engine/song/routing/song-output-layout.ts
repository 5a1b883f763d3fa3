import { VOCAL_GROUP_ID } from '../../../shared/songs/slide/simple-controls';
import { ownMember } from '../../../shared/values/json';
import { type ChannelMap, isStandardMap, outputCount } from '../../bus/channel-map';

/**
 * How a multitrack song lies on a device with outputs of their own for its click, its groups or its vocals. Its sound is
 * one wide signal: the band's left and right, the cues, each send, and the vocals.
 */
export interface SongOutputLayout {
  readonly channels: number;
  /** Where the click and the calls are; null when no monitor plays them. */
  readonly cueChannel: number | null;
  /** Groups that are sent to one output share its channel. */
  readonly sendChannels: Readonly<Record<string, number>>;
  readonly vocalsChannel: number | null;
  /** What each output of the device plays, from its first one on. */
  readonly outputs: readonly (readonly WeightedChannel[])[];
}

export interface WeightedChannel {
  readonly channel: number;
  readonly weight: number;
}

/** The band's own channels. */
const LEFT = 0;
const RIGHT = 1;

/** Two channels summed at full level would clip. */
const SUM: readonly WeightedChannel[] = [
  { channel: LEFT, weight: 0.5 },
  { channel: RIGHT, weight: 0.5 },
];

/** Null for a song that plays on the main as everything else does. */
export function songOutputLayout(map: ChannelMap): SongOutputLayout | null {
  if (isStandardMap(map)) return null;
  const outputs: WeightedChannel[][] = Array.from({ length: outputCount(map) }, () => []);
  const play = (output: number, ...channels: readonly WeightedChannel[]) => outputs[output - 1]?.push(...channels);
  let channels = RIGHT + 1;

  const isStereo = map.songMain.length === 2 && !map.songMainMono;
  for (const [index, output] of map.songMain.entries()) {
    play(output, ...(isStereo ? [{ channel: index, weight: 1 }] : SUM));
  }

  const cueChannel = map.monitor && channels++;
  for (const output of map.monitor ?? []) play(output, { channel: cueChannel ?? 0, weight: 1 });

  const sentTo = [...new Set(Object.values(map.sends))].sort((a, b) => a - b);
  const channelOfSend = new Map(sentTo.map((output) => [output, channels++]));
  for (const [output, channel] of channelOfSend) play(output, { channel, weight: 1 });
  const sendChannels = Object.fromEntries(
    Object.entries(map.sends).map(([group, output]) => [group, channelOfSend.get(output) ?? LEFT]),
  );

  const vocalsChannel = map.vocals && channels++;
  if (map.vocals !== null) play(map.vocals, { channel: vocalsChannel ?? 0, weight: 1 });
  return { channels, cueChannel, sendChannels, vocalsChannel, outputs };
}

/** The one channel that a group of stems plays on in place of the band's two; null when it plays with the band. */
export function ownChannelOf(group: string, { sendChannels, vocalsChannel }: SongOutputLayout): number | null {
  return ownMember(sendChannels, group) ?? (group === VOCAL_GROUP_ID ? vocalsChannel : null);
}
