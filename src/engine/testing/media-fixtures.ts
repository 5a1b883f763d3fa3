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

/** A sound file of one tone, as loud as the steady sound of the same value. */
export function makeTone(
  file: string,
  { value, hertz, seconds }: { value: number; hertz: number; seconds: number },
): Promise<unknown> {
  return make(file, `aevalsrc=${value}*sqrt(2)*sin(2*PI*${hertz}*t):s=48000:d=${seconds}`);
}

/**
 * A sound whose samples tell the second of the file that they are from: from 0.1 on, 0.01 a second. A video's is joined
 * to a picture that is red at first, and blue from `blueFromSec` on.
 */
export function makeClockSound(file: string, { seconds }: { seconds: number }): Promise<unknown> {
  return make(file, clockSound(seconds), '-c:a', 'pcm_f32le');
}

export function makeClockVideo(file: string, { seconds, blueFromSec }: { seconds: number; blueFromSec: number }) {
  const red = `color=red:s=640x360:r=30:d=${blueFromSec}`;
  const blue = `color=blue:s=640x360:r=30:d=${seconds - blueFromSec}`;
  const source = `${red}[a];${blue}[b];[a][b]concat[out0];${clockSound(seconds)}[out1]`;
  return make(file, source, '-pix_fmt', 'yuv420p', '-c:a', 'flac', '-strict', '-2');
}

const clockSound = (seconds: number) => `aevalsrc=0.1+0.01*t:s=48000:d=${seconds}`;

/** A video of one colour, in ffmpeg's spelling. */
export function makeColourVideo(file: string, { colour, seconds }: { colour: string; seconds: number }) {
  return make(file, `color=${colour}:s=1280x720:r=30:d=${seconds}`, '-pix_fmt', 'yuv420p');
}

/** A moving picture in full HD, with a tone. */
export function makeFilm(file: string, { seconds }: { seconds: number }) {
  const source = `testsrc2=s=1920x1080:r=30:d=${seconds}[out0];sine=440:d=${seconds}[out1]`;
  return make(file, source, '-pix_fmt', 'yuv420p');
}

function make(file: string, source: string, ...how: string[]): Promise<unknown> {
  return run('ffmpeg', ['-loglevel', 'error', '-f', 'lavfi', '-i', source, ...how, file]);
}
