/*
 * Records a desktop's projector and speakers with two ffmpeg processes, one for pictures and one
 * for sound. Each writes raw data to its standard output and a log line with a time stamp for each
 * piece to its standard error. `record` collects both streams, and `recordRoom` waits until both
 * processes have begun, then joins data and stamps when it is stopped. The stamps are what puts
 * film and sound on one clock.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { buffer } from 'node:stream/consumers';
import type { RealDesktop } from './real-desktop';

/** What is seen and heard where a desktop's projector and speakers are. Times are those of `Date.now`. */
export interface RoomRecording {
  readonly film: readonly FilmFrame[];
  readonly sound: RoomSound;
}

/** The picture of the display, this small. */
export const FILM_WIDTH = 64;
export const FILM_HEIGHT = 36;

export interface FilmFrame {
  readonly atMs: number;
  /** Three bytes a pixel. */
  readonly pixels: Uint8Array;
}

export interface RoomSound {
  readonly startMs: number;
  readonly sampleRate: number;
  /** Both channels as one. */
  readonly samples: Float32Array;
  readonly left: Float32Array;
  readonly right: Float32Array;
}

const SAMPLE_RATE = 48_000;
const PICTURES_A_SECOND = 30;

/** Records the second display and the sound output "main" until `stop`. */
export async function recordRoom(desktop: RealDesktop): Promise<{ stop(): Promise<RoomRecording> }> {
  // The second display begins where the first ends, 1920 pixels to the right.
  const display = `${desktop.environment.DISPLAY}+1920,0`;
  // `passthrough` keeps ffmpeg from doubling or dropping pictures after `showinfo` has logged
  // them; `stop` relies on one picture for each stamp.
  const film = record(
    desktop,
    `-f x11grab -draw_mouse 0 -framerate ${PICTURES_A_SECOND} -video_size 1280x720 -i ${display}`,
    `-vf scale=${FILM_WIDTH}:${FILM_HEIGHT}:flags=area,showinfo -fps_mode passthrough -f rawvideo -pix_fmt rgb24`,
  );
  const sound = record(
    desktop,
    `-f pulse -fragment_size 1920 -i main.monitor`,
    `-af ashowinfo -f f32le -ar ${SAMPLE_RATE} -ac 2`,
  );
  // Once this is over, both have logged a first stamp, so what the caller does next is on the
  // recording.
  await Promise.all([film.begun, sound.begun]);

  return {
    async stop() {
      const [{ bytes: pixels, stamps }, heard] = await Promise.all([film.stop(), sound.stop()]);
      // 64 × 36 × 3 = 6912 bytes, so the picture of stamp 1 begins at byte 6912.
      const size = FILM_WIDTH * FILM_HEIGHT * 3;
      // A sample has four bytes; the shift turns bytes into samples and drops an incomplete last
      // one.
      const pairs = new Float32Array(heard.bytes.buffer, heard.bytes.byteOffset, heard.bytes.byteLength >> 2);
      // The channels alternate: left on the even places, right on the odd ones.
      const left = pairs.filter((_, at) => at % 2 === 0);
      const right = pairs.filter((_, at) => at % 2 === 1);
      return {
        film: stamps.map(({ pts }, index) => ({
          atMs: pts / 1000,
          pixels: pixels.subarray(index * size, (index + 1) * size),
        })),
        sound: {
          startMs: startOf(heard.stamps),
          sampleRate: SAMPLE_RATE,
          samples: left.map((sample, at) => (sample + (right[at] ?? 0)) / 2),
          left,
          right,
        },
      };
    },
  };
}

interface Stamp {
  /** The recorder's clock, in units of its medium. */
  readonly pts: number;
  /**
   * Zero for a picture, whose log line has no `nb_samples`.
   */
  readonly samples: number;
}

function record({ environment }: RealDesktop, input: string, output: string) {
  // Split at spaces below, so no option may contain one. `-copyts` keeps the times of the devices
  // instead of starting at zero, and the tiny probe lets the recording begin without a long look
  // at the input.
  const options = `-hide_banner -nostats -copyts -probesize 32 -analyzeduration 0 ${input} ${output} -flush_packets 1 -`;
  const recorder = spawn('ffmpeg', options.split(' '), { env: { ...process.env, ...environment } });
  // Read from the start: ffmpeg would stand still as soon as a pipe that nobody empties is full.
  const bytes = buffer(recorder.stdout);
  const stamps: Stamp[] = [];
  const lines = createInterface({ input: recorder.stderr });
  const begun = new Promise<void>((resolve, reject) => {
    // This also runs at the normal end, but by then `begun` is settled and a rejection changes
    // nothing.
    recorder.on('exit', () => reject(new Error(`ffmpeg ended before it recorded: ${options}`)));
    lines.on('line', (line) => {
      const [, pts] = /\bpts: *(\d+)/.exec(line) ?? [];
      if (pts === undefined) return;
      stamps.push({ pts: Number(pts), samples: Number(/nb_samples:(\d+)/.exec(line)?.[1] ?? 0) });
      resolve();
    });
  });
  return {
    begun,
    async stop() {
      // `q` asks ffmpeg to finish by itself, so what it still holds is written out.
      recorder.stdin.end('q');
      // The last stamps may come after the request; they are complete when the log has closed.
      await once(lines, 'close');
      return { bytes: await bytes, stamps };
    },
  };
}

/** The first stamps are of sound that had waited: the middle one of all says when the recording began. */
function startOf(stamps: readonly Stamp[]): number {
  // Each stamp minus the samples before it gives its own idea of the beginning. With 960 samples
  // each, stamps 48000, 49920 and 50880 give 48000, 48960 and 48960; the middle one is 48960,
  // which is 1020 ms. Without stamps the answer is 0.
  let samples = 0;
  const starts = stamps.map((stamp) => {
    const start = stamp.pts - samples;
    samples += stamp.samples;
    return start;
  });
  return ((starts.sort((one, other) => one - other)[starts.length >> 1] ?? 0) / SAMPLE_RATE) * 1000;
}
