import { createStereoPair } from '../../bus/stereo-pair';
import type { SongOutputLayout } from './song-output-layout';

/** Where a song's stems, cues and pad enter its sound, and how that reaches the device. */
export interface SongPath {
  /** Null for the plain stereo path. */
  readonly layout: SongOutputLayout | null;
  readonly buses: SongBuses;
  /** Behind the master. */
  readonly padInput: AudioNode;
  /** Leads a bus on to the device, or what the key stage makes of two. */
  connectBus(from: AudioNode): void;
  /** How loud the cues are in the band's ears; silent until told. */
  setCueLevel(level: number): void;
  close(): void;
}

export interface SongBuses {
  /** For a song that is heard as it is played. */
  readonly straight: SongBus;
  /** For one that goes through the key stage: what a change of key moves, and the rest. */
  readonly pitched: SongBus;
  readonly unpitched: SongBus;
}

export interface SongBus {
  readonly gain: GainNode;
  /** The click and the calls, for everybody with the band. */
  readonly auditionInput: AudioNode;
  connectStem(stem: AudioNode, group: string): void;
  /** The click or the calls, for the band's ears alone; nothing where nobody there hears them. */
  connectCue(cue: AudioNode, output: number): void;
}

export function stereoPath(context: BaseAudioContext, master: AudioNode, output: AudioNode): SongPath {
  const bus = (): SongBus => {
    const gain = createStereoPair(context);
    return {
      gain,
      auditionInput: gain,
      connectStem: (stem) => void stem.connect(gain),
      connectCue: () => undefined,
    };
  };
  const buses = { straight: bus(), pitched: bus(), unpitched: bus() };
  master.connect(output);
  return {
    layout: null,
    buses,
    padInput: output,
    connectBus: (from) => void from.connect(master),
    setCueLevel: () => undefined,
    close() {
      for (const { gain } of Object.values(buses)) gain.disconnect();
    },
  };
}
