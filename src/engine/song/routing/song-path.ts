import { createStereoPair } from '../../bus/stereo-pair';
import type { SongOutputLayout } from './song-output-layout';

/** Where a song's stems, cues and pad enter its sound, and how that reaches the device. */
export interface SongPath {
  /** Null for the plain stereo path. */
  readonly layout: SongOutputLayout | null;
  /** The song's two buses: one for what a change of key moves, one for the rest. */
  readonly buses: Readonly<Record<BusName, GainNode>>;
  /** The click and the calls, for everybody with the band. */
  readonly auditionInput: AudioNode;
  /** Behind the master. */
  readonly padInput: AudioNode;
  connectStem(stem: AudioNode, group: string, bus: BusName): void;
  /** The click or the calls, for the band's ears alone; nothing where nobody there hears them. */
  connectCue(cue: AudioNode, output: number): void;
  /** Leads the buses on, once they have been through the key stage. */
  connectBuses(from: AudioNode): void;
  /** How loud the cues are in the band's ears; silent until told. */
  setCueLevel(level: number): void;
  close(): void;
}

export type BusName = 'pitched' | 'unpitched';

export function stereoPath(context: BaseAudioContext, master: AudioNode, output: AudioNode): SongPath {
  const buses = { pitched: createStereoPair(context), unpitched: createStereoPair(context) };
  master.connect(output);
  return {
    layout: null,
    buses,
    auditionInput: buses.unpitched,
    padInput: output,
    connectStem: (stem, _group, bus) => void stem.connect(buses[bus]),
    connectCue: () => undefined,
    connectBuses: (from) => void from.connect(master),
    setCueLevel: () => undefined,
    close() {
      for (const node of [buses.pitched, buses.unpitched]) node.disconnect();
    },
  };
}
