export { hearTone } from '../../pitch/testing/tone';
export { measureLevels } from '../../testing/measure-levels';
export { recordSound } from '../../testing/record-sound';
export { createIdentifyTone, startedWithin } from '../identify-tone';
export { identifyToneBuffer } from '../identify-tone-buffer';
export { createOutputBus } from '../output-bus';
export { createAudioRouting } from '../routing/audio-routing';
export { createSplitTrackGraph, type PitchNode } from '../split-track-graph';
export { createWindowOutputs } from '../window-outputs';

/** A steady stereo sound: each side's level is simply its number. */
export function steadyPair(context: AudioContext, left: number, right: number): AudioNode {
  // Input n of the merger becomes channel n of its output, so `left` goes to channel 0 and `right`
  // to channel 1.
  const pair = new ChannelMergerNode(context, { numberOfInputs: 2 });
  for (const [side, offset] of [left, right].entries()) {
    // A constant source gives its offset as each sample: with 0.25 and 0.5, the two channels
    // measure 0.25 and 0.5.
    const source = new ConstantSourceNode(context, { offset });
    source.connect(pair, 0, side);
    // Without a start it gives silence.
    source.start();
  }
  return pair;
}
