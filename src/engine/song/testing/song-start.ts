/*
 * Measures in a real audio graph how long a song takes to become audible, and how long plain
 * fetches of the same files take, to compare with. The engine plays through an analyser, which is
 * polled until a sample isn't zero. One audio context serves every call, while nodes and engine
 * are made anew and the engine is disposed of at the end.
 */
import { silentLog } from '../../../shared/log';
import { createPitchEngine } from '../../pitch/pitch-engine';
import { pageCueSounds } from '../cues/page-cue-sounds';
import { createSongNodes } from '../graph/song-nodes';
import { urlByteSource } from '../stems/byte-sources';
import { createSongEngine } from '../transport/song-engine';
import { silentSection, songOf } from './test-song';

const context = new AudioContext();

/** Milliseconds from opening a song to its first sound. Each stem is a file of the page. */
export async function startSong(files: readonly string[]): Promise<number> {
  // 140 bars of two seconds make a section of 280 s.
  const recorded = songOf([silentSection(140)]);
  const fullStems = files.map((file) => ({ file, label: file, group: file, pitched: true, cueOnly: false }));
  const output = new GainNode(context);
  const analyser = new AnalyserNode(context, { fftSize: 1024 });
  output.connect(analyser).connect(context.destination);
  const nodes = createSongNodes(context, { output, pitch: createPitchEngine({ log: silentLog }) });
  const engine = createSongEngine({
    nodes,
    log: silentLog,
    cueSounds: pageCueSounds,
    ended: () => undefined,
    failed: () => undefined,
  });

  // The clock starts after the graph and engine are made, so their construction isn't counted.
  const began = performance.now();
  await engine.load({
    song: { ...recorded, audio: { ...recorded.audio, fullStems } },
    items: [{ id: 'whole', sectionId: 'part-0' }],
    mix: {},
    on: 'full',
    open: (file) => urlByteSource(`/${file}`),
  });
  engine.play();
  const samples = new Float32Array(1024);
  do {
    // Waiting gives the page's other work a turn between two looks. Silence at the head of the
    // files counts as waiting time too.
    await new Promise((resolve) => setTimeout(resolve, 1));
    analyser.getFloatTimeDomainData(samples);
  } while (samples.every((sample) => sample === 0));
  const elapsed = performance.now() - began;
  engine.dispose();
  return elapsed;
}

/** Milliseconds for reading the same files whole. */
export async function readFiles(files: readonly string[]): Promise<number> {
  const began = performance.now();
  // Without no-store a repeated read could come from the HTTP cache.
  await Promise.all(files.map(async (file) => (await fetch(`/${file}`, { cache: 'no-store' })).arrayBuffer()));
  return performance.now() - began;
}
