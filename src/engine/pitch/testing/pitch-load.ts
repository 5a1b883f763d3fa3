import { silentLog } from '../../../shared/log';
import { createPitchEngine } from '../pitch-engine';

/** How long a stereo sound takes to be worked out, for each second of it, with its pitch moved or left alone. */
export async function loadOf(semitones: number): Promise<number> {
  const seconds = 2;
  const context = new OfflineAudioContext(2, seconds * 48_000, 48_000);
  const engine = createPitchEngine({ log: silentLog });
  await engine.ensureLoaded(context);
  const pitch = engine.createPitchNode(context, semitones, 1, false);
  const noise = new AudioBuffer({ numberOfChannels: 2, length: 48_000, sampleRate: 48_000 });
  for (const channel of [0, 1]) {
    noise.copyToChannel(
      Float32Array.from({ length: noise.length }, () => Math.random() - 0.5),
      channel,
    );
  }
  const source = new AudioBufferSourceNode(context, { buffer: noise, loop: true });
  source.connect(pitch?.node ?? context.destination);
  pitch?.node.connect(context.destination);
  source.start();
  // The processor makes its stretcher meanwhile.
  await new Promise((resolve) => setTimeout(resolve, 200));

  const started = performance.now();
  await context.startRendering();
  return (performance.now() - started) / 1000 / seconds;
}
