import { FILM_WIDTH, type FilmFrame, type RoomSound } from './record-room';

/** From when until when, in the time of `Date.now`. */
export type Span = readonly [fromMs: number, toMs: number];

const isIn = ([fromMs, toMs]: Span, atMs: number) => atMs >= fromMs && atMs < toMs;

/** Which of these colours (`#rrggbb`) were seen in the middle of the upper edge; a mixture of two is none. */
export function coloursSeen(film: readonly FilmFrame[], span: Span, palette: readonly string[]): ReadonlySet<string> {
  const frames = film.filter(({ atMs }) => isIn(span, atMs));
  const places = frames.map(({ pixels }) => pixels.subarray((FILM_WIDTH / 2) * 3));
  return new Set(palette.filter((colour) => places.some((place) => isLike(colour, place))));
}

/** A video's colours come out a little different. */
const LIKE = 50;

function isLike(colour: string, place: Uint8Array): boolean {
  const [red = 0, green = 0, blue = 0] = Buffer.from(colour.slice(1), 'hex');
  const [r = 0, g = 0, b = 0] = place;
  return Math.hypot(red - r, green - g, blue - b) < LIKE;
}

/** How bright the brightest place of the darkest picture was, up to 255. */
export function darkestSeen(film: readonly FilmFrame[], span: Span): number {
  return Math.min(...film.filter(({ atMs }) => isIn(span, atMs)).map(({ pixels }) => Math.max(...pixels)));
}

function samplesIn({ samples, startMs, sampleRate }: RoomSound, [fromMs, toMs]: Span): Float32Array {
  const frameAt = (atMs: number) => Math.max(0, Math.round(((atMs - startMs) / 1000) * sampleRate));
  return samples.subarray(frameAt(fromMs), frameAt(toMs));
}

/** The level that the sound lay on in each `windowMs`, which must hold whole waves of its tones. */
export function levelsHeard(sound: RoomSound, span: Span, windowMs: number): number[] {
  const samples = samplesIn(sound, span);
  const size = (sound.sampleRate * windowMs) / 1000;
  const levels: number[] = [];
  for (let from = 0; from + size <= samples.length; from += size / 4) {
    levels.push(samples.subarray(from, from + size).reduce((sum, sample) => sum + sample, 0) / size);
  }
  return levels;
}

/** Which of these tones was the loudest. */
export function toneHeard(sound: RoomSound, span: Span, tones: readonly number[]): number | undefined {
  const loudness = loudnessOf(sound, span);
  return [...tones].sort((one, other) => loudness(other) - loudness(one))[0];
}

/** All of these tones that were there to be heard at once. */
export function tonesHeard(sound: RoomSound, span: Span, tones: readonly number[]): number[] {
  const loudness = tones.map(loudnessOf(sound, span));
  const least = Math.max(0.005, ...loudness.map((one) => one / 4));
  return tones.filter((_, index) => (loudness[index] ?? 0) > least);
}

/** The highest sample: clicks are short. */
export function peakHeard(sound: RoomSound, span: Span): number {
  return samplesIn(sound, span).reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
}

function loudnessOf(sound: RoomSound, span: Span): (hertz: number) => number {
  const samples = samplesIn(sound, span);
  return (hertz) => {
    const step = (2 * Math.PI * hertz) / sound.sampleRate;
    const cosine = samples.reduce((sum, sample, at) => sum + sample * Math.cos(step * at), 0);
    const sine = samples.reduce((sum, sample, at) => sum + sample * Math.sin(step * at), 0);
    return (2 * Math.hypot(cosine, sine)) / samples.length;
  };
}
