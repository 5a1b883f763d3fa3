/*
 * Plays sine tones through a pitch shift, quantum by quantum and without an audio thread, and
 * measures what comes out. The stretcher is the real library, compiled once for all tests, while
 * each test opens a shift of its own. Handing over the stretcher is a separate step, so that a
 * test can also play before it has come.
 */
import { beforeAll, expect, it } from 'vitest';
import { pitchParamsFor, pitchScaleOf } from './pitch-params';
import { createPitchShift, QUANTUM } from './pitch-shift';
import { rubberBandStretcher, type Stretcher } from './rubber-band/stretcher';
import { compileRubberBand } from './testing/rubber-band';
import { centsBetween, centsOff, hearTone, loudest } from './testing/tone';

const RATE = 48_000;
/** Longer than any way through the stretcher. */
const WARM_SEC = 0.25;

let code: WebAssembly.Module;
beforeAll(async () => {
  code = await compileRubberBand();
});

/** A shift of the given semitones, played through second by second. */
async function openShift(semitones: number, { sampleRate = RATE, joins = true } = {}) {
  const stretcher = await rubberBandStretcher(code, sampleRate, 2);
  const shift = createPitchShift(sampleRate, joins);
  let processed = 0;
  const counted: Stretcher = {
    ...stretcher,
    process(planes, count) {
      processed += count;
      stretcher.process(planes, count);
    },
  };
  // Set on the stretcher itself, so the shift has no change waiting and its first tune is the
  // first one that it has to time.
  stretcher.setPitchScale(pitchScaleOf(semitones));
  let frame = 0;

  return {
    tune: (scale: number) => shift.tune({ pitch: scale, formant: 1 }),
    begin: () => shift.begin(counted),
    processedFrames: () => processed,
    /** Plays a tone, quieter on the right, or silence; answers what came out on the left. */
    play(seconds: number, hz = 440) {
      // Rounded to whole quanta: 0.1 s at 48 kHz is 37.5 of them, and plays 38.
      const quanta = Math.round((seconds * sampleRate) / QUANTUM);
      const heard = new Float32Array(quanta * QUANTUM);
      const input = [new Float32Array(QUANTUM), new Float32Array(QUANTUM)] as const;
      const output = [new Float32Array(QUANTUM), new Float32Array(QUANTUM)] as const;
      for (let quantum = 0; quantum < quanta; quantum += 1) {
        // The frame counts on from one call to the next, so that a tone played in several parts
        // has no jump in its phase, which would be measured as a click.
        for (let at = 0; at < QUANTUM; at += 1, frame += 1) {
          const sample = 0.5 * Math.sin((2 * Math.PI * hz * frame) / sampleRate);
          input[0][at] = sample;
          input[1][at] = sample / 2;
        }
        shift.render(input, output);
        heard.set(output[0], quantum * QUANTUM);
      }
      return heard;
    },
  };
}

const smooth = {
  quietest: expect.toSatisfy((level) => level > 0.3),
  sharpest: expect.toSatisfy((bend) => bend < 0.005),
};

// Key 2 at rate 0.9 comes in at 396 Hz, is shifted by about 3.82 semitones, and must leave at
// about 493.9 Hz, just as key 2 at the recorded speed.
it.each([
  [1, 1, 44_100],
  [2, 0.9, 48_000],
  [-2, 1.1, 48_000],
  [0, 0.95, 96_000],
])('plays the key moved by %i at rate %f, at %i Hz', async (key, rate, sampleRate) => {
  const shift = await openShift(pitchParamsFor(key, rate).semitones, { sampleRate });
  shift.begin();
  const tone = hearTone(shift.play(0.6, 440 * rate), sampleRate, WARM_SEC);
  expect(tone).toMatchObject(smooth);
  expect(Math.abs(centsBetween(tone.hz, 440 * pitchScaleOf(key)))).toBeLessThan(2);
});

it('takes every change in the middle of a tone without a gap or a click', async () => {
  const shift = await openShift(2);
  shift.begin();
  shift.play(WARM_SEC);
  // The last two are what keys 2 and 0 need at a rate of 1.1.
  for (const semitones of [-1, 1, 0, -2, 2, 0.35, -1.65]) {
    shift.tune(pitchScaleOf(semitones));
    expect(hearTone(shift.play(0.15), RATE)).toMatchObject(smooth);
  }
});

it('stays in tune where the speed of what it hears turns', async () => {
  const shift = await openShift(0);
  shift.begin();
  shift.play(WARM_SEC);
  // The tone rises to 484 Hz in the same frame as the shift that takes it back to 440. A shift
  // that came too early or too late would bend the sound still on its way.
  shift.tune(1 / 1.1);
  const cents = centsOff(shift.play(0.3, 440 * 1.1), RATE, 440);
  expect(cents.filter((off) => Math.abs(off) > 20).length).toBeLessThanOrEqual(2);
});

it('plays a sound as recorded until its stretcher comes, and leads over without a gap', async () => {
  const shift = await openShift(2);
  const recorded = hearTone(shift.play(0.1), RATE);
  shift.begin();
  const joined = shift.play(0.5);
  expect(recorded).toMatchObject(smooth);
  expect(hearTone(joined, RATE)).toMatchObject({ ...smooth, quietest: expect.toSatisfy((level) => level > 0.2) });
  expect(hearTone(joined.subarray(0, 0.1 * RATE), RATE).hz).toBeCloseTo(recorded.hz, 0);
  expect(hearTone(joined, RATE, WARM_SEC).hz).toBeCloseTo(440 * pitchScaleOf(2), 0);
});

// Even after 0.2 s of silence the sound counts as one that plays already, and passes as recorded
// for its first 0.1 s, while the stretcher fills with it.
it.each([0, 0.05, 0.1, 0.2])('joins a sound without a gap when it is connected after %f s', async (silentSec) => {
  const shift = await openShift(2);
  shift.begin();
  shift.play(silentSec, 0);
  const joined = hearTone(shift.play(0.5), RATE, 0.01);
  expect(joined).toMatchObject({ ...smooth, quietest: expect.toSatisfy((level) => level > 0.2) });
});

// The 40 ms that are measured end before any shifted sound can come out, so a level of 0 means
// that the recorded one was held back.
it.each([
  ['as recorded at first, when it plays already, however late it is connected', true, 0.2, 0.5],
  ['only as shifted, when it is new', false, 0, 0],
  ['only as shifted, when it begins anew', true, 1.1, 0],
])('plays a sound %s', async (_, joins, silentSec, level) => {
  const shift = await openShift(2, { joins });
  shift.begin();
  shift.play(silentSec, 0);
  expect(loudest(shift.play(0.04))).toBeCloseTo(level, 3);
});

it.each([
  [-2, 76],
  [-1, 74],
  [1, 70],
  [2, 68],
])('plays a sound moved by %i semitones no more than %i ms late', async (semitones, mostMs) => {
  const shift = await openShift(semitones, { joins: false });
  shift.begin();
  shift.play(0.5, 0);
  const sound = shift.play(0.3);
  const heardFrom = sound.findIndex((sample) => Math.abs(sample) > 0.25);
  expect((heardFrom / RATE) * 1000).toBeLessThan(mostMs);
  expect(hearTone(sound, RATE, 0.12)).toMatchObject(smooth);
});

it('rests in silence, and plays the next sound from its beginning, always as late', async () => {
  const shift = await openShift(-2, { joins: false });
  shift.begin();
  shift.play(1.2, 0);
  // At rest by now, the stretcher is fed only 0.3 s in the first round, and about 1.3 s in the
  // second, whose silence is fed for a second. Without rest it would be 3.6 s.
  const fed = shift.processedFrames();
  const lateFrames = [0, 1].map(() => {
    shift.play(1.5, 0);
    const sound = shift.play(0.3);
    return sound.findIndex((sample) => Math.abs(sample) > 0.1);
  });
  // Each sound, and the second of silence after it.
  expect(shift.processedFrames() - fed).toBeLessThan(2 * 1.4 * RATE);
  expect(Math.abs((lateFrames[0] ?? 0) - (lateFrames[1] ?? 0))).toBeLessThan(0.002 * RATE);
  // From frame 48,000 on, more than a second was silent, so the output is filled with exact zeros
  // instead of what the stretcher gives.
  expect(loudest(shift.play(1.5, 0).subarray(RATE))).toBe(0);
});
