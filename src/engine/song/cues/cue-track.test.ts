/*
 * Follows the cue sounds from file to step: reading and resampling them, mixing events into the
 * two planes, and a track that keeps its planned events between steps. The mixing cases use a
 * handful of samples at 10 a second, so that every expected frame can be worked out by hand. The
 * last case takes one track through load, clear and a changed play, where the order of the calls
 * matters.
 */
import { readFileSync } from 'node:fs';
import { describe, expect, it, vi } from 'vitest';
import { fullBandSong } from '../../../shared/songs/package/fixtures/full-band';
import { plan } from '../../../shared/songs/plan/song-plan';
import { memorySource } from '../../../shared/stem-audio/fixtures/stems';
import { formatChunk, wavChunk, wavFile } from '../../../shared/stem-audio/fixtures/wav-file';
import type { StemPiece } from '../pieces/stem-piece';
import type { CueSounds } from './cue-event';
import type { CuePlay } from './cue-plan';
import { createCueSoundLibrary, loadCueSounds, readMono, resample } from './cue-sounds';
import { createCueTrack } from './cue-track';
import { PACK_WORDS } from './cue-words';
import { renderCues } from './render-cues';

const shipped = async (file: string) => memorySource(readFileSync(new URL(`sounds/${file}`, import.meta.url)));
const segment = (count: number): StemPiece => ({ kind: 'segment', start: 0, count });

describe('the shipped sounds', () => {
  it('are all there, clean at both ends, and every word begins with its file', async () => {
    const { sounds, unread } = await loadCueSounds(shipped, 48_000);
    expect(unread).toEqual([]);
    // The words go in as PACK_WORDS lists them and a map holds a key once, so this also fails on a
    // word listed twice.
    expect([...sounds.words.keys()]).toEqual(PACK_WORDS);
    const loudest = (samples: Float32Array) => samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    for (const [word, samples] of sounds.words) {
      expect(loudest(samples), word).toBeLessThanOrEqual(1);
      // 2400 frames at 48,000 a second are 50 milliseconds; a word with more quiet before it would
      // be heard after its beat.
      expect(loudest(samples.slice(0, 2400)), word).toBeGreaterThan(0.01);
      // The fade multiplies the outermost samples by 0, which makes -0 of a negative one.
      // `Boolean` is false for both zeros, where `toBe(0)` would tell them apart.
      expect([samples[0], samples.at(-1)].some(Boolean), word).toBe(false);
    }
    expect(loudest(sounds.clickHigh.slice(0, 100))).toBeGreaterThan(0.3);
  });

  it('are read once a rate, whatever fails', async () => {
    const open = vi.fn(async (file: string) => {
      if (file === 'voice/RepeatChorus.wav') throw new Error('gone');
      return shipped(file);
    });
    const library = createCueSoundLibrary(open);
    // The library keeps the promise rather than its result, so the second 44,100 joins the reading
    // already under way.
    const reads = await Promise.all([44_100, 48_000, 44_100].map((rate) => library.at(rate)));
    // Two rates, each with 2 clicks and 36 words; the word that fails is opened once a rate like
    // the others.
    expect(open).toHaveBeenCalledTimes(2 * 38);
    expect(reads.map(({ unread }) => unread)).toEqual(Array(3).fill(['voice/RepeatChorus.wav']));
    expect(reads[0]?.sounds.words.has('RepeatChorus')).toBe(false);
  });
});

it('reads a stereo file as the average of its sides', async () => {
  const content = Buffer.alloc(8);
  // Two frames of 16 bits, left and right in turn: the mean of 8192 and 16,384 over 32,768 is
  // 0.375, that of -8192 and 0 is -0.125.
  for (const [index, sample] of [8192, 16_384, -8192, 0].entries()) content.writeInt16LE(sample, 2 * index);
  const stereo = memorySource(wavFile(formatChunk(), wavChunk('data', content)));
  expect(await readMono(async () => stereo, 'click.wav', 44_100)).toEqual(Float32Array.of(0.375, -0.125));
});

it('keeps a tone’s pitch and level at another rate, and lets nothing fold back', () => {
  const tone = (hz: number) =>
    Float32Array.from({ length: 4800 }, (_, frame) => Math.sin((2 * Math.PI * hz * frame) / 48_000));
  // Near its ends the kernel also reads the silence round the sound, so 100 samples on either side
  // are left out.
  const slower = resample(tone(1000), 0.5).slice(100, -100);
  const error = slower.map((sample, index) => sample - Math.sin((2 * Math.PI * 1000 * (index + 100)) / 24_000));
  expect(Math.max(...error.map(Math.abs))).toBeLessThan(0.002);
  // 24,000 samples a second carry nothing above 12,000 Hz; unfiltered, this tone would come back
  // as one of 4000 Hz.
  expect(Math.max(...resample(tone(20_000), 0.5).slice(100, -100).map(Math.abs))).toBeLessThan(0.002);
  // A ratio within 1e-9 of 1 answers the very same array, hence `toBe`.
  expect(resample(slower, 1 + 1e-10)).toBe(slower);
});

describe('a step', () => {
  const sounds: CueSounds = {
    sampleRate: 10,
    clickHigh: Float32Array.of(1, 0.5),
    clickLow: new Float32Array(),
    words: new Map([['Verse', Float32Array.of(1, 1, 1, 1)]]),
  };
  // In time order, as `renderCues` stops at the first event past the step's end. 'Unknown' has no
  // samples and adds nothing.
  const events = [
    { planSec: -0.1, sound: { click: 'high' } },
    { planSec: 0.2, sound: { word: 'Verse' } },
    { planSec: 0.2, sound: { word: 'Unknown' } },
    { planSec: 0.3, sound: { click: 'low' } },
    { planSec: 0.4, sound: { word: 'Verse' } },
  ] as const;
  const render = (fromPlanSec: number, band: StemPiece, tempoRate = 1) =>
    renderCues(events, fromPlanSec, band, sounds, tempoRate).map(([plane]) => [...(plane ?? [])]);

  it('holds what sounds in it, cut at its ends, and adds up what overlaps', () => {
    expect(render(0, segment(5))).toEqual([
      [0.5, 0, 0, 0, 0],
      [0, 0, 1, 1, 2],
    ]);
    // The step begins at frame 5, where the word from frame 2 has its last sample and the word
    // from frame 4 its second: 1 + 1, then 1 and 1.
    expect(render(0.5, segment(3))).toEqual([
      [0, 0, 0],
      [2, 1, 1],
    ]);
    expect(render(0.5, segment(0))).toEqual([[], []]);
  });

  it('stretches a sound for a deck that reads faster', () => {
    // The frames read the places 0, 0.5, 1 and 1.5 of the click, the last being halfway from 0.5
    // to the silence after it.
    expect(render(-0.1, segment(4), 2)[0]).toEqual([1, 0.75, 0.5, 0.25]);
  });

  it('falls with the band, and is full over silence', () => {
    // Without the fade the calls would be 1, 1 and 2. Its level is the square root of a half in
    // the middle and 0 at the end.
    const fading = render(0.2, { kind: 'fade', start: 0, count: 3, fadeIn: false })[1];
    expect(fading?.[1]).toBeCloseTo(Math.SQRT1_2);
    expect(fading?.[2]).toBeCloseTo(0);
    expect(render(0.2, { kind: 'silence', count: 3 })[1]).toEqual([1, 1, 2]);
  });
});

it('plans again only when the play has changed, and is silent until its sounds are there', async () => {
  const library = createCueSoundLibrary(shipped);
  const track = createCueTrack();
  const padAfter = new Set<string>();
  const items = ['intro', 'tag'].map((sectionId) => ({ id: sectionId, sectionId }));
  const play: CuePlay = {
    song: fullBandSong,
    plan: plan(fullBandSong, items, null),
    padAfter,
    countIn: null,
    tempoRate: 1,
  };
  // `clicks` maps the measured hits once each time `cuePlan` runs, so the calls of this spy count
  // the plannings.
  const planned = vi.spyOn(fullBandSong.cues.click.measured, 'map');
  // The bar before the tag, where it is called.
  const isCalled = () => track.planes(segment(48_000), 6, { ...play })[1][0]?.some((sample) => sample !== 0);

  // Not awaited, so that `clear` comes before the sounds do. The load still answers its unread
  // files, but the track doesn't take its sounds.
  const overtaken = track.load(library, 48_000);
  track.clear();
  expect(await overtaken).toEqual([]);
  expect([isCalled(), planned.mock.calls.length]).toEqual([false, 0]);

  await track.load(library, 48_000);
  expect([isCalled(), isCalled(), planned.mock.calls.length]).toEqual([true, true, 1]);
  // The caller's set changes in place, which the track notices only because it kept a copy. After
  // a pad the tag isn't called.
  padAfter.add('intro');
  expect([isCalled(), planned.mock.calls.length]).toEqual([false, 2]);
  expect(track.planes(segment(7), null, play).map(([plane]) => plane)).toEqual([
    new Float32Array(7),
    new Float32Array(7),
  ]);
  planned.mockRestore();
});
