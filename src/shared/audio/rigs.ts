/** Which outputs of one sound device carry what; outputs count from 1. */
export interface AudioRig {
  readonly layout: 'standard' | 'split' | 'interface';
  /** Where the click and the cues play. */
  readonly monitor: readonly number[];
  /** Stem group to the one output that carries it in place of the songs' main mix. */
  readonly sends: Readonly<Record<string, number>>;
  readonly main: readonly number[];
  readonly songMain: readonly number[];
  /** Per cent. */
  readonly monitorLevel: number;
  /** Absent until the question is answered in Audio Setup. */
  readonly vocals?: 'main' | 'own';
}

/** By device id. */
export type StoredRigs = Readonly<Record<string, StoredRig>>;

export interface StoredRig {
  /** The device's name when its rig was saved. */
  readonly name: string;
  readonly rig: AudioRig;
}
