import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const run = promisify(execFile);

/** A sound file of one constant sample value: what is heard of it is the gain of its way, free of any waveform. */
export function makeSteadySound(
  file: string,
  { value, seconds }: { value: number; seconds: number },
): Promise<unknown> {
  return make(file, `aevalsrc=${value}:s=48000:d=${seconds}`);
}

/** A video of one colour, in ffmpeg's spelling. */
export function makeColourVideo(file: string, { colour, seconds }: { colour: string; seconds: number }) {
  return make(file, `color=${colour}:s=1280x720:r=30:d=${seconds}`, '-pix_fmt', 'yuv420p');
}

function make(file: string, source: string, ...how: string[]): Promise<unknown> {
  return run('ffmpeg', ['-loglevel', 'error', '-f', 'lavfi', '-i', source, ...how, file]);
}
