import { openLibrary, RubberBandOption } from './library/open-library';

/**
 * The Rubber Band Library moving the pitch of a running sound, whose length stays. It runs on the audio thread; only
 * making it allocates. `planes` are the channels' samples, and `count` is at most `MAX_BLOCK`.
 */
export interface Stretcher {
  /** For another sound, at the same scales. A bit of the old one may still come out within the start delay. */
  reset(): void;
  setPitchScale(scale: number): void;
  /** Moves the formants on from where the pitch takes them: 1 leaves them there, 1 / pitch scale puts them back. */
  setFormantScale(scale: number): void;
  /** How many frames of silence to feed before a sound whose output shall begin level with it. */
  startPad(): number;
  /** How many frames of output to drop then. */
  startDelay(): number;
  process(planes: readonly Float32Array[], count: number): void;
  available(): number;
  /** Takes what is there, up to `count` frames; answers how many. */
  retrieve(planes: readonly Float32Array[], count: number): number;
}

export const MAX_BLOCK = 16_384;

const OPTIONS =
  RubberBandOption.ProcessRealTime |
  RubberBandOption.EngineFiner |
  RubberBandOption.ThreadingNever |
  // The other ways click when a live change takes the pitch across the recorded one.
  RubberBandOption.PitchHighConsistency |
  // Without it, the formant scale does nothing.
  RubberBandOption.FormantPreserved;

/** Makes a stretcher of the library's compiled code. */
export async function rubberBandStretcher(
  code: WebAssembly.Module,
  sampleRate: number,
  channels: number,
): Promise<Stretcher> {
  const library = await openLibrary(code);
  const state = library.rubberband_new(sampleRate, channels, OPTIONS, 1, 1);
  library.rubberband_set_max_process_size(state, MAX_BLOCK);

  const inputs = allocateBlocks();
  const outputs = allocateBlocks();
  let inputBlocks = viewBlocks(inputs);
  let outputBlocks = viewBlocks(outputs);

  /** A block for each channel, and the list of their addresses that the library takes. */
  function allocateBlocks() {
    const addresses = Array.from({ length: channels }, () =>
      library.malloc(MAX_BLOCK * Float32Array.BYTES_PER_ELEMENT),
    );
    const list = library.malloc(channels * Uint32Array.BYTES_PER_ELEMENT);
    new Uint32Array(library.memory.buffer, list, channels).set(addresses);
    return { list, addresses };
  }

  function viewBlocks({ addresses }: { addresses: readonly number[] }) {
    return addresses.map((address) => new Float32Array(library.memory.buffer, address, MAX_BLOCK));
  }

  /** Memory that grew has left its old views empty. It is large enough for that to be rare. */
  function keepViews() {
    if (inputBlocks[0]?.length === MAX_BLOCK) return;
    inputBlocks = viewBlocks(inputs);
    outputBlocks = viewBlocks(outputs);
  }

  return {
    reset: () => library.rubberband_reset(state),
    setPitchScale: (scale) => library.rubberband_set_pitch_scale(state, scale),
    setFormantScale: (scale) => library.rubberband_set_formant_scale(state, scale),
    startPad: () => library.rubberband_get_preferred_start_pad(state),
    startDelay: () => library.rubberband_get_start_delay(state),
    process(planes, count) {
      keepViews();
      copy(planes, inputBlocks, count);
      library.rubberband_process(state, inputs.list, count, 0);
    },
    available: () => library.rubberband_available(state),
    retrieve(planes, count) {
      // Asked for more than it has, the library writes a line to the console each time.
      const retrieved = Math.min(count, library.rubberband_available(state));
      if (retrieved > 0) library.rubberband_retrieve(state, outputs.list, retrieved);
      keepViews();
      copy(outputBlocks, planes, retrieved);
      return retrieved;
    },
  };
}

/** Sample by sample: a view of part of a block would be a new object in every quantum. */
function copy(from: readonly Float32Array[], to: readonly Float32Array[], count: number): void {
  for (let channel = 0; channel < to.length; channel += 1) {
    const source = from[channel];
    const target = to[channel];
    if (!source || !target) continue;
    for (let frame = 0; frame < count; frame += 1) target[frame] = source[frame] ?? 0;
  }
}
