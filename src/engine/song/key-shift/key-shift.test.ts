/*
 * Runs the audio thread's kernel and real Rubber Band voices over the same rings in one thread,
 * and checks when and how loud each sound comes out. Every case opens a stage with fresh rings,
 * tells it a state, and then plays stretches of sound through it. After each quantum the voices
 * get as much work as the chosen speed allows, so lateness is reproduced without timers or
 * workers. Stretches follow one another on the same stage, so rings, epoch and unspent work carry
 * over from one call of play to the next within a case.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { rubberBandStretcher } from '../../pitch/rubber-band/stretcher';
import { compileRubberBand } from '../../pitch/testing/rubber-band';
import { centsOff } from '../../pitch/testing/tone';
import { type Planes, silence } from '../planes';
import { createKeyShiftKernel } from './key-shift-kernel';
import { AS_RECORDED, type KeyShiftShortfall, type KeyShiftState, keyShiftLatency } from './key-shift-messages';
import { BLOCK, createRings, openRings, QUANTUM } from './shared-rings';
import { createVoice, type Voice } from './voice';

const RATE = 48_000;
const HOLD = 8192;

let library: WebAssembly.Module;
beforeAll(async () => {
  library = await compileRubberBand();
});

type Sound = (frame: number) => number;
const none: Sound = () => 0;
const impulseAt =
  (at: number): Sound =>
  (frame) =>
    frame === at ? 1 : 0;
/**
 * Starts at 1, so that no frame of it is silent and each value tells which frame it came from: 6
 * can only be frame 5.
 */
const ramp: Sound = (frame) => frame + 1;
const tone: Sound = (frame) => 0.5 * Math.sin(frame / 12);

/**
 * A key stage in one thread, played quantum by quantum: its workers shift as soon as there is something, or so many blocks
 * while one comes in.
 */
async function openStage(channels = 2) {
  const rings = createRings(HOLD, channels);
  const stage = createKeyShiftKernel(rings);
  const voices: Voice[] = [];
  for (const [index, { length }] of rings.voices.entries()) {
    // The voices open the same shared memory as the kernel but through views of their own, as a
    // worker does.
    voices.push(createVoice(openRings(rings), index, await rubberBandStretcher(library, RATE, length)));
  }
  let state: KeyShiftState = AS_RECORDED;
  let frame = 0;
  let blocksDue = 0;

  return {
    take(change: Partial<KeyShiftState>) {
      // The kernel takes whole states, so what a change leaves out stays as it was last told,
      // fromFrame included.
      state = { ...state, ...change };
      stage.take(state);
    },
    /** What comes out in every channel; frames count from the call on. */
    play(
      frames: number,
      pitched: Sound | null,
      unpitched: Sound | null,
      { speed = Number.POSITIVE_INFINITY, width = channels } = {},
    ) {
      // Sounds count from here, while the kernel's output frame runs on. The length has to be a
      // multiple of 128, or the last quantum would not fit into what is heard.
      const begin = frame;
      const heard = silence(channels, frames);
      const shortfalls: KeyShiftShortfall[] = [];
      const planesOf = (sound: Sound | null): Planes =>
        sound ? silence(width, QUANTUM).map((plane) => plane.map((_, at) => sound(frame - begin + at))) : [];
      for (; frame < begin + frames; frame += QUANTUM) {
        const output = silence(channels, QUANTUM);
        const shortfall = stage.process(frame, planesOf(pitched), planesOf(unpitched), output);
        if (shortfall) shortfalls.push(shortfall);
        for (const [channel, plane] of output.entries()) heard[channel]?.set(plane, frame - begin);
        // A quantum earns a quarter of a block times the speed: at 0.8 that is 0.2, or one round
        // in about 640 frames. At most one round is carried over, so idle time can't be saved up.
        // After unlimited speed one round is therefore left, even at speed 0.
        blocksDue = Math.min(1, blocksDue) + (speed * QUANTUM) / BLOCK;
        // Every voice must step in each round, which is why all are mapped before the search for a
        // busy one; stopping at the first busy voice would starve the others.
        while (blocksDue >= 1 && voices.map((voice) => voice.step()).includes(true)) blocksDue -= 1;
      }
      return { heard, shortfalls, first: heard[0] ?? new Float32Array(), last: heard.at(-1) ?? new Float32Array() };
    },
  };
}

const loudestAt = (sound: Float32Array) =>
  sound.reduce((most, sample, at) => (Math.abs(sample) > Math.abs(sound[most] ?? 0) ? at : most), 0);
const loudest = (sound: Float32Array) => Math.abs(sound[loudestAt(sound)] ?? 0);

// Just above 48 kHz the hold doubles already: the logarithm of 50,000 / 48,000 is about 0.06 and
// rounds up to 1. At 44,100 it is negative and is kept at 0.
it.each([
  [44_100, 8192],
  [48_000, 8192],
  [50_000, 16_384],
  [88_200, 16_384],
  [96_000, 16_384],
  [192_000, 32_768],
])('holds back at %i Hz by %i frames', (sampleRate, frames) => expect(keyShiftLatency(sampleRate)).toBe(frames));

it('passes both buses at once while the song plays as recorded', async () => {
  const stage = await openStage();
  stage.take({ pitchScale: 1.1 });
  const { heard } = stage.play(1024, ramp, (frame) => 10_000 * frame);
  // The largest sum is 10,231,024, below 2^24, so 32-bit floats hold every one exactly and the
  // comparison needs no tolerance.
  const sum = Float32Array.from({ length: 1024 }, (_, frame) => ramp(frame) + 10_000 * frame);
  expect(heard).toEqual([sum, sum]);
  expect(stage.play(QUANTUM, ramp, null, { width: 1 }).heard[1]?.[5]).toBe(6);
});

describe('engaged', () => {
  it.each([
    [2, 2, 0],
    [-2, 3, 1],
    [0, 2, -10],
    [1, 16, 4],
  ])(
    'moves by %i semitones %i channels wide, at a tempo of %i per cent, and keeps both buses level',
    async (key, channels, percent) => {
      const stage = await openStage(channels);
      // While the buses pass, the kernel's own frame stands still, so from here on it differs from
      // the output's.
      stage.play(1280, tone, tone);
      const pitchScale = 2 ** (key / 12) / (1 + percent / 100);
      stage.take({ epoch: 1, engaged: true, pitchScale, formantScale: 2 ** (-key / 12) });
      const click = impulseAt(10_000);
      const unpitched = stage.play(24_576, none, click);
      expect(unpitched.heard).toEqual(
        silence(channels, 24_576).map((plane) => plane.map((_, at) => (at === 10_000 + HOLD ? 1 : 0))),
      );
      const { first, last } = stage.play(24_576, click, none);
      // A shifted click is smeared, so only its peak is compared, within 80 frames or 1.7 ms.
      // Beyond two channels, the last one belongs to another voice than the first.
      for (const plane of [first, last]) expect(Math.abs(loudestAt(plane) - 10_000 - HOLD)).toBeLessThan(80);
    },
  );

  it('is silent for one hold after each fresh start, and then plays all there was', async () => {
    const stage = await openStage();
    stage.play(1024, ramp, ramp);
    // The second epoch comes while the rings still hold the first one's ramp, none of which may be
    // heard.
    for (const epoch of [1, 2]) {
      stage.take({ epoch, engaged: true, pitchScale: 1.06 });
      const { first } = stage.play(2 * HOLD, none, ramp);
      expect(loudest(first.subarray(0, HOLD))).toBe(0);
      expect(first.subarray(HOLD)).toEqual(Float32Array.from({ length: HOLD }, (_, frame) => ramp(frame)));
    }
  });

  it('takes another key without a gap, and stays engaged until another epoch lets it go', async () => {
    const stage = await openStage();
    stage.take({ epoch: 1, engaged: true, pitchScale: 1.06 });
    stage.play(3 * HOLD, tone, none);
    for (const pitchScale of [0.9, 1, 1.12]) {
      // With the epoch unchanged, engaged: false has no effect in the kernel; only the scale is
      // followed.
      stage.take({ engaged: false, pitchScale });
      const { first } = stage.play(2 * HOLD, (frame) => tone(frame + HOLD), none);
      for (let at = 0; at < first.length; at += 512) expect(loudest(first.subarray(at, at + 512))).toBeGreaterThan(0.3);
    }
    stage.take({ epoch: 2, engaged: false });
    expect(stage.play(QUANTUM, ramp, none).first[7]).toBe(8);
  });

  it.each([
    [1, 1.1],
    [1.1, 0.95],
  ])('stays in tune where the speed of what it hears turns from %f to %f', async (before, after) => {
    const stage = await openStage();
    const turn = 6 * HOLD;
    stage.take({ epoch: 1, engaged: true, pitchScale: 1 / before });
    // Lies in wait until the turn. At speed 1.1 the tone enters 1.1 times too high and is scaled
    // by 1 / 1.1, and from the turn on by 1 / 0.95.
    stage.take({ pitchScale: 1 / after, fromFrame: turn });
    const place = (frame: number) => Math.min(frame, turn) * before + Math.max(0, frame - turn) * after;
    const { first } = stage.play(12 * HOLD, (frame) => tone(place(frame)), none);
    const cents = centsOff(first.subarray(2 * HOLD), RATE, RATE / (24 * Math.PI));
    expect(cents.filter((off) => Math.abs(off) > 15).length).toBeLessThanOrEqual(2);
  });

  it('rests in silence and plays the next sound as late as ever', async () => {
    const stage = await openStage();
    stage.take({ epoch: 1, engaged: true, pitchScale: 1.06 });
    stage.play(2 * HOLD, tone, none);
    // Twenty holds go round the ring of four holds five times.
    stage.play(20 * HOLD, none, none);
    const { first } = stage.play(4 * HOLD, impulseAt(5000), none);
    expect(Math.abs(loudestAt(first) - 5000 - HOLD)).toBeLessThan(80);
  });

  it('leaves out what a worker brings too late, goes on in its place, and tells once of a long shortfall', async () => {
    const stage = await openStage();
    stage.take({ epoch: 1, engaged: true, pitchScale: 1.06 });
    stage.play(4 * HOLD, tone, ramp);
    // About one hold of shifted sound is still in stock; after it every quantum counts as missing,
    // and three holds of that are told.
    const heldUp = stage.play(6 * HOLD, tone, none, { speed: 0 });
    expect(heldUp.shortfalls).toEqual([
      { type: 'starved', pitchScale: 1.06, fed: expect.any(Number), retrieved: expect.any(Number), trimming: 0 },
    ]);
    expect(loudest(heldUp.first.subarray(3 * HOLD))).toBe(0);
    const after = stage.play(6 * HOLD, impulseAt(20_480), impulseAt(20_480));
    expect(after.shortfalls).toEqual([]);
    expect(after.first[20_480 + HOLD]).toBeGreaterThan(0.9);
    expect(Math.abs(loudestAt(after.first) - 20_480 - HOLD)).toBeLessThan(80);
  });

  // Each moment lacks about one hold, since the first of its two is played from stock. Gaps some 5
  // holds apart add up to the three that are told; gaps some 18 apart exceed the 16 that reset the
  // count.
  it.each([
    ['tells once of moments that come again and again', 4, 1],
    ['adds up no moments that are far apart', 17, 0],
  ])('%s', async (_, holdsApart, times) => {
    const stage = await openStage();
    stage.take({ epoch: 1, engaged: true, pitchScale: 1.06 });
    const told: KeyShiftShortfall[] = [];
    for (let moment = 0; moment < 5; moment += 1) {
      told.push(...stage.play(holdsApart * HOLD, tone, none).shortfalls);
      const { first, shortfalls } = stage.play(2 * HOLD, tone, none, { speed: 0 });
      expect(loudest(first.subarray(-HOLD / 2))).toBe(0);
      told.push(...shortfalls);
    }
    expect(told).toHaveLength(times);
  });

  it('tells of a worker that never got as far as the first sound', async () => {
    const stage = await openStage();
    // Leaves one round of work to spend at speed 0. Without it no voice would step at all.
    stage.play(HOLD, tone, none);
    stage.take({ epoch: 1, engaged: true, pitchScale: 1.06 });
    const { shortfalls } = stage.play(6 * HOLD, tone, none, { speed: 0 });
    expect(shortfalls).toMatchObject([{ retrieved: 0, trimming: expect.toSatisfy((frames) => frames > 0) }]);
  });

  it('still plays most of the band with workers that have too little time', async () => {
    const stage = await openStage();
    stage.take({ epoch: 1, engaged: true, pitchScale: 1.06 });
    stage.play(4 * HOLD, tone, none);
    const { first, shortfalls } = stage.play(60 * HOLD, tone, none, { speed: 0.8 });
    // The unpitched bus is silent here, so frames left out are exactly 0.
    const silent = first.filter((sample) => sample === 0).length;
    expect(silent / first.length).toBeLessThan(0.3);
    expect(shortfalls).toHaveLength(1);
  });
});
