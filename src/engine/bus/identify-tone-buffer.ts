const TONE_SEC = 1.2;
const FADE_SEC = 0.02;
/** The loudest sample; roughly -20 dBFS RMS, which is customary for checking speakers. */
const TONE_LEVEL = 0.4;
const NOISE_SEED = 0x5eed;

/** The tone on one output of `channels`, the others silent. */
export function identifyToneBuffer(context: BaseAudioContext, output: number, channels: number): AudioBuffer {
  const rate = context.sampleRate;
  const frames = Math.round(rate * TONE_SEC);
  const fade = rate * FADE_SEC;
  const noise = pinkNoise(frames);
  const scale = TONE_LEVEL / noise.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0);
  const buffer = context.createBuffer(channels, frames, rate);
  const envelope = (frame: number) => Math.min(1, Math.min(frame, frames - 1 - frame) / fade);
  buffer.getChannelData(output - 1).set(noise.map((sample, frame) => scale * envelope(frame) * sample));
  return buffer;
}

/** The same noise at every call: white noise through Paul Kellett's economy filter, 3 dB down an octave. */
function pinkNoise(frames: number): Float64Array {
  const random = mulberry32(NOISE_SEED);
  let b0 = 0;
  let b1 = 0;
  let b2 = 0;
  return Float64Array.from({ length: frames }, () => {
    const white = random() * 2 - 1;
    b0 = 0.99765 * b0 + 0.099046 * white;
    b1 = 0.963 * b1 + 0.2965164 * white;
    b2 = 0.57 * b2 + 1.0526913 * white;
    return b0 + b1 + b2 + 0.1848 * white;
  });
}

function mulberry32(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}
