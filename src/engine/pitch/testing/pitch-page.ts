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

  const { engine, lines } = openEngine();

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

/** Closes graphs at several moments of their loading; answers what the engine made of it. */
export async function closeWhileLoading() {
  const { engine, lines } = openEngine();
  for (const afterMs of [0, 1, 2, 4, 8, 16]) {
    const context = new AudioContext();
    const loaded = engine.ensureLoaded(context);
    await wait(afterMs);
    await context.close();
    await loaded;
  }
  return { lines, failed: engine.failed };
}

function openEngine() {
  const lines: unknown[] = [];
  const write = (name: string, payload?: object) => void lines.push([name, payload]);
  return { engine: createPitchEngine({ log: { event: write, warn: write, error: write } }), lines };
}

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
