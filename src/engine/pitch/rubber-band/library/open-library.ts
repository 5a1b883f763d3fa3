/** The library's own functions. Addresses are places in its memory, and lists of channels are lists of addresses. */
export interface RubberBandLibrary {
  readonly memory: WebAssembly.Memory;
  malloc(bytes: number): number;
  rubberband_new(sampleRate: number, channels: number, options: number, timeRatio: number, pitchScale: number): number;
  rubberband_reset(state: number): void;
  rubberband_set_pitch_scale(state: number, scale: number): void;
  rubberband_set_formant_scale(state: number, scale: number): void;
  rubberband_get_preferred_start_pad(state: number): number;
  rubberband_get_start_delay(state: number): number;
  rubberband_set_max_process_size(state: number, frames: number): void;
  rubberband_process(state: number, inputs: number, frames: number, final: 0 | 1): void;
  rubberband_available(state: number): number;
  rubberband_retrieve(state: number, outputs: number, frames: number): number;
}

/** `rubberband-c.h` has what each option does. */
export const RubberBandOption = {
  ProcessRealTime: 0x00000001,
  ThreadingNever: 0x00010000,
  FormantPreserved: 0x01000000,
  PitchHighConsistency: 0x04000000,
  EngineFiner: 0x20000000,
} as const;

/** Works on the audio thread, too, which has neither fetch nor a text decoder. Each library has a memory of its own. */
export async function openLibrary(code: WebAssembly.Module): Promise<RubberBandLibrary> {
  const { exports } = await WebAssembly.instantiate(code, {
    env: { emscripten_notify_memory_growth: () => undefined },
    wasi_snapshot_preview1: {
      clock_time_get: notThere,
      environ_get: notThere,
      environ_sizes_get: notThere,
      fd_close: notThere,
      fd_read: notThere,
      fd_seek: notThere,
      fd_write: swallow,
      proc_exit(code: number) {
        throw new Error(`The Rubber Band Library ended with ${code}.`);
      },
    },
  });
  const library = exports as unknown as RubberBandLibrary & { _initialize(): void };
  library._initialize();
  return library;

  /** The library writes warnings for its developers, and asks again for as long as they aren't taken. */
  function swallow(_file: number, parts: number, count: number, written: number) {
    const view = new DataView(library.memory.buffer);
    let bytes = 0;
    for (let part = 0; part < count; part += 1) bytes += view.getUint32(parts + 8 * part + 4, true);
    view.setUint32(written, bytes, true);
    return 0;
  }
}

/** What the system answers to a call that it doesn't have. */
const notThere = () => 52;
