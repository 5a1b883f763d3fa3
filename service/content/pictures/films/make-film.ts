/*
 * Encodes films and countdowns by piping raw frames from a browser page into ffmpeg. `drawInPage`
 * hands over each piece that the page posts and waits until the encoder has taken it, so a slow
 * encoder holds the page back. A film's pieces are whole frames; a countdown's are one mask a
 * second, from which the frames between are blended here. Failures of ffmpeg gather in one
 * promise, which `write` meets when it has to wait and `end` returns.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { drawInPage } from '../browser';
import { FIGURES } from '../figures';
import { type Film, FPS } from './films';
import { drawClock, drawFilm } from './page';
import { shaders } from './shaders';

const H264 = ['-c:v', 'libx264', '-preset', 'veryfast', '-movflags', '+faststart', '-f', 'mp4'];
const COLOURS = ['-color_range', 'tv', '-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709'];
/**
 * Raw frames have no header, so format, size and rate must stand before the `-i` they describe.
 */
const raw = (format: string, size: string) => ['-f', 'rawvideo', '-pix_fmt', format, '-s', size, '-r', FPS, '-i', '-'];

/** Draws a film frame by frame. */
export async function makeFilm(film: Film, path: string, signal: AbortSignal): Promise<void> {
  const count = film.seconds * FPS;
  const how = [...H264, '-tune', 'grain', '-crf', film.crf ?? 16, '-g', count];
  const encoder = openEncoder([...COLOURS, ...raw('yuv420p', '1920x1080'), ...how, ...COLOURS, path], signal);
  // `t` stops one frame short of 1: a film of 12 seconds has 360 frames and ends at 359/360, so
  // the first frame isn't shown twice when it comes round.
  const input = {
    frames: Array.from({ length: count }, (_, frame) => (film.things?.(frame / count) ?? []).flat()),
    shaders: { soft: shaders.soft(film), light: shaders.light(film), planes: shaders.planes() },
    still: film.still ?? null,
  };
  await drawInPage(drawFilm, input, encoder.write, signal);
  await encoder.end();
}

const CLOCK = { width: 1180, height: 400 };
/** At nought the figures fade, then the picture does. */
export const CLOCK_FADE_SEC = 4;

/** Lays the time left over a film that comes round. */
export async function makeCountdown(minutes: number, film: string, path: string, signal: AbortSignal): Promise<void> {
  const { width, height } = CLOCK;
  const seconds = minutes * 60;
  // The grey mask becomes the alpha of a plain white picture. The film beneath is looped without
  // end, so `shortest=1` is what lets the output stop.
  const laid = [
    `color=white:s=${width}x${height}:r=${FPS}:d=${seconds + CLOCK_FADE_SEC}[white]`,
    '[white][1]alphamerge[figures]',
    `[0][figures]overlay=(W-w)/2:(H-h)/2:shortest=1,fade=out:st=${seconds}:d=${CLOCK_FADE_SEC}`,
  ];
  const inputs = ['-stream_loop', -1, '-i', film, ...raw('gray', `${width}x${height}`)];
  const how = [...H264, '-crf', 22, '-g', 900, ...COLOURS];
  const encoder = openEncoder([...inputs, '-filter_complex', laid.join(';'), ...how, path], signal);
  let shown: Buffer | null = null;
  // The first mask is only kept, since frames are written between two neighbours. Frames 0 to 20
  // show the old figure unchanged, frame 25 is half of each, and the next second begins with the
  // new one.
  const takeSecond = async (next: Buffer) => {
    // Each figure gives way in the last third of its second.
    for (let frame = 0; shown && frame < FPS; frame += 1) {
      await encoder.write(blend(shown, next, eased((3 * frame) / FPS - 2)));
    }
    shown = next;
  };
  await drawInPage(drawClock, { ...CLOCK, seconds, figures: FIGURES }, takeSecond, signal);
  const last: Buffer = shown ?? Buffer.alloc(width * height);
  const none = Buffer.alloc(last.length);
  // The mask stays full for one second and is empty after 2.6, within the four seconds in which
  // the whole picture fades.
  for (let frame = 0; frame < CLOCK_FADE_SEC * FPS; frame += 1) {
    await encoder.write(blend(last, none, eased((frame / FPS - 1) / 1.6)));
  }
  await encoder.end();
}

function openEncoder(args: readonly (string | number)[], signal: AbortSignal) {
  const stdio = ['pipe', 'ignore', 'inherit'] as const;
  const child = spawn('ffmpeg', ['-v', 'error', '-y', ...args.map(String)], {
    signal,
    killSignal: 'SIGKILL',
    stdio: [...stdio],
  });
  // An abort kills ffmpeg and arrives here as 'error'; any exit code but 0 rejects as well.
  const ended = new Promise<void>((resolve, reject) => {
    child.on('error', reject);
    child.on('close', (code) => (code === 0 ? resolve() : reject(new Error(`ffmpeg ended with ${code}`))));
  });
  // Whoever writes hears of it at the end.
  ended.catch(() => undefined);
  const input = child.stdin;
  // If ffmpeg dies early, the pipe fails too. Without a listener that would bring down the
  // process, and `ended` already tells the cause.
  input?.on('error', () => undefined);
  return {
    async write(bytes: Buffer): Promise<void> {
      // Racing against `ended` keeps a write from waiting forever for a 'drain' that a dead ffmpeg
      // can't give.
      if (input && !input.write(bytes)) await Promise.race([once(input, 'drain'), ended]);
    },
    end(): Promise<void> {
      input?.end();
      return ended;
    },
  };
}

function eased(x: number): number {
  const share = Math.min(1, Math.max(0, x));
  return share * share * (3 - 2 * share);
}

function blend(from: Buffer, to: Buffer, share: number): Buffer {
  // At either end the buffer itself is returned, not a copy, so nobody may write into the result.
  if (share === 0 || share === 1) return share === 0 ? from : to;
  return Buffer.from(from.map((value, at) => value + ((to[at] ?? 0) - value) * share));
}
