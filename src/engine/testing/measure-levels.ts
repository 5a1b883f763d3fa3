/** What a node's first channels sound like now: the level (RMS) of each, over a tenth of a second. For use in a page. */
export async function measureLevels(node: AudioNode, channels: number): Promise<number[]> {
  const { context } = node;
  const frames = 4096;
  const splitter = new ChannelSplitterNode(context, { numberOfOutputs: channels });
  const analysers = Array.from({ length: channels }, () => new AnalyserNode(context, { fftSize: frames }));
  analysers.forEach((analyser, channel) => void splitter.connect(analyser, channel));
  node.connect(splitter);

  const end = context.currentTime + 0.1;
  while (context.currentTime < end) await new Promise((resolve) => setTimeout(resolve, 10));

  const levels = analysers.map((analyser) => {
    const samples = new Float32Array(frames);
    analyser.getFloatTimeDomainData(samples);
    return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / frames);
  });
  node.disconnect(splitter);
  return levels;
}
