/** The one way of a window's sound to the device: input, landing, master, pause fade. */
export interface OutputBus {
  readonly context: AudioContext;
  /** The main's stereo pair: where players of plain media connect. */
  readonly input: GainNode;
  /** Stays at 1 and keeps every channel apart: where multitrack songs connect. */
  readonly masterGain: GainNode;
  /** The one level that a fade to black moves. */
  readonly pauseFadeGain: GainNode;
  /** A new gain into `input` that the bus takes apart with itself. Throws once the bus is disposed. */
  slideMaster(): GainNode;
  dispose(): void;
}
