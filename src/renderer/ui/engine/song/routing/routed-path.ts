import { createStereoPair } from '../../bus/stereo-pair';
import { fadeTo, SOFT_EDGE_SEC } from '../../media/fade-to';
import { ownChannelOf, type SongOutputLayout, type WeightedChannel } from './song-output-layout';
import type { PathEnds, SongPath } from './song-path';

/**
 * Places a song on a device's outputs, as many of them as the graph has open: what is meant for another one is silent,
 * and never moves onto these. Throws when the graph refuses a node.
 */
export function createRoutedPath(
  context: BaseAudioContext,
  layout: SongOutputLayout,
  { buses, master, output }: PathEnds,
): SongPath {
  const { channels, cueChannel } = layout;
  const nodes: AudioNode[] = [];
  const cueGains: GainNode[] = [];

  function made<Made extends AudioNode>(node: Made): Made {
    nodes.push(node);
    return node;
  }
  const merger = (width: number) => made(new ChannelMergerNode(context, { numberOfInputs: width }));
  const splitter = (width: number) => made(new ChannelSplitterNode(context, { numberOfOutputs: width }));

  /** One channel of a splitter onto an input of a merger. */
  function place(from: AudioNode, { channel, weight }: WeightedChannel, to: AudioNode, input: number): void {
    const isCue = from === finished && channel === cueChannel;
    if (weight === 1 && !isCue) {
      from.connect(to, channel, input);
      return;
    }
    const gain = made(new GainNode(context, { gain: isCue ? 0 : weight }));
    if (isCue) cueGains.push(gain);
    from.connect(gain, channel).connect(to, 0, input);
  }

  /** A stereo input on one channel of a merger, or on the band's two. */
  function stereoInto(to: AudioNode, channel: number | null): AudioNode {
    const input = made(createStereoPair(context));
    const sides = splitter(2);
    input.connect(sides);
    for (const side of [0, 1]) {
      place(sides, { channel: side, weight: channel === null ? 1 : 0.5 }, to, channel ?? side);
    }
    return input;
  }

  const fromMaster = made(
    new GainNode(context, { channelCount: channels, channelCountMode: 'explicit', channelInterpretation: 'discrete' }),
  );
  const finished = splitter(channels);
  const opened = Math.max(1, Math.min(context.destination.channelCount, layout.outputs.length));
  const placed = merger(opened);
  fromMaster.connect(finished);
  placed.connect(output);
  for (const [index, playing] of layout.outputs.slice(0, opened).entries()) {
    for (const channel of playing) place(finished, channel, placed, index);
  }

  // The master is the band's: the cues go around it.
  const fromBuses = splitter(channels);
  const [band, around] = [merger(channels), merger(channels)];
  band.connect(master);
  around.connect(fromMaster);
  for (let channel = 0; channel < channels; channel += 1) {
    fromBuses.connect(channel === cueChannel ? around : band, channel, channel);
  }

  const intoBus = { pitched: merger(channels), unpitched: merger(channels) };
  intoBus.pitched.connect(buses.pitched);
  intoBus.unpitched.connect(buses.unpitched);
  const cueInput =
    cueChannel === null ? null : made(new GainNode(context, { channelCount: 1, channelCountMode: 'explicit' }));
  if (cueChannel !== null) cueInput?.connect(intoBus.unpitched, 0, cueChannel);
  const groupInputs = new Map<string, AudioNode>();

  return {
    layout,
    fromBuses,
    fromMaster,
    cueInput,
    auditionInput: stereoInto(intoBus.unpitched, null),
    padInput: stereoInto(around, null),
    groupInput(group, bus) {
      const name = `${bus} ${group}`;
      const input = groupInputs.get(name) ?? stereoInto(intoBus[bus], ownChannelOf(group, layout));
      groupInputs.set(name, input);
      return input;
    },
    setCueLevel(level) {
      for (const { gain } of cueGains) fadeTo(context, gain, level, SOFT_EDGE_SEC);
    },
    close() {
      for (const node of nodes) node.disconnect();
    },
  };
}
