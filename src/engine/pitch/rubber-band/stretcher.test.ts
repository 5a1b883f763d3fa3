/*
 * Drives a real stretcher with made-up sounds and judges it by what comes out. Input goes in 512
 * frames at a time, and whatever output is ready is drained after each block and joined into one
 * recording. The checks then measure that recording: where the overtones are strongest, where a
 * click lands, or how loud it is. A stretcher keeps its state from one feeding to the next, so the
 * order of feeding, scale changes and resets matters.
 */
import { beforeAll, expect, it } from 'vitest';
import { compileRubberBand } from '../testing/rubber-band';
import { loudest } from '../testing/tone';
import { rubberBandStretcher, type Stretcher } from './stretcher';

const RATE = 48_000;

let code: WebAssembly.Module;
beforeAll(async () => {
  code = await compileRubberBand();
});

/** Feeds a sound to every channel, and answers the last channel's output. */
function play(stretcher: Stretcher, sound: Float32Array, channels: number): Float32Array {
  // One second more than the input, because `set` throws if the output runs past the end.
  const heard = new Float32Array(sound.length + RATE);
  const block = Array.from({ length: channels }, () => new Float32Array(4096));
  let length = 0;
  for (let at = 0; at < sound.length; at += 512) {
    const part = sound.subarray(at, at + 512);
    stretcher.process(Array<Float32Array>(channels).fill(part), part.length);
    for (let count = stretcher.retrieve(block, 4096); count > 0; count = stretcher.retrieve(block, 4096)) {
      // With several channels, the last one also shows that the channels before it didn't take its
      // place.
      heard.set(block.at(-1)?.subarray(0, count) ?? [], length);
      length += count;
    }
  }
  return heard.subarray(0, length);
}

/** A voice of one vowel: pulses at a pitch, which ring at the vowel's own frequency. */
function voice(seconds: number, pitchHz: number, vowelHz: number): Float32Array {
  const resonance = 0.985;
  const samples = new Float32Array(seconds * RATE);
  const period = Math.round(RATE / pitchHz);
  // Each sample builds on the two before it. The resonance stays below 1, so the ringing dies away
  // between pulses; at 150 Hz these come every 320 frames.
  const turn = 2 * resonance * Math.cos((2 * Math.PI * vowelHz) / RATE);
  for (let frame = 0; frame < samples.length; frame += 1) {
    const pulse = frame % period === 0 ? 0.05 : 0;
    samples[frame] = pulse + turn * (samples[frame - 1] ?? 0) - resonance ** 2 * (samples[frame - 2] ?? 0);
  }
  return samples;
}

/** The frequency around which the overtones of a pitch are strongest. */
function vowelOf(sound: Float32Array, pitchHz: number): number {
  let weights = 0;
  let sum = 0;
  for (let hz = pitchHz; hz < 2500; hz += pitchHz) {
    const turn = (2 * Math.PI * hz) / RATE;
    const real = sound.reduce((total, sample, frame) => total + sample * Math.cos(turn * frame), 0);
    const imaginary = sound.reduce((total, sample, frame) => total + sample * Math.sin(turn * frame), 0);
    // The fourth power lets the strongest overtones decide the average: one half as loud as
    // another weighs a sixteenth of it.
    const weight = Math.hypot(real, imaginary) ** 4;
    weights += weight;
    sum += weight * hz;
  }
  return sum / weights;
}

it.each([
  ['along with the pitch', 1, 1200],
  ['where they were', 1 / 1.2, 1000],
])('leaves the formants %s', async (_, formantScale, vowelHz) => {
  const stretcher = await rubberBandStretcher(code, RATE, 1);
  stretcher.setPitchScale(1.2);
  stretcher.setFormantScale(formantScale);
  // A pitch of 150 Hz times 1.2 is 180 Hz, and the vowel at 1000 Hz goes along to 1200 unless the
  // formant scale undoes it. The middle half second leaves out the start and the end.
  const heard = play(stretcher, voice(1, 150, 1000), 1).subarray(RATE / 4, RATE * 0.75);
  expect(Math.abs(vowelOf(heard, 180) - vowelHz)).toBeLessThan(50);
});

it('begins level with its sound after a reset, with nothing left of the old one', async () => {
  const stretcher = await rubberBandStretcher(code, RATE, 2);
  const click = new Float32Array(RATE / 2);
  click[4800] = 1;
  for (const scale of [1.2, 0.85]) {
    play(stretcher, voice(1, 150, 1000), 2);
    stretcher.setPitchScale(scale);
    play(stretcher, voice(0.3, 150, 1000), 2);
    stretcher.reset();
    const lead = play(stretcher, new Float32Array(stretcher.startPad()), 2);
    // The silence's output belongs to the start delay too, so both are joined before it is
    // dropped. The click should then be back at frame 4800.
    const heard = [...lead, ...play(stretcher, click, 2)].slice(stretcher.startDelay());
    const loudestFrame = heard.reduce(
      (most, sample, frame) => (Math.abs(sample) > Math.abs(heard[most] ?? 0) ? frame : most),
      0,
    );
    expect(Math.abs(loudestFrame - 4800)).toBeLessThan(100);
    // The first 2400 frames end well before the click, so a remnant of the voice would show here.
    expect(loudest(Float32Array.from(heard.slice(0, 2400)))).toBeLessThan(0.001);
  }
});

it('keeps its buffers when the library needs more memory', async () => {
  const stretcher = await rubberBandStretcher(code, 192_000, 16);
  stretcher.setPitchScale(0.75);
  stretcher.reset();
  // Views of memory that has grown have no length, and copying from them would give only zeros:
  // silence on the last channel means they weren't renewed.
  expect(loudest(play(stretcher, voice(0.6, 150, 1000), 16))).toBeGreaterThan(0.05);
});
