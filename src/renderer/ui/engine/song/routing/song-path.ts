import type { SongOutputLayout } from './song-output-layout';

/** Where a song's groups, cues and pad enter its sound, and how that reaches the device. */
export interface SongPath {
  /** Null for the plain stereo path. */
  readonly layout: SongOutputLayout | null;
  /** Where the buses come back from the key stage. */
  readonly fromBuses: AudioNode;
  /** Where the song's master leads. */
  readonly fromMaster: AudioNode;
  /** The click and the calls for the band's ears alone; null when nothing there plays them. */
  readonly cueInput: AudioNode | null;
  /** The same for everybody, with the band. */
  readonly auditionInput: AudioNode;
  readonly padInput: AudioNode;
  /** Where the stems of a group enter a bus. */
  groupInput(group: string, bus: BusName): AudioNode;
  /** How loud the cues are in the band's ears; silent until told. */
  setCueLevel(level: number): void;
  close(): void;
}

export type BusName = 'pitched' | 'unpitched';

/** The nodes that a path lies between. */
export interface PathEnds {
  /** One for what a change of key moves, one for the rest. */
  readonly buses: Readonly<Record<BusName, AudioNode>>;
  readonly master: AudioNode;
  readonly output: AudioNode;
}

export function stereoPath({ buses, master, output }: PathEnds): SongPath {
  return {
    layout: null,
    fromBuses: master,
    fromMaster: output,
    cueInput: null,
    auditionInput: buses.unpitched,
    padInput: output,
    groupInput: (_group, bus) => buses[bus],
    setCueLevel: () => undefined,
    close: () => undefined,
  };
}
