import { createSplitTrackGraph } from '../../bus/split-track-graph';
import { recordSound } from '../../testing/record-sound';
import { createPitchEngine } from '../pitch-engine';
import { hearTone } from './tone';

/** A steady tone on its way through a slide's sound graph, and a pitch engine whose log lines are kept. */
export async function playTone() {
  const context = new AudioContext();
  const tone = new OscillatorNode(context, { frequency: 440 });
  const graph = createSplitTrackGraph(context, tone, { leftVolume: 0.5, rightVolume: 0.5, placement: 'stereo' });
  tone.start();

  const lines: unknown[] = [];
  const write = (name: string, payload?: object) => void lines.push([name, payload]);
  const engine = createPitchEngine({ log: { event: write, warn: write, error: write } });

  return {
    context,
    graph,
    engine,
    lines,
    /** Runs `change` a moment after the recording began; answers the whole, and its last half second. */
    async hear(change: () => unknown = () => undefined) {
      const recording = await recordSound(graph.output);
      await wait(100);
      await change();
      await wait(900);
      const sound = await recording.stop();
      return {
        whole: hearTone(sound, context.sampleRate),
        end: hearTone(sound.slice(-context.sampleRate / 2), context.sampleRate),
      };
    },
  };
}

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
