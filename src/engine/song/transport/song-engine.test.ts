/*
 * Drives the song engine against test nodes that note what they are asked, with timers faked so
 * that waiting takes no real time. The recording's samples are numbered by frame, so heard can
 * pass some seconds through the graph and answer the recording second at which a run of sound
 * began. The first section lies at second 2 and the second at 10, so an expected 7 means five
 * seconds into the plan. What asked, log and told hold grows through a case, which is why some
 * cases empty asked before the part they check.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type AudioRig, STANDARD_RIG } from '../../../shared/settings/rigs';
import type { SongPackage } from '../../../shared/songs/package/manifest';
import type { ByteSource } from '../../../shared/stem-audio/byte-source';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import { resolveRouting } from '../../bus/routing/resolve-routing';
import { createCueSoundLibrary } from '../cues/cue-sounds';
import { deckNodes, RATE } from '../testing/deck-nodes';
import { NUMBER_SCALE, numberedWav } from '../testing/numbered-wav';
import { silentSection, songOf } from '../testing/test-song';
import { createSongEngine, type SongLoad } from './song-engine';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const song: SongPackage = songOf([silentSection(4), silentSection(4)]);
const items = [0, 1].map((part) => ({ id: `${part}`, sectionId: `part-${part}` }));
const open = async (): Promise<ByteSource> => numberedWav(30 * RATE, RATE);
const load: SongLoad = { song, items, mix: {}, on: 'full', open };

function setUp() {
  const graph = deckNodes({ scale: NUMBER_SCALE });
  const log = createRecordingLog();
  const told: string[] = [];
  const cueSounds = createCueSoundLibrary(async () => numberedWav(0, RATE));
  const engine = createSongEngine({
    nodes: graph.nodes,
    log,
    cueSounds,
    ended: () => told.push('ended'),
    failed: (reason) => told.push(reason),
  });
  const lines = () => log.lines.map(({ name }) => name.replace('engine.song.', ''));
  // One number for an unbroken run: a single [2] over five seconds means that nothing skipped or
  // fell silent in between.
  const heard = async (seconds: number) =>
    (await graph.pass(seconds)).map(({ from }) => Number((from / RATE).toFixed(1)));
  return { ...graph, engine, log, told, lines, heard };
}

const routing = (changes: Partial<AudioRig> = {}, monitorLevel = 100) => ({
  map: resolveRouting({ ...STANDARD_RIG, layout: 'interface', ...changes }, 8, false),
  monitorLevel,
  settled: true,
  outputs: 8,
});

describe('a load', () => {
  it('takes the key and the order that come while the song opens', async () => {
    const { engine, asked, lines, heard } = setUp();
    const loading = engine.load(load);
    // The load resets key, tempo and order before its first wait, so what is set right after the
    // call survives and is applied once the files are open.
    engine.setKeyTempo(3, -2.9);
    engine.setArrangement(items.toReversed());
    await loading;
    // The key is held at its limit and the tempo cut towards zero: 3 becomes 2, and -2.9 becomes
    // -2.
    expect(asked.slice(-2)).toEqual(['stems 1 1 1 1 1 1 1 1', 'key 2 tempo -2']);
    expect(lines()).toContain('loaded');
    engine.setKeyTempo(0, 0);
    engine.play();
    expect(await heard(1)).toEqual([10]);
  });

  it('is overtaken by the next one, and closes what it opened', async () => {
    const { engine, lines } = setUp();
    let answer: (bytes: ByteSource) => void = () => undefined;
    const slow = new Promise<ByteSource>((resolve) => {
      answer = resolve;
    });
    const first = engine.load({ ...load, open: () => slow });
    await engine.load({ ...load, items: items.slice(1) });
    // The second load has raised the count by now, so the first finds its ticket stale, closes its
    // files and settles without an error.
    answer(await open());
    await first;
    expect(engine.arrangement).toEqual(items.slice(1));
    expect(lines().filter((name) => name === 'loaded')).toHaveLength(1);
  });

  it('fails with the reason, and leaves nothing to play', async () => {
    const { engine, told, heard } = setUp();
    const fails = engine.load({ ...load, open: async () => Promise.reject(new Error('gone')) });
    await expect(fails).rejects.toThrow('gone');
    engine.play();
    // The caller learns of the failure from the rejected promise alone: failed isn't called, and
    // play finds no open song.
    expect([await heard(1), engine.isPlaying, told]).toEqual([[], false, []]);
  });
});

describe('the mix', () => {
  it('eases in only while the song plays, and has its master only while that sounds', async () => {
    const { engine, asked, pass } = setUp();
    await engine.load(load);
    asked.length = 0;
    const mix = { groups: { drums: { muted: true } }, master: 0.5 };
    engine.setMix(mix, { eased: true });
    expect(asked).toEqual(['stems 0 0 1 1 1 1 1 1']);
    engine.play();
    await pass(1);
    engine.setMix({ ...mix, groups: {} }, { eased: true });
    expect(asked.slice(1)).toEqual(['master 0.5', 'stems 1 1 1 1 1 1 1 1 over 0.4', 'master 0.5']);
  });

  it('is switched where the song rests, in its order and key', async () => {
    const { engine, asked, pass, heard } = setUp();
    await engine.load(load);
    engine.setKeyTempo(1, 0);
    engine.play();
    await pass(2);
    await engine.switchMix('simple', open);
    expect(engine.mix).toBe('full');
    engine.pause();
    const switching = engine.switchMix('simple', open);
    // The switch waits for the pause's fade before it closes the song, so the graph has to run on
    // before the promise is awaited.
    await pass(0.2);
    await switching;
    expect([engine.mix, asked.at(-1)]).toEqual(['simple', 'key 1 tempo 0']);
    engine.play();
    expect(await heard(1)).toEqual([expect.closeTo(3.9, 0)]);
  });

  it('that can’t be laid out leaves the song on the one it had', async () => {
    const { engine, log, nodes, told, heard } = setUp();
    await engine.load(load);
    engine.seek(5);
    const { build } = nodes;
    // Three stems are the simple mix, so the full one with its eight can still be built when the
    // engine goes back to it.
    nodes.build = async (made) => (made.stems.length === 3 ? Promise.reject(new Error('refused')) : build(made));
    await expect(engine.switchMix('simple', open)).rejects.toThrow('refused');
    engine.setMix({ master: 0.5 });
    vi.advanceTimersByTime(700);
    expect(log.lines.at(-1)).toMatchObject({ name: 'engine.song.mix', payload: { mix: 'full' } });
    engine.play();
    expect([engine.mix, await heard(1), told]).toEqual(['full', [7], []]);
  });
});

describe('the outputs', () => {
  it('change for a song at rest at once, and for one that plays with its next play', async () => {
    const { engine, asked, pass, lines, heard } = setUp();
    await engine.load(load);
    engine.setRouting(routing({ monitor: [3] }));
    await pass(0.1);
    expect(asked).toContain('build 8 on 3');
    engine.play();
    await pass(2);

    asked.length = 0;
    // The level applies at once, 150 per cent being clamped to 1, while the drum send needs
    // another layout and silences the cues until then. Both rounds want the same layout, so its
    // delay is logged once.
    for (const level of [150, 50]) engine.setRouting(routing({ monitor: [3], sends: { drums: 5 } }, level));
    expect(asked).toEqual(['monitor 1', 'no cues', 'monitor 0.5', 'no cues']);
    expect(lines().filter((name) => name === 'layout-deferred')).toHaveLength(1);
    engine.pause();
    await pass(1);
    engine.play();
    expect(await heard(1)).toEqual([expect.closeTo(3.9, 0)]);
    expect(asked).toContain('build 8 on 4');
    expect(asked.filter((what) => what.endsWith('cues')).at(-1)).toBe('cues');
  });

  it('that can’t be had leave the song in stereo, and a pause calls off the play that waits for them', async () => {
    const { engine, nodes, asked, lines, heard } = setUp();
    await engine.load(load);
    const { build } = nodes;
    // Refuses a layout before the graph can note it, so the two builds noted below are both
    // stereo: the load's own and the fallback.
    nodes.build = async (made) => (made.layout ? Promise.reject(new Error('refused')) : build(made));
    engine.setRouting(routing({ monitor: [3] }));
    engine.play();
    // The play is held while the layout is under way; without this pause the song would begin by
    // itself as soon as that is done.
    engine.pause();
    expect(await heard(1)).toEqual([]);
    expect([lines().at(-2), asked.filter((what) => what.startsWith('build'))]).toEqual([
      'layout-failed',
      ['build 8 on stereo', 'build 8 on stereo'],
    ]);
    engine.play();
    expect(await heard(1)).toEqual([2]);
  });
});

it('fails once when its deck dies, plays again what the deck refused, and is silent once it is disposed of', async () => {
  const { engine, told, tell, heard, lines } = setUp();
  await engine.load(load);
  engine.play();
  await heard(2);
  tell({ type: 'refused', run: 2, reason: 'full' });
  expect(await heard(1)).toEqual([expect.closeTo(3.9, 0)]);
  tell({ type: 'failed', reason: 'processorerror' });
  tell({ type: 'failed', reason: 'processorerror' });
  expect([engine.isPlaying, told]).toEqual([false, ['processorerror']]);
  expect(lines().filter((name) => name.startsWith('deck'))).toEqual(['deck-error', 'deck-failed', 'deck-failed']);

  // A dead deck costs the engine its song but not its nodes, which stay open for the next load.
  await engine.load(load);
  engine.play();
  await heard(1);
  engine.dispose();
  expect(await heard(1)).toEqual([]);
});

describe('on a busy computer', () => {
  /** A song that lies open, each piece of half a second taking so long to be read from then on. */
  async function openBusy(readSec: readonly number[]) {
    const set = setUp();
    let isBusy = false;
    const bytes = await open();
    async function read(offset: number, length: number) {
      // Offsets are in bytes, four to a frame, and pieces count half seconds from second 2, where
      // the song begins. A read at 3.5 seconds gives 7 - 4 = 3, and rounding absorbs the few bytes
      // of the file's header.
      const piece = Math.round((2 * offset) / (RATE * Float32Array.BYTES_PER_ELEMENT)) - 4;
      if (isBusy) await new Promise((resolve) => setTimeout(resolve, 1000 * (readSec[piece] ?? 0)));
      return bytes.read(offset, length);
    }
    await set.engine.load({ ...load, open: async () => ({ ...bytes, read }) });
    isBusy = true;
    set.engine.play();
    return set;
  }

  it('holds more of a song before it begins', async () => {
    // Read one after another, the fourth piece is there after 2.4 seconds; begun at 0.4, the song
    // would need it at 1.9 already.
    const { lines, heard } = await openBusy([0.4, 0.4, 0.4, 1.2]);
    expect(await heard(5)).toEqual([2]);
    expect(lines()).toEqual(['loaded', 'playing']);
  });

  it('says nothing of a song that is left while it is read', async () => {
    const { engine, lines, pass } = await openBusy([0.4]);
    // The first piece takes 0.4 seconds, so it is still being read when the engine is disposed of;
    // the second that follows lets that read finish.
    await pass(0.2);
    engine.dispose();
    await pass(1);
    expect(lines()).toEqual(['loaded', 'playing']);
  });
});
