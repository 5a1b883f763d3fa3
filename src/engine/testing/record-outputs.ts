/*
 * Captures what a PulseAudio sink plays and splits it into one sample array per output. The sink's
 * channel map is read first: it sets how many channels the recorder delivers and how the
 * interleaved floats are taken apart.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { buffer } from 'node:stream/consumers';

const RATE = 48_000;

/** Records the outputs of a sound server's device one by one; answers the samples of each. `env` leads to the server. */
export async function recordOutputs(
  env: NodeJS.ProcessEnv,
  device: string,
): Promise<() => Promise<readonly Float32Array[]>> {
  const told = execFileSync('pactl', ['-f', 'json', 'list', 'sinks'], { env, encoding: 'utf8' });
  const devices: readonly { name: string; channel_map: string }[] = JSON.parse(told);
  const map = devices.find(({ name }) => name === device)?.channel_map ?? '';
  const outputs = map.split(',').length;
  const format = ['--latency-msec=20', '--format=float32le', `--rate=${RATE}`, `--channels=${outputs}`];
  const recorder = spawn('parec', [`--device=${device}.monitor`, ...format, `--channel-map=${map}`], {
    env,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const recorded = buffer(recorder.stdout);
  // Resolves once data flows, so what is played after this call is recorded.
  await once(recorder.stdout, 'data');

  return async () => {
    recorder.kill('SIGINT');
    const bytes = await recorded;
    // Drops an incomplete last frame: with 2 outputs a frame has 8 bytes, so 20 bytes give 2
    // frames.
    const frames = Math.floor(bytes.length / 4 / outputs);
    const samples = new Float32Array(bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + frames * outputs * 4));
    return Array.from({ length: outputs }, (_, output) => samples.filter((_sample, at) => at % outputs === output));
  };
}
