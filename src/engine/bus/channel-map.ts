import type { SlideDescriptor } from '../../shared/slides/describe';
import { sameList } from '../../shared/values/lists/same-list';

/** Where each kind of sound plays on the device that is connected now. Outputs count from 1. */
export interface ChannelMap {
  /** Every sound but a multitrack song: one output or a pair. */
  readonly main: readonly number[];
  readonly mainMono: boolean;
  /** The rig placed the main elsewhere than on the device's first outputs. */
  readonly mainMoved: boolean;
  /** The rig asks for a main that the device lacks, so it stays on the first outputs. */
  readonly mainUnreachable: boolean;
  /** A multitrack song's main mix: one output or a pair. */
  readonly songMain: readonly number[];
  readonly songMainMono: boolean;
  readonly songMainUnreachable: boolean;
  /** The click, the count-in and the cues, in ascending order; null when nothing plays them. */
  readonly monitor: readonly number[] | null;
  readonly monitorSuppressed: MonitorSuppression | null;
  /** Stem group to the output that carries it in place of the songs' main mix. */
  readonly sends: Readonly<Record<string, number>>;
  /** Stem groups whose send doesn't play; they are heard in the songs' main mix. */
  readonly droppedSends: Readonly<Record<string, SendDrop>>;
  /** The output that carries the vocals alone; null when they play in the main. */
  readonly vocals: number | null;
  /** Split-track media plays as recorded, backing left and vocals right, until the vocals question is answered. */
  readonly splitTrackAsRecorded: boolean;
}

export type MonitorSuppression = 'unreachable' | 'overlapsMain' | 'overlapsBand';
export type SendDrop = 'unreachable' | 'overlapsMonitor';

/** How a sound lies on the main's pair: as recorded, summed onto both outputs, or summed onto the first alone. */
export type MainOutput = 'stereo' | 'mono' | 'left';

export interface SoundPlacement {
  readonly main: MainOutput;
  /** Media with the backing on the left channel and the vocals on the right. */
  readonly splitTrack: MainOutput;
}

/** The outputs that a moved main's left and right channels land on. */
export interface MainLanding {
  readonly left: number;
  readonly right: number | null;
}

/** What players and songs lay their sound out from. */
export interface RoutingInForce {
  readonly map: ChannelMap;
  /** Per cent. */
  readonly monitorLevel: number;
  /** False from a change of the system's devices until the device is read again. */
  readonly settled: boolean;
  /** How many outputs the audio graph has open. */
  readonly outputs: number;
}

/** What says whether a slide is heard beside songs that play elsewhere. */
export type SlideSound = Pick<SlideDescriptor, 'headline' | 'sounding'> & { readonly splitTrack?: boolean };

/** The same outputs in the same order. */
export function sameOutputs(a: readonly number[], b: readonly number[]): boolean {
  return sameList(a, b);
}

export function overlap(a: readonly number[], b: readonly number[]): boolean {
  return a.some((output) => b.includes(output));
}

/** How many outputs a window opens for the map. */
export function outputCount(map: ChannelMap): number {
  return Math.max(1, ...map.main, ...bandOutputs(map), ...(map.monitor ?? []), ...Object.values(map.sends));
}

export function songMainMoved(map: ChannelMap): boolean {
  return !sameOutputs(map.songMain, map.main);
}

/** The songs' main mix, and the vocals' own output when there is one. */
export function bandOutputs(map: ChannelMap): readonly number[] {
  return map.vocals === null ? map.songMain : [...map.songMain, map.vocals];
}

/** Nothing beyond the main where it always is: a song may take its simplest path. */
export function isStandardMap(map: ChannelMap): boolean {
  return (
    !map.mainMoved &&
    map.monitor === null &&
    map.vocals === null &&
    !songMainMoved(map) &&
    Object.keys(map.sends).length === 0
  );
}

/** The outputs of a sounding slide that stays on the main while the songs play elsewhere; null when that says nothing. */
export function mainOnlyNotice(map: ChannelMap, slide: SlideSound): readonly number[] | null {
  if (!songMainMoved(map) || slide.sounding === null || slide.headline === 'song') return null;
  return slide.splitTrack && map.vocals !== null ? [...map.main, map.vocals] : map.main;
}

/** Where the main's channels land; null while the main is on the first outputs. */
export function mainLanding(map: ChannelMap): MainLanding | null {
  const [left, right = map.vocals] = map.main;
  return map.mainMoved && left !== undefined ? { left, right } : null;
}

/** How many outputs must be open for the landing. */
export function landingWidth({ left, right }: MainLanding): number {
  return Math.max(left, right ?? 0);
}

export function sameLanding(a: MainLanding | null, b: MainLanding | null): boolean {
  return a?.left === b?.left && a?.right === b?.right;
}

export function soundPlacement(map: ChannelMap): SoundPlacement {
  return { main: placement(map, false), splitTrack: placement(map, true) };
}

export function placement(map: ChannelMap, splitTrack: boolean): MainOutput {
  const main = mainOutput(map);
  if (!splitTrack) return main;
  if (map.vocals !== null || map.splitTrackAsRecorded) return 'stereo';
  return main === 'stereo' ? 'mono' : main;
}

export function mainOutput(map: ChannelMap): MainOutput {
  if (map.main.length > 1) return map.mainMono ? 'mono' : 'stereo';
  // A device of one output sums the pair itself.
  return map.mainMoved || outputCount(map) > 1 ? 'left' : 'stereo';
}
