/** What a recorded tone sounds like, from `fromSec` of the recording on. */
export interface Tone {
  readonly hz: number;
  /** The loudest sample of the quietest hundredth of a second: near 0 where there is a gap. */
  readonly quietest: number;
  /** The sharpest bend between three samples: a soft tone has none, a click has a great one. */
  readonly sharpest: number;
}

export function hearTone(recording: Float32Array, sampleRate: number, fromSec = 0): Tone {
  const samples = recording.subarray(Math.round(fromSec * sampleRate));
  const windowFrames = Math.round(sampleRate / 100);
  let quietest = Number.POSITIVE_INFINITY;
  for (let start = 0; start + windowFrames <= samples.length; start += windowFrames) {
    quietest = Math.min(quietest, loudest(samples.subarray(start, start + windowFrames)));
  }

  const rises: number[] = [];
  let sharpest = 0;
  samples.forEach((sample, frame) => {
    const before = samples[frame - 1] ?? 0;
    if (frame > 0 && before < 0 && sample >= 0) rises.push(frame - sample / (sample - before));
    if (frame > 1) sharpest = Math.max(sharpest, Math.abs(sample - 2 * before + (samples[frame - 2] ?? 0)));
  });
  const periods = rises.length - 1;
  return { hz: (periods * sampleRate) / ((rises.at(-1) ?? 0) - (rises[0] ?? 0)), quietest, sharpest };
}

/** How far each fiftieth of a second is from a pitch, in cents. */
export function centsOff(recording: Float32Array, sampleRate: number, hz: number): number[] {
  const size = sampleRate / 50;
  return Array.from({ length: Math.floor(recording.length / size) }, (_, part) =>
    centsBetween(hearTone(recording.subarray(part * size, (part + 1) * size), sampleRate).hz, hz),
  );
}

export function loudest(samples: Float32Array): number {
  return samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
}

export function centsBetween(hz: number, otherHz: number): number {
  return 1200 * Math.log2(hz / otherHz);
}
