import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

export const SOUND_LEVEL = 0.1;

/**
 * What a file shows and sounds: plain colours, one after the other, each for an equal time, and a tone on a steady level.
 * The level tells how loud the sound is made on its way, also of several sounds at once, which simply add up.
 */
export interface RoadMedia {
  readonly colours?: readonly string[];
  readonly hertz?: number;
  readonly seconds?: number;
}

/** Makes a file of the kind that its name says; a `mov` is one of a camera's, whose picture the browser can't show. */
export async function makeRoadMedia(file: string, { colours = [], hertz, seconds = 1 }: RoadMedia): Promise<void> {
  const shown = colours.map((colour, at) => `color=${colour}:s=1280x720:r=30:d=${seconds / colours.length}[c${at}]`);
  const picture = `${shown.join(';')};${colours.map((_, at) => `[c${at}]`).join('')}concat=n=${colours.length}`;
  const sound = `aevalsrc=${SOUND_LEVEL}*(1+sqrt(2)*sin(2*PI*${hertz}*t)):s=48000:d=${seconds}`;
  const sources = [...(colours.length > 0 ? [picture] : []), ...(hertz ? [sound] : [])];
  const inputs = sources.flatMap((source) => ['-f', 'lavfi', '-i', source]);
  const kinds = { png: ['-frames:v', '1'], mp4: ['-pix_fmt', 'yuv420p'], mov: ['-c:v', 'mpeg2video'] };
  const how = Object.entries(kinds).find(([kind]) => file.endsWith(kind))?.[1] ?? [];
  await promisify(execFile)('ffmpeg', ['-v', 'error', ...inputs, ...how, file]);
}
