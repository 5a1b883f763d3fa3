import { createStereoPair } from '../../bus/stereo-pair';
import { fadeTo, SOFT_EDGE_SEC } from '../../media/fade-to';
import { ownChannelOf, type SongOutputLayout } from './song-output-layout';
import type { SongBus, SongPath } from './song-path';

/**
 * Places a song on a device's outputs, as many of them as the graph has open: what is meant for another one is silent,
 * and never moves onto these. Throws when the graph refuses a node.
 *
 * A stereo sound that enters the wide signal lies on its first two channels, which are the band's.
 */
export function createRoutedPath(
  context: BaseAudioContext,
  layout: SongOutputLayout,
  master: AudioNode,
  output: AudioNode,
  openOutputs: number,
): SongPath {
  const { channels, cueChannel } = layout;
  const nodes: AudioNode[] = [];
  const made = <Made extends AudioNode>(node: Made): Made => {
    nodes.push(node);
    return node;
  };
  const wide = { channelCount: channels, channelCountMode: 'explicit', channelInterpretation: 'discrete' } as const;
  const splitter = () => made(new ChannelSplitterNode(context, { numberOfOutputs: channels }));
  const bus = (): SongBus => {
    const gain = made(new GainNode(context, wide));
    // An input of a merger has one channel: it takes the mean of a stereo stem's two.
    const ownChannels = made(new ChannelMergerNode(context, { numberOfInputs: channels }));
    const band = made(createStereoPair(context));
    ownChannels.connect(gain);
    band.connect(gain);
    return {
      gain,
      auditionInput: band,
      connectStem(stem, group) {
        const channel = ownChannelOf(group, layout);
        if (channel === null) stem.connect(band);
        else stem.connect(ownChannels, 0, channel);
      },
      connectCue(cue, from) {
        if (cueChannel !== null) cue.connect(ownChannels, from, cueChannel);
      },
    };
  };

  const fromMaster = splitter();
  // The master is the band's: the cues go around it.
  const cues = cueChannel === null ? null : splitter();
  const cueGains: GainNode[] = [];
  const opened = Math.max(1, Math.min(openOutputs, layout.outputs.length));
  const placed = made(new ChannelMergerNode(context, { numberOfInputs: opened }));
  master.connect(fromMaster);
  placed.connect(output);

  for (const [index, playing] of layout.outputs.slice(0, opened).entries()) {
    for (const { channel, weight } of playing) {
      if (cues && channel === cueChannel) {
        const gain = made(new GainNode(context, { gain: 0 }));
        cueGains.push(gain);
        cues.connect(gain, channel).connect(placed, 0, index);
      } else if (weight === 1) fromMaster.connect(placed, channel, index);
      else fromMaster.connect(made(new GainNode(context, { gain: weight })), channel).connect(placed, 0, index);
    }
  }

  const padInput = made(createStereoPair(context));
  padInput.connect(fromMaster);

  return {
    layout,
    buses: { straight: bus(), pitched: bus(), unpitched: bus() },
    padInput,
    connectBus(from) {
      from.connect(master);
      if (cues) from.connect(cues);
    },
    setCueLevel(level) {
      for (const { gain } of cueGains) fadeTo(context, gain, level, SOFT_EDGE_SEC);
    },
    close() {
      for (const node of nodes) node.disconnect();
    },
  };
}
