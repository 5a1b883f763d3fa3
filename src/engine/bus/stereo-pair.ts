/**
 * A gain of exactly two channels, mixed as speakers are: a mono sound comes out on both, a surround one folded down.
 * A channel splitter needs one before it, since it gives a mono sound to its first output alone.
 */
export function createStereoPair(context: BaseAudioContext): GainNode {
  return new GainNode(context, {
    channelCount: 2,
    channelCountMode: 'explicit',
    channelInterpretation: 'speakers',
  });
}
