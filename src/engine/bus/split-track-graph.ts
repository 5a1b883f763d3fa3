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
  /** Wires the two gains anew; the music goes on. */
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
  const leftGain = new GainNode(context);
  const rightGain = new GainNode(context);
  const merger = new ChannelMergerNode(context, { numberOfInputs: 2 });

  let { leftVolume, rightVolume, placement } = options;
  let pitchNode: PitchNode | null = null;
  let disconnected = false;

  function applyLevels() {
    fadeTo(context, leftGain.gain, placedLevel(leftVolume, placement), 0);
    fadeTo(context, rightGain.gain, placedLevel(rightVolume, placement), 0);
  }

  function connectSource() {
    (pitchNode ? source.connect(pitchNode.node) : source).connect(pair);
  }

  connectSource();
  pair.connect(splitter);
  splitter.connect(leftGain, 0);
  splitter.connect(rightGain, 1);
  applyLevels();
  wireToMain(leftGain, rightGain, merger, placement);

  return {
    output: merger,
    setLevels(left, right) {
      leftVolume = left;
      rightVolume = right;
      fadeTo(context, leftGain.gain, placedLevel(left, placement), SOFT_EDGE_SEC);
      fadeTo(context, rightGain.gain, placedLevel(right, placement), SOFT_EDGE_SEC);
    },
    setPlacement(next) {
      if (next === placement) return;
      placement = next;
      applyLevels();
      leftGain.disconnect();
      rightGain.disconnect();
      wireToMain(leftGain, rightGain, merger, placement);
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
      for (const node of [source, pair, splitter, leftGain, rightGain, merger]) node.disconnect();
      pitchNode?.close();
    },
  };
}

/** Connects the gains of a sound's two channels to a merger of two inputs, as the placement lays them. */
function wireToMain(left: AudioNode, right: AudioNode, merger: ChannelMergerNode, placement: MainOutput): void {
  left.connect(merger, 0, 0);
  right.connect(merger, 0, placement === 'stereo' ? 1 : 0);
  if (placement !== 'mono') return;
  left.connect(merger, 0, 1);
  right.connect(merger, 0, 1);
}

function placedLevel(level: number, placement: MainOutput): number {
  return placement === 'stereo' ? level : level * SUM_ATTENUATION;
}
