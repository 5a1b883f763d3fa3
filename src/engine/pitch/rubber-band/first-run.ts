import { QUANTUM } from '../pitch-shift';
import { rubberBandStretcher } from './stretcher';

/** Long enough for the first shifted sound to come out. */
const QUANTA = 64;

/**
 * Runs the library's code for the first time, in a thread of its own: it is compiled as it first runs, for all threads,
 * and the sound that plays would break off meanwhile. Answers once it is over, however it went.
 */
self.onmessage = ({ data: code }: MessageEvent<WebAssembly.Module>) =>
  run(code).finally(() => self.postMessage('done'));

async function run(code: WebAssembly.Module) {
  const { setPitchScale, setFormantScale, process, retrieve } = await rubberBandStretcher(code, 48_000, 2);
  const planes = [new Float32Array(QUANTUM).fill(0.5), new Float32Array(QUANTUM).fill(0.5)];
  setPitchScale(1.1);
  setFormantScale(0.9);
  for (let quantum = 0; quantum < QUANTA; quantum += 1) {
    process(planes, QUANTUM);
    retrieve(planes, QUANTUM);
  }
}
