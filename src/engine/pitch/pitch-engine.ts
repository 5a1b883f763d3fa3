import { type FieldEventsCarrying, type Log, reasonOf } from '../../shared/log';
import { attempt } from '../../shared/values/attempt';
import { PITCH_PROCESSOR, type PitchMessage, type PitchProcessorOptions } from './pitch-messages';
import { pitchParamsFor } from './pitch-params';
import processorUrl from './pitch-processor?worker&url';
import firstRunUrl from './rubber-band/first-run?worker&url';
import libraryUrl from './rubber-band/library/rubberband.wasm?url';
import { watchStretcher } from './rubber-band/watch-stretcher';

/** Gives slides their key, and takes back what their tempo does to the pitch. */
export interface PitchEngine {
  /** A processor or its library failed. The next `ensureLoaded` tries again. */
  readonly failed: boolean;
  /** Readies an audio graph for processors; settles also when that fails. */
  ensureLoaded(context: BaseAudioContext): Promise<void>;
  /** The Rubber Band Library, for processors of another kind; null when it can't be had. */
  rubberBandFor(context: BaseAudioContext): Promise<WebAssembly.Module | null>;
  /** Told once a failure: whatever is shifted must then do without, for a dead processor plays nothing. */
  onFailed(listener: () => void): () => void;
  /**
   * Null when there is nothing to shift, or while the graph isn't ready. A sound that plays already goes on as recorded
   * until the shifted one comes; a new one, which the node doesn't join, waits for it.
   */
  createPitchNode(context: BaseAudioContext, keyOffset: number, rate: number, joins: boolean): TunedPitchNode | null;
}

/** Belongs between a slide's sound and its channels. Every node must be closed, or it plays for ever. */
export interface TunedPitchNode {
  readonly node: AudioNode;
  /** Settles once the node can take a sound that plays, has failed or is closed; until then, it may give silence. */
  readonly ready: Promise<void>;
  retune(keyOffset: number, rate: number): void;
  close(): void;
}

export function createPitchEngine({ log }: { log: Log }): PitchEngine {
  const listeners = new Set<() => void>();
  const loads = new WeakMap<BaseAudioContext, Promise<void>>();
  const libraries = new WeakMap<BaseAudioContext, WebAssembly.Module>();
  let failed = false;

  async function load(context: BaseAudioContext) {
    try {
      const [library] = await Promise.all([compileLibrary(), context.audioWorklet.addModule(processorUrl)]);
      libraries.set(context, library);
      failed = false;
    } catch (failure) {
      // A graph that was closed meanwhile takes no module, and has no use for one.
      if (context.state !== 'closed') fail(context, 'engine.pitch.failed', reasonOf(failure));
    }
  }

  function fail(context: BaseAudioContext, event: FieldEventsCarrying<{ reason: string }>, reason: string) {
    loads.delete(context);
    libraries.delete(context);
    if (failed) return;
    failed = true;
    log.warn(event, { reason });
    for (const listener of [...listeners]) attempt(listener, undefined);
  }

  function ensureLoaded(context: BaseAudioContext) {
    const started = loads.get(context) ?? load(context);
    loads.set(context, started);
    return started;
  }

  function openNode(context: BaseAudioContext, processorOptions: PitchProcessorOptions) {
    try {
      return new AudioWorkletNode(context, PITCH_PROCESSOR, {
        channelCount: 2,
        channelCountMode: 'explicit',
        outputChannelCount: [2],
        processorOptions,
      });
    } catch (failure) {
      fail(context, 'engine.pitch.node-failed', reasonOf(failure));
      return null;
    }
  }

  return {
    get failed() {
      return failed;
    },
    ensureLoaded,
    async rubberBandFor(context) {
      await ensureLoaded(context);
      return libraries.get(context) ?? null;
    },
    onFailed(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    createPitchNode(context, keyOffset, rate, joins) {
      const { bypass, semitones, formantScale } = pitchParamsFor(keyOffset, rate);
      const code = libraries.get(context);
      if (bypass || !code) return null;

      const node = openNode(context, { code, semitones, formantScale, joins });
      if (!node) return null;
      const tell = (message: PitchMessage) => node.port.postMessage(message);
      let settle: () => void = () => undefined;
      const ready = new Promise<void>((resolve) => {
        settle = resolve;
      });
      const unwatch = watchStretcher(node, {
        ready: settle,
        failed(reason) {
          fail(context, 'engine.pitch.processor-failed', reason);
          settle();
        },
        died(reason) {
          fail(context, 'engine.pitch.node-failed', reason);
          settle();
        },
      });

      return {
        node,
        ready,
        retune(nextKeyOffset, nextRate) {
          const next = pitchParamsFor(nextKeyOffset, nextRate);
          tell({ type: 'setPitch', semitones: next.semitones });
          tell({ type: 'setFormant', formantScale: next.formantScale });
        },
        close() {
          unwatch();
          settle();
          tell({ type: 'close' });
          node.disconnect();
        },
      };
    },
  };
}

/** Compiled here and run once, since the audio thread has no time for either. */
async function compileLibrary(): Promise<WebAssembly.Module> {
  const library = await WebAssembly.compileStreaming(fetch(libraryUrl));
  const worker = new Worker(firstRunUrl, { type: 'module' });
  await new Promise((settle) => {
    // Without it, the first change of a key stutters, and no more.
    worker.onmessage = settle;
    worker.onerror = settle;
    worker.postMessage(library);
  });
  worker.terminate();
  return library;
}
