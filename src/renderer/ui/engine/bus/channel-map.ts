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
