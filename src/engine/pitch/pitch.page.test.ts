/*
 * Runs the pitch engine in a real browser page, with its built files, audio thread and worker. The
 * functions given to evaluate run in that page and see only what is passed to them, so they return
 * plain results that are checked out here. All tests share one page and one folder of built files,
 * so a test that replaces a file has to put it back for those that follow.
 */
import { readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../testing/real-page';
import { centsBetween, type Tone } from './testing/tone';

let real: RealPage<typeof import('./testing/pitch-page')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/pitch-page.ts', import.meta.url));
});
afterAll(() => real.close());

/** Puts another file, or none, in the place of a built one; answers how to put the right one back. */
async function replaceFile(name: RegExp, body: string | null): Promise<() => Promise<void>> {
  const assets = join(real.folder, 'assets');
  const file = join(assets, (await readdir(assets)).find((built) => name.test(built)) ?? '');
  // Kept in memory, since the file may be deleted next, and restoring it writes it anew.
  const original = await readFile(file);
  await (body === null ? rm(file) : writeFile(file, body));
  return () => writeFile(file, original);
}

const hasNoGapOrClick = {
  quietest: expect.toSatisfy((level) => level > 0.2),
  sharpest: expect.toSatisfy((bend) => bend < 0.01),
};
const semitonesOf = ({ hz }: Tone) => centsBetween(hz, 440) / 100;

it('moves a playing tone to each key that the operator chooses, without a gap or a click', async () => {
  const heard = await real.module.evaluate(async ({ playTone }) => {
    const { context, graph, engine, hear, lines } = await playTone();
    const early = engine.createPitchNode(context, 2, 1, true);
    // Both calls get the same promise, so the graph loads once.
    await Promise.all([engine.ensureLoaded(context), engine.ensureLoaded(context)]);
    const nothing = engine.createPitchNode(context, 0, 1, true);
    let pitch = nothing;
    // Each step acts on the node that the first one made. That node is created with key 1 but told
    // 2 before it is ready, so the first tone must be heard at 2.
    const changes = [
      async () => {
        pitch = engine.createPitchNode(context, 1, 1, true);
        // Before the processor has its stretcher.
        pitch?.retune(2, 1);
        await pitch?.ready;
        if (pitch) graph.insertPitchNode(pitch);
      },
      () => pitch?.retune(-1, 1),
      () => pitch?.retune(0, 1),
      () => pitch?.retune(0, 1.1),
    ];
    const tones = [];
    for (const change of changes) tones.push(await hear(change));
    graph.disconnect();
    await context.close();
    return { tones, refused: [early, nothing], lines };
  });
  expect(heard.refused).toEqual([null, null]);
  expect(heard.lines).toEqual([]);
  for (const { whole } of heard.tones) expect(whole).toMatchObject(hasNoGapOrClick);
  // The tone keeps its own speed, so the last step lets the correction for a rate of 1.1 be heard
  // alone: 12 times log2 of 1.1, about 1.65 semitones down.
  expect(heard.tones.map(({ end }) => semitonesOf(end))).toEqual(
    [2, -1, 0, -1.65].map((semitones) => expect.closeTo(semitones, 1)),
  );
});

it('has memory for any number of slides in another key, one after the other', async () => {
  const session = await real.page.context().newCDPSession(real.page);
  await session.send('Performance.enable');
  // A handle leaves the context and its engine in the page, for the later calls to go on with.
  const playing = await real.module.evaluateHandle(({ playTone }) => playTone());
  const lines = await playing.evaluate(async ({ context, engine, lines }) => {
    await engine.ensureLoaded(context);
    for (let slide = 0; slide < 200; slide += 1) {
      const pitch = engine.createPitchNode(context, 2, 1, true);
      if (!(pitch?.node instanceof AudioWorkletNode)) break;
      const { port } = pitch.node;
      // Waits for the processor's answer before closing, so that each one has got as far as
      // opening its library, and the memory of 200 is really asked for.
      await new Promise((answered) => port.addEventListener('message', answered, { once: true }));
      pitch.close();
    }
    return lines;
  });
  expect(lines).toEqual([]);
  const { metrics } = await session.send('Performance.getMetrics');
  // The audio thread collects the last ones only when it needs their room.
  expect(metrics.find(({ name }) => name === 'AudioWorkletProcessors')?.value).toBeLessThan(150);
  await playing.evaluate(({ context }) => context.close());
});

it('does without a library that is missing, and tries again', async () => {
  const restore = await replaceFile(/wasm$/, null);
  const playing = await real.module.evaluateHandle(({ playTone }) => playTone());
  const failed = await playing.evaluate(async ({ context, engine, lines }) => {
    let told = 0;
    engine.onFailed(() => {
      told += 1;
    });
    await engine.ensureLoaded(context);
    // The failed load was forgotten, so this one starts afresh and fails as well. The engine has
    // already failed by then, so it neither logs nor tells its listener again.
    await engine.ensureLoaded(context);
    const node = engine.createPitchNode(context, 2, 1, true);
    return { told, node, failed: engine.failed, library: await engine.rubberBandFor(context), lines };
  });
  expect(failed).toMatchObject({ told: 1, node: null, failed: true, library: null });
  expect(failed.lines).toEqual([['engine.pitch.failed', { reason: expect.any(String) }]]);

  await restore();
  const again = await playing.evaluate(async ({ context, engine }) => {
    // Asking for the library loads it once more, and a load that succeeds clears the failure.
    const library = await engine.rubberBandFor(context);
    const node = engine.createPitchNode(context, 2, 1, true);
    node?.close();
    await context.close();
    return { failed: engine.failed, library: library instanceof WebAssembly.Module, node: node !== null };
  });
  expect(again).toEqual({ failed: false, library: true, node: true });
});

// Two ways lead to the same event: a processor that throws while it runs is reported by its node,
// and a node that can't be made is caught as it is constructed.
it.each([
  ['dies', `registerProcessor('rb-pitch-processor', class extends AudioWorkletProcessor { process() { lost(); } })`],
  ['is missing', ''],
])('tells of a processor that %s, and the slide plays on without it', async (_, script) => {
  const restore = await replaceFile(/^pitch-processor/, script);
  const heard = await real.module.evaluate(async ({ playTone }) => {
    const { context, graph, engine, hear, lines } = await playTone();
    await engine.ensureLoaded(context);
    // Added first and so called first: its error must not keep the next listener from taking the
    // node out of the graph.
    engine.onFailed(() => {
      throw new Error('a listener');
    });
    engine.onFailed(graph.removePitchNode);
    const { end } = await hear(() => {
      const pitch = engine.createPitchNode(context, 2, 1, true);
      if (pitch) graph.insertPitchNode(pitch);
    });
    // The failure dropped the library of this graph, so there is no node until it is loaded again.
    const after = engine.createPitchNode(context, 2, 1, true);
    await context.close();
    return { end, after, lines };
  });
  // Put back before anything is checked, so that a failed expectation doesn't leave the wrong
  // processor to the next test.
  await restore();
  expect(heard.end).toMatchObject(hasNoGapOrClick);
  expect(semitonesOf(heard.end)).toBeCloseTo(0, 1);
  expect(heard.after).toBeNull();
  expect(heard.lines).toEqual([['engine.pitch.node-failed', { reason: expect.any(String) }]]);
});

// Closing the context can make its load fail. The engine then looks at the context's state and
// leaves its own as it was, since a failure would make every other sound do without its shift.
it('takes no notice of a graph that is closed while it loads', async () => {
  const left = await real.module.evaluate(({ closeWhileLoading }) => closeWhileLoading());
  expect(left).toEqual({ lines: [], failed: false });
});
