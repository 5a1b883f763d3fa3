import { fadeTo, SOFT_EDGE_SEC } from '../media/fade-to';
import type { MainOutput } from './channel-map';
import { createStereoPair } from './stereo-pair';

/** A key and tempo processor, as a graph holds it: closed with the graph, or at once when the graph can't take it. */
export interface PitchNode {
  readonly node: AudioNode;
  close(): void;
}

/** A media element's sound on the main's pair, its two channels each with a level of its own. */
export interface SplitTrackGraph {
  /** The placed pair, for the bus's input. */
  readonly output: AudioNode;
  setLevels(left: number, right: number): void;
  /** The music goes on, and moves without a click. */
  setPlacement(placement: MainOutput): void;
  /** Puts a processor before the channels are split. One that comes too late, or second, is closed. */
  insertPitchNode(pitchNode: PitchNode): void;
  /** Takes out and closes a processor that died, which would silence the sound. */
  removePitchNode(): void;
  disconnect(): void;
}

export interface SplitTrackOptions {
  readonly leftVolume: number;
  readonly rightVolume: number;
  readonly placement: MainOutput;
}

/** Two channels at full level on one output would clip. */
const SUM_ATTENUATION = 0.5;

export function createSplitTrackGraph(
  context: BaseAudioContext,
  source: AudioNode,
  options: SplitTrackOptions,
): SplitTrackGraph {
  const pair = createStereoPair(context);
  const splitter = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
  const merger = new ChannelMergerNode(context, { numberOfInputs: 2 });
  /** From each of the two channels to each side. */
  const ways = [0, 1].flatMap((channel) =>
    [0, 1].map((side) => {
      const node = new GainNode(context, { gain: 0 });
      splitter.connect(node, channel).connect(merger, 0, side);
      return { node, channel, side };
    }),
  );

  let { leftVolume, rightVolume, placement } = options;
  let pitchNode: PitchNode | null = null;
  let disconnected = false;

  function applyLevels(seconds: number) {
    for (const { node, channel, side } of ways) {
      const level = placedLevel(channel === 0 ? leftVolume : rightVolume, placement);
      fadeTo(context, node.gain, leadsTo(side, channel, placement) ? level : 0, seconds);
    }
  }

  function connectSource() {
    (pitchNode ? source.connect(pitchNode.node) : source).connect(pair);
  }

  connectSource();
  pair.connect(splitter);
  applyLevels(0);

  return {
    output: merger,
    setLevels(left, right) {
      leftVolume = left;
      rightVolume = right;
      applyLevels(SOFT_EDGE_SEC);
    },
    setPlacement(next) {
      if (next === placement) return;
      placement = next;
      applyLevels(SOFT_EDGE_SEC);
    },
    insertPitchNode(offered) {
      if (pitchNode || disconnected) {
        offered.close();
        return;
      }
      source.disconnect(pair);
      pitchNode = offered;
      connectSource();
    },
    removePitchNode() {
      if (!pitchNode || disconnected) return;
      source.disconnect(pitchNode.node);
      pitchNode.node.disconnect();
      pitchNode.close();
      pitchNode = null;
      connectSource();
    },
    disconnect() {
      if (disconnected) return;
      disconnected = true;
      for (const node of [source, pair, splitter, ...ways.map((way) => way.node), merger]) node.disconnect();
      pitchNode?.close();
    },
  };
}

/** Whether a channel is heard on a side; placed `left`, both are on the first alone. */
function leadsTo(side: number, channel: number, placement: MainOutput): boolean {
  if (placement === 'mono') return true;
  return side === (placement === 'stereo' ? channel : 0);
}

function placedLevel(level: number, placement: MainOutput): number {
  return placement === 'stereo' ? level : level * SUM_ATTENUATION;
}
