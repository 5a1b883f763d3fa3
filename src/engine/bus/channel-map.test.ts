/*
 * Checks how a rig, the device's number of outputs and the mono setting become a channel map, and
 * how the helpers read that map. The first table sends rigs through `resolveRouting`; later cases
 * narrow its result with `onOpenOutputs` to the outputs open at the time. A property test then
 * puts generated rigs through both steps and holds rules that the tables show only by example. The
 * remaining cases cover placement, landing, the notice for sounds beside the songs, and the test
 * for a standard map.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { type AudioRig, STANDARD_RIG } from '../../shared/settings/rigs';
import {
  bandOutputs,
  type ChannelMap,
  isStandardMap,
  mainLanding,
  mainOnlyNotice,
  outputCount,
  songMainMoved,
  soundPlacement,
} from './channel-map';
import { onOpenOutputs } from './routing/open-outputs';
import { resolveRouting } from './routing/resolve-routing';

/**
 * The changes are spread last, so a row that names its own layout wins over 'interface', and `{}`
 * is the standard rig's values under the interface layout.
 */
const rigOf = (changes: Partial<AudioRig>): AudioRig => ({ ...STANDARD_RIG, layout: 'interface', ...changes });
/**
 * The layout comes last here, so the changes can't override it.
 */
const standard = (changes: Partial<AudioRig> = {}) => ({ ...changes, layout: 'standard' }) as const;
const split = (changes: Partial<AudioRig> = {}) => ({ ...changes, layout: 'split' }) as const;

/**
 * Fragments of expected maps. A row spreads one first and then overrides single keys, as in `{
 * ...pair, songMain: [3, 4] }`.
 */
const pair = { main: [1, 2], mainMono: false, songMain: [1, 2], songMainMono: false };
const summedPair = { ...pair, mainMono: true, songMainMono: true };
/**
 * Everything summed onto output 1, as when the second output goes to the vocals or the click, or
 * doesn't exist.
 */
const first = { main: [1], mainMono: true, songMain: [1], songMainMono: true };

// The last column is the highest output number in use, not how many are used: with the songs on 5
// and the main on 1 and 2, the window opens 5. Where a row names no monitor, the interface
// layout's own monitor on 3 and 4 can decide it, as for songs on 7 and 8 of a four-output device:
// they fall back to the first pair, and 4 are still opened.
describe('a rig on the device that is connected', () => {
  it.each<[rig: Partial<AudioRig>, outputs: number, speakers: 'stereo' | 'mono', Partial<ChannelMap>, opened: number]>([
    [standard(), 2, 'stereo', { ...pair, monitor: null }, 2],
    [standard({ sends: { drums: 4 }, songMain: [3, 4] }), 10, 'stereo', { ...pair, sends: {} }, 2],
    [standard(), 0, 'stereo', first, 1],
    [standard(), 2, 'mono', summedPair, 2],
    [standard({ vocals: 'own' }), 2, 'mono', { ...first, vocals: 2 }, 2],
    [standard({ vocals: 'own' }), 1, 'stereo', { ...first, vocals: null }, 1],
    [split({ vocals: 'own' }), 10, 'stereo', { ...first, monitor: [2], vocals: null }, 2],
    [split(), 1, 'stereo', { ...first, monitor: null, monitorSuppressed: 'unreachable' }, 1],

    [{}, 4, 'mono', { ...summedPair, monitor: [3, 4] }, 4],
    [{ monitor: [5] }, 8, 'stereo', { monitor: [5] }, 5],
    [{ monitor: [] }, 8, 'stereo', { monitor: null, monitorSuppressed: null }, 2],
    [{ monitor: [3, 2, 3] }, 4, 'stereo', { monitor: null, monitorSuppressed: 'overlapsMain' }, 2],
    [{ monitor: [2, 11] }, 10, 'stereo', { monitor: null, monitorSuppressed: 'unreachable' }, 2],

    [{ songMain: [1], monitor: [2], vocals: 'main' }, 4, 'stereo', { ...pair, ...song([1]), monitor: [2] }, 2],
    [{ songMain: [3, 4], monitor: [1, 2] }, 4, 'stereo', { ...pair, songMain: [3, 4], monitor: [1, 2] }, 4],
    [{ songMain: [3, 4], monitor: [4] }, 4, 'stereo', { monitorSuppressed: 'overlapsBand' }, 4],
    [
      { songMain: [3, 4], monitor: [2], vocals: 'own' },
      4,
      'stereo',
      { main: [1], vocals: 2, monitorSuppressed: 'overlapsBand' },
      4,
    ],
    [{ songMain: [5], monitor: [] }, 8, 'stereo', { ...pair, ...song([5]) }, 5],
    [{ songMain: [7, 8] }, 4, 'stereo', { ...pair, songMainUnreachable: true }, 4],
    [{ songMain: [2], vocals: 'own' }, 4, 'stereo', { ...first, vocals: 2 }, 4],

    [{ main: [3, 4], songMain: [3, 4], monitor: [1, 2] }, 4, 'stereo', { mainMoved: true, monitor: [1, 2] }, 4],
    [{ main: [3, 4], songMain: [5, 6], monitor: [4] }, 6, 'stereo', { monitorSuppressed: 'overlapsMain' }, 6],
    [{ main: [3, 4], songMain: [3, 4] }, 2, 'stereo', { ...pair, mainUnreachable: true, mainMoved: false }, 2],
    [{ main: [1], songMain: [1], monitor: [2] }, 2, 'stereo', { ...first, mainMoved: true, monitor: [2] }, 2],
    [{ main: [1], songMain: [1] }, 1, 'stereo', { ...first, mainMoved: false }, 1],

    [{ sends: { drums: 5, bass: 9 } }, 6, 'stereo', sends({ drums: 5 }, { bass: 'unreachable' }), 5],
    [{ sends: { pads: 4, keys: 2 } }, 8, 'stereo', sends({ keys: 2 }, { pads: 'overlapsMonitor' }), 4],
    [{ sends: { pads: 3 }, monitor: [2, 3] }, 8, 'stereo', sends({ pads: 3 }, {}), 3],
  ])('%j on %i outputs, %s', (rig, outputs, speakers, expected, opened) => {
    const map = resolveRouting(rigOf(rig), outputs, speakers === 'mono');
    // Only the keys that a row names are compared, so each row states just what it is about;
    // arrays must match in full, order included.
    expect(map).toMatchObject(expected);
    expect(outputCount(map)).toBe(opened);
  });

  // Function declarations are hoisted, so the table above can call this one and `sends`. Songs on
  // a single output are always summed.
  function song(songMain: number[]): Partial<ChannelMap> {
    return { songMain, songMainMono: true };
  }

  // With drums on 5 and bass on 9 of six outputs, drums play and bass is dropped as unreachable. A
  // send onto a monitor output is dropped too, so pads on 4 give way to the monitor on 3 and 4.
  function sends(playing: ChannelMap['sends'], droppedSends: ChannelMap['droppedSends']): Partial<ChannelMap> {
    return { sends: playing, droppedSends };
  }
});

// With the vocals on their own output, the main keeps output 1 alone while two are open, hence
// 'left', and split-track media fills both, hence 'stereo'. A device of one output sums the pair
// itself, so its main stays 'stereo'. A main moved to output 3 is 'left' for both kinds.
it.each<
  [rig: Partial<AudioRig>, outputs: number, mono: boolean, oldAppStereo: boolean, main: string, splitTrack: string]
>([
  [standard(), 2, false, false, 'stereo', 'mono'],
  [standard(), 2, true, true, 'mono', 'mono'],
  [standard(), 2, false, true, 'stereo', 'stereo'],
  [standard({ vocals: 'main' }), 2, false, true, 'stereo', 'mono'],
  [standard({ vocals: 'own' }), 2, false, false, 'left', 'stereo'],
  [standard(), 1, false, false, 'stereo', 'mono'],
  [split(), 2, false, false, 'left', 'left'],
  [{ main: [3], songMain: [3] }, 4, false, false, 'left', 'left'],
])('places sounds for %j on %i outputs, mono %s, old switch %s', (rig, outputs, mono, old, main, splitTrack) => {
  // The old switch keeps split tracks as recorded only while the vocals question is open and the
  // speakers are stereo; an answer of 'main' turns them to 'mono'.
  expect(soundPlacement(resolveRouting(rigOf(rig), outputs, mono, old))).toEqual({ main, splitTrack });
});

// A main of one output has no right side unless the vocals have an output of their own, which then
// takes the right channel: 5 and 6 with own vocals still land as left 5, right 6.
it.each<[rig: Partial<AudioRig>, ReturnType<typeof mainLanding>]>([
  [{}, null],
  [{ main: [3, 4] }, { left: 3, right: 4 }],
  [{ main: [5] }, { left: 5, right: null }],
  [
    { main: [5, 6], vocals: 'own' },
    { left: 5, right: 6 },
  ],
])('lands the main of %j', (rig, landing) => {
  expect(mainLanding(resolveRouting(rigOf(rig), 8, false))).toEqual(landing);
});

// A main or song mix beyond the open outputs falls back to the first ones, which can bring it onto
// the monitor. A main on 3 with the monitor on 1 and 2 is such a case: with two outputs open the
// main moves to 1 and 2, and the monitor has to go silent.
describe('while only the first outputs are open', () => {
  it.each<[rig: Partial<AudioRig>, opened: number, Partial<ChannelMap>]>([
    [{ main: [3, 4], songMain: [3, 4], monitor: [5, 6] }, 2, { ...pair, mainMoved: false, monitor: [5, 6] }],
    [{ main: [3, 4], songMain: [3, 4], monitor: [5, 6], vocals: 'own' }, 2, { ...first, vocals: 2 }],
    [{ main: [3, 4], songMain: [3, 4], monitor: [5, 6], vocals: 'own' }, 1, { ...first, vocals: null }],
    [{ main: [3], songMain: [3], monitor: [1, 2] }, 2, { ...pair, monitor: null, monitorSuppressed: 'overlapsMain' }],
    [{ songMain: [3, 4], monitor: [1, 2] }, 2, { ...pair, monitor: null, monitorSuppressed: 'overlapsBand' }],
    [{ songMain: [3, 4], monitor: [1, 2], sends: { drums: 7, keys: 4 } }, 4, { songMain: [3, 4], sends: { keys: 4 } }],
  ])('plays %j on %i outputs', (rig, opened, expected) => {
    expect(onOpenOutputs(resolveRouting(rigOf(rig), 8, false), opened)).toMatchObject(expected);
  });

  it('leaves a map that fits as it is', () => {
    const map = resolveRouting(rigOf({ sends: { drums: 5 } }), 8, false);
    // `toBe` asks for the very same object, not an equal copy. The send on 5 is the highest
    // output, so five open ones are enough.
    expect(onOpenOutputs(map, 5)).toBe(map);
  });
});

it('keeps the click off the band, the vocals alone and the band on open outputs, whatever the rig', () => {
  const output = fc.integer({ min: 1, max: 8 });
  // A pair never names one output twice, but may come in descending order. The monitor below has
  // no such limit: it can be empty or repeat an output.
  const main = fc.uniqueArray(output, { minLength: 1, maxLength: 2 });
  const rig = fc.record({
    layout: fc.constantFrom('standard', 'split', 'interface'),
    monitor: fc.array(output, { maxLength: 2 }),
    sends: fc.dictionary(fc.constantFrom('drums', 'bass'), output),
    main,
    songMain: main,
    monitorLevel: fc.constant(100),
    vocals: fc.constantFrom('main', 'own'),
  });
  fc.assert(
    fc.property(rig, output, output, fc.boolean(), (anyRig, outputs, count, mono) => {
      // At least two outputs are open unless the device has fewer, and never more than it has: a
      // count of 1 on six outputs gives 2, a count of 7 on four gives 4.
      const opened = Math.min(outputs, Math.max(2, count));
      const map = resolveRouting(anyRig, outputs, mono);
      const playing = onOpenOutputs(map, opened);
      // Both maps are checked, because narrowing can move the band onto outputs that were free for
      // the click before.
      for (const one of [map, playing]) {
        const { monitor } = one;
        // With no monitor the filter keeps nothing, so a silent click passes.
        const shared = [...bandOutputs(one), ...Object.values(one.sends)].filter((band) => monitor?.includes(band));
        expect(shared).toEqual([]);
        expect(one.vocals !== null && one.songMain.includes(one.vocals)).toBe(false);
      }
      expect(outputCount(map)).toBeLessThanOrEqual(outputs);
      // The monitor is left out on purpose: a narrowed map may still name monitor outputs that
      // aren't open, like 5 and 6 in the first row above.
      expect(Math.max(...bandOutputs(playing), ...playing.main, ...Object.values(playing.sends))).toBeLessThanOrEqual(
        opened,
      );
    }),
    { numRuns: 5000 },
  );
});

it('names the outputs of other sounds only while the songs play elsewhere', () => {
  const moved = resolveRouting(rigOf({ songMain: [3, 4] }), 8, false);
  // Own vocals take output 2 from the main, so a plain video is heard on 1 alone, and split-track
  // media on 1 and 2.
  const withVocals = resolveRouting(rigOf({ songMain: [3, 4], vocals: 'own' }), 8, false);
  const video = { headline: 'video', sounding: 'primary' } as const;
  expect(mainOnlyNotice(moved, video)).toEqual([1, 2]);
  expect(mainOnlyNotice(withVocals, video)).toEqual([1]);
  expect(mainOnlyNotice(withVocals, { ...video, splitTrack: true })).toEqual([1, 2]);
  expect(mainOnlyNotice(moved, { ...video, headline: 'song' })).toBeNull();
  expect(mainOnlyNotice(moved, { ...video, sounding: null })).toBeNull();
  // A send takes a stem group elsewhere but leaves the songs' main mix on the main, so there is
  // nothing to tell.
  expect(mainOnlyNotice(resolveRouting(rigOf({ sends: { drums: 5 } }), 8, false), video)).toBeNull();
});

it('calls a map standard when a song can take its simplest path', () => {
  // Summing to mono doesn't make a map less standard.
  expect(isStandardMap(resolveRouting(STANDARD_RIG, 2, true))).toBe(true);
  // Each rig departs in another way: a monitor, a send, a moved song mix, a moved main. The second
  // and third empty the monitor, so that it can't be what decides.
  for (const rig of [{}, { monitor: [], sends: { drums: 3 } }, { monitor: [], songMain: [3] }, { main: [3, 4] }]) {
    expect(isStandardMap(resolveRouting(rigOf(rig), 8, false))).toBe(false);
  }
  expect(songMainMoved(resolveRouting(rigOf({ songMain: [3] }), 8, false))).toBe(true);
});
