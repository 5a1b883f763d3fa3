/*
 * Plays known signals through the sound graph, the output bus and the identify tone inside a real
 * page, and compares the measured levels here. One page is opened for all tests and closed at the
 * end. The callbacks given to `evaluate` run in that page: they get the page module's functions
 * first and values from the test as a second argument, and answer with plain data. Each callback
 * builds its own audio context, so no sound carries over between tests.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { STANDARD_RIG } from '../../shared/settings/rigs';
import { openRealPage, type RealPage } from '../testing/real-page';

/**
 * The import is only a type, so the page's module is not loaded into the test's own process.
 */
let real: RealPage<typeof import('./testing/bus-page')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/bus-page.ts', import.meta.url));
});
afterAll(() => real.close());

/** Levels are told to a hundredth, which is finer than anybody hears. */
const about = (levels: readonly number[]) => levels.map((level) => expect.closeTo(level, 2));

it('lays a sound on the main’s pair as it is placed, without clipping, and follows changes in place', async () => {
  const heard = await real.module.evaluate(async ({ createSplitTrackGraph, measureLevels, steadyPair }) => {
    const context = new AudioContext();
    const graph = createSplitTrackGraph(context, steadyPair(context, 1, 0.5), {
      leftVolume: 1,
      rightVolume: 1,
      placement: 'stereo',
    });
    const hear = async () => {
      // A change takes its moment.
      await new Promise((resolve) => setTimeout(resolve, 50));
      return measureLevels(graph.output, 2);
    };
    // The sides are 1 and 0.5. Mono halves their sum, (1 + 0.5) / 2 = 0.75, so two full sides
    // can't exceed 1. With the right volume at 0.4 that is (1 + 0.2) / 2 = 0.6, which `left` puts
    // on the first channel alone. Back in stereo the right side is 0.5 × 0.4 = 0.2: the volumes
    // outlive a change of placement.
    const stereo = await hear();
    graph.setPlacement('mono');
    const mono = await hear();
    graph.setLevels(1, 0.4);
    const quietVocals = await hear();
    graph.setPlacement('left');
    const left = await hear();
    graph.setPlacement('stereo');
    const again = await hear();
    graph.disconnect();
    const gone = await hear();
    return { stereo, mono, quietVocals, left, again, gone };
  });
  expect(heard).toEqual({
    stereo: about([1, 0.5]),
    mono: about([0.75, 0.75]),
    quietVocals: about([0.6, 0.6]),
    left: about([0.6, 0]),
    again: about([1, 0.2]),
    gone: about([0, 0]),
  });
});

it('moves a sound that is heard without a click', async () => {
  const sharpest = await real.module.evaluate(async ({ createSplitTrackGraph, hearTone, recordSound, steadyPair }) => {
    const context = new AudioContext();
    const levels = { leftVolume: 1, rightVolume: 1, placement: 'stereo' } as const;
    const graph = createSplitTrackGraph(context, steadyPair(context, 1, 0), levels);
    const recording = await recordSound(graph.output);
    const wait = () => new Promise((resolve) => setTimeout(resolve, 100));
    await wait();
    // There and back: each turn moves both channels by 0.5, the left between 1 and 0.5, the right
    // between 0 and 0.5. The pause lets one move finish before the next begins or the recording
    // stops.
    for (const placement of ['mono', 'stereo'] as const) {
      graph.setPlacement(placement);
      await wait();
    }
    return hearTone(await recording.stop(), context.sampleRate, 0.01).sharpest;
  });
  // A hard edge would be 0.5.
  expect(sharpest).toBeLessThan(0.01);
});

// Each sine is halved before the sum. Two frequencies add by power, giving an effective level of
// 0.5; two equal tones add by amplitude to a full sine, whose level is about 0.71.
it.each([
  ['two different sounds', 700, Math.SQRT1_2],
  ['the same sound twice', 500, 1],
])('sums %s at the power they have', async (_, rightHz, ratio) => {
  const [left, right] = await real.module.evaluate(async ({ createSplitTrackGraph, measureLevels }, hz) => {
    const context = new AudioContext();
    const pair = new ChannelMergerNode(context, { numberOfInputs: 2 });
    for (const [side, frequency] of [500, hz].entries()) {
      const tone = new OscillatorNode(context, { frequency });
      tone.connect(pair, 0, side);
      tone.start();
    }
    const options = { leftVolume: 1, rightVolume: 1, placement: 'mono' } as const;
    return measureLevels(createSplitTrackGraph(context, pair, options).output, 2);
  }, rightHz);
  // One digit allows a difference of 0.05, still far less than the 0.2 between the two cases.
  expect(left).toBeCloseTo(ratio * Math.SQRT1_2, 1);
  expect(right).toBeCloseTo(ratio * Math.SQRT1_2, 1);
});

it('plays a mono file on both sides', async () => {
  // Written before the page asks for it as `/mono.wav`. Its single channel has to reach the right
  // side as well.
  await writeFile(join(real.folder, 'mono.wav'), steadyMonoWav(0.5));
  const levels = await real.module.evaluate(async ({ createSplitTrackGraph, measureLevels }) => {
    const context = new AudioContext();
    const element = new Audio('/mono.wav');
    const graph = createSplitTrackGraph(context, context.createMediaElementSource(element), {
      leftVolume: 1,
      rightVolume: 1,
      placement: 'stereo',
    });
    await element.play();
    await new Promise((resolve) => setTimeout(resolve, 300));
    return measureLevels(graph.output, 2);
  });
  expect(levels).toEqual(about([0.5, 0.5]));
});

it('takes one processor at a time, and goes on without a dead one', async () => {
  const heard = await real.module.evaluate(async ({ createSplitTrackGraph, measureLevels, steadyPair }) => {
    const context = new AudioContext();
    const closed: number[] = [];
    const processor = (gain: number) => ({ node: new GainNode(context, { gain }), close: () => closed.push(gain) });
    const graph = createSplitTrackGraph(context, steadyPair(context, 1, 1), {
      leftVolume: 1,
      rightVolume: 1,
      placement: 'stereo',
    });
    // The gains tell the processors apart. The second is closed at once since the first, which
    // lets nothing through, still holds the place. Removing the first closes it and restores the
    // full level. `disconnect` closes the one in use, a repeated call closes nothing more, and a
    // processor that comes afterwards is closed on arrival.
    graph.insertPitchNode(processor(0));
    graph.insertPitchNode(processor(0.5));
    const [dead] = await measureLevels(graph.output, 1);
    graph.removePitchNode();
    const [without] = await measureLevels(graph.output, 1);
    graph.insertPitchNode(processor(0.25));
    const [next] = await measureLevels(graph.output, 1);
    graph.disconnect();
    graph.disconnect();
    graph.insertPitchNode(processor(0.75));
    return { levels: [dead, without, next], closed };
  });
  expect(heard).toEqual({ levels: about([0, 1, 0.25]), closed: [0.5, 0, 0.25, 0.75] });
});

it('moves the main to its outputs once they are open', async () => {
  const rig = { ...STANDARD_RIG, layout: 'interface', main: [3, 4], songMain: [3, 4], monitor: [] } as const;
  const heard = await real.module.evaluate(
    async ({ createAudioRouting, createOutputBus, measureLevels, steadyPair }, moved) => {
      const context = new AudioContext();
      const outputs = {
        opened: 2,
        // Only notes the count, so the case needs no device with that many outputs. The levels are
        // measured within the bus, not at the destination.
        open(count: number) {
          this.opened = count;
        },
      };
      const device = { id: 'desk', name: 'Desk', outputs: 8 };
      const routing = createAudioRouting({ mono: false, device, outputs });
      const bus = createOutputBus(context, routing);
      steadyPair(context, 0.4, 0.2).connect(bus.input);
      const hear = () => measureLevels(bus.pauseFadeGain, 6);

      const standard = await hear();
      routing.sessionStarted();
      routing.setRigs({ desk: { name: 'Desk', rig: moved } });
      const waiting = await hear();
      routing.sessionEnded();
      const landed = await hear();
      // Output 5 gets 0.4, not the mean of 0.3: the bus carries over the left channel and doesn't
      // mix. Summing both sides belongs to the sound's own placement, as `left` does in the first
      // test.
      routing.setRigs({ desk: { name: 'Desk', rig: { ...moved, main: [5], songMain: [5] } } });
      const single = await hear();
      routing.setRigs({});
      const back = await hear();
      bus.dispose();
      bus.dispose();
      const disposed = await hear();
      return { standard, waiting, landed, single, back, disposed };
    },
    rig,
  );
  expect(heard).toEqual({
    standard: about([0.4, 0.2, 0, 0, 0, 0]),
    waiting: about([0.4, 0.2, 0, 0, 0, 0]),
    landed: about([0, 0, 0.4, 0.2, 0, 0]),
    single: about([0, 0, 0, 0, 0.4, 0]),
    back: about([0.4, 0.2, 0, 0, 0, 0]),
    disposed: about([0, 0, 0, 0, 0, 0]),
  });
});

it('plays the same noise on one output alone', async () => {
  const tone = await real.module.evaluate(({ identifyToneBuffer }) => {
    // Output 5 of 8 is the channel with index 4. The chosen frames include the first and the last,
    // which are silent, and the exact values between them hold only if the noise is the same on
    // each run.
    const buffer = identifyToneBuffer(new OfflineAudioContext(8, 1, 48_000), 5, 8);
    const channels = Array.from({ length: 8 }, (_, channel) => buffer.getChannelData(channel));
    const samples = channels[4] ?? new Float32Array();
    return {
      frames: buffer.length,
      loudest: channels.map((channel) => channel.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)),
      samples: [0, 480, 1000, 20_000, 57_599].map((frame) => samples[frame]),
    };
  });
  expect(tone).toEqual({
    frames: 57_600,
    loudest: [0, 0, 0, 0, expect.closeTo(0.4, 6), 0, 0, 0],
    samples: [0, 0.016154699, 0.058372535, -0.01576612, 0].map((sample) => expect.closeTo(sample, 6)),
  });
});

it('identifies an output that is there, one tone at a time and never in a session', async () => {
  const { answers, lines, late } = await real.module.evaluate(
    async ({ createIdentifyTone, createWindowOutputs, startedWithin }) => {
      const context = new AudioContext();
      const outputs = context.destination.maxChannelCount;
      const lines: unknown[] = [];
      const write = (name: string, payload?: object) => void lines.push([name, payload]);
      const tone = createIdentifyTone({
        context,
        outputs: createWindowOutputs(context),
        log: { event: write, warn: write, error: write },
      });
      // The order of the checks shows here: an open session refuses even output 99 before its
      // reach matters, while a tone that still plays answers `busy` before the session is looked
      // at.
      const answers = [
        await tone.play(99, { sessionOpen: true }),
        await tone.play(outputs + 1, { sessionOpen: false }),
        await tone.play(outputs, { sessionOpen: false }),
        await tone.play(1, { sessionOpen: true }),
      ];
      // Longer than the tone, whose 57,600 frames at 48,000 a second last 1.2 seconds, so the next
      // call finds it over.
      await new Promise((resolve) => setTimeout(resolve, 1600));
      answers.push(await tone.play(1, { sessionOpen: false }));
      // A start that never settles. The wait must give up by itself, and `String` turns the error
      // into text that can be compared outside the page.
      const stuck = { resume: () => new Promise<void>(() => undefined) };
      const late = await startedWithin(stuck, 20).catch(String);
      // The count differs between machines, so it is replaced by a word before the lines are
      // compared.
      return { answers, lines: lines.map((line) => JSON.stringify(line).replaceAll(`:${outputs}`, ':last')), late };
    },
  );
  expect(answers).toEqual(['refused', 'unavailable', 'played', 'busy', 'played']);
  expect(lines).toHaveLength(3);
  expect(lines[1]).toBe('["engine.identify-tone.played",{"output":last,"outputs":last}]');
  expect(late).toBe('Error: the device did not start');
});

/** Ten seconds of one value, which any sample rate leaves as it is. */
function steadyMonoWav(level: number): Buffer {
  const rate = 8000;
  // The array drops the fraction: 0.5 × 32,767 is stored as 16,383, well within the hundredth that
  // is compared.
  const samples = new Int16Array(rate * 10).fill(level * 0x7fff);
  const header = Buffer.alloc(44);
  header.write('RIFF', 0);
  // The size leaves out the first 8 bytes of the 44 in the header, hence 36 plus the 160,000 bytes
  // of samples.
  header.writeUInt32LE(36 + samples.byteLength, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(rate * 2, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  return Buffer.concat([header, Buffer.from(samples.buffer)]);
}
