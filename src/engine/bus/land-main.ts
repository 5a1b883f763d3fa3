import { landingWidth, type MainLanding } from './channel-map';

/**
 * Connects the stereo pair `from` to `to`, which keeps its channels apart: straight through, or with each channel on
 * its output of the landing. Answers the nodes it built, for the caller to disconnect when the landing changes.
 */
export function landMain(
  context: BaseAudioContext,
  from: AudioNode,
  to: AudioNode,
  landing: MainLanding | null,
): readonly AudioNode[] {
  if (!landing) {
    from.connect(to);
    return [];
  }
  const splitter = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
  const merger = new ChannelMergerNode(context, { numberOfInputs: Math.max(2, landingWidth(landing)) });
  from.connect(splitter);
  splitter.connect(merger, 0, landing.left - 1);
  if (landing.right !== null) splitter.connect(merger, 1, landing.right - 1);
  merger.connect(to);
  return [splitter, merger];
}
