import { QUANTUM } from '../pitch-shift';
import { rubberBandStretcher } from './stretcher';

/**
 * Runs the library's code for the first time, in a thread of its own: it is compiled as it first runs, for all threads,
 * and the sound that plays would break off meanwhile.
 */
self.onmessage = async ({ data: code }: MessageEvent<WebAssembly.Module>) => {
  const planes = [new Float32Array(QUANTUM).fill(0.5), new Float32Array(QUANTUM).fill(0.5)];
  const { setPitchScale, setFormantScale, process, available, retrieve } = await rubberBandStretcher(code, 48_000, 2);
  setPitchScale(1.1);
  setFormantScale(0.9);
  while (available() < QUANTUM) process(planes, QUANTUM);
  retrieve(planes, QUANTUM);
  self.postMessage('done');
};
