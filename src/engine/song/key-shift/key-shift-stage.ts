import { addSongProcessors } from '../processors/add-song-processors';
import { KEY_SHIFT_PROCESSOR, type KeyShiftShortfall, type KeyShiftState, keyShiftLatency } from './key-shift-messages';
import { createRings } from './shared-rings';
import { startShiftWorkers } from './shift-workers';

/**
 * Moves a song's pitched bus to another key, and holds the unpitched one back by as much, so that both stay on the same
 * frame. Make one for an audio graph and a width, not for a song: it takes a moment.
 */
export interface KeyShiftStage {
  /** The pitched bus enters at input 0 and the unpitched one at input 1; both leave together. */
  readonly node: AudioNode;
  store(state: KeyShiftState): void;
  /** Every stage must be closed, or its workers stay. Nothing is told after that. */
  close(): void;
}

export interface KeyShiftListener {
  /** The stage has died: it is silent, or plays the unpitched bus alone. */
  failed(reason: string): void;
  /** The shifted sound came too late for a while; it plays on. */
  starved(shortfall: KeyShiftShortfall): void;
}

/** `library` is what the pitch engine has for the graph. Rejects with the reason when there can't be a stage. */
export async function createKeyShiftStage(
  context: BaseAudioContext,
  library: WebAssembly.Module,
  channels: number,
  listener: KeyShiftListener,
): Promise<KeyShiftStage> {
  const { sampleRate } = context;
  let closed = false;
  const fail = (reason: string) => {
    if (!closed) listener.failed(reason);
  };

  const rings = createRings(keyShiftLatency(sampleRate), channels);
  const [starting, adding] = [startShiftWorkers({ library, rings, sampleRate }, fail), addSongProcessors(context)];
  await Promise.allSettled([starting, adding]);
  const workers = await starting;
  let node: AudioWorkletNode;
  try {
    await adding;
    node = new AudioWorkletNode(context, KEY_SHIFT_PROCESSOR, {
      numberOfInputs: 2,
      outputChannelCount: [channels],
      channelCount: channels,
      channelCountMode: 'explicit',
      channelInterpretation: channels === 2 ? 'speakers' : 'discrete',
      processorOptions: rings,
    });
  } catch (failure) {
    workers.end();
    throw failure;
  }
  node.onprocessorerror = () => fail('processorerror');
  node.port.onmessage = ({ data }: MessageEvent<KeyShiftShortfall>) => {
    if (!closed) listener.starved(data);
  };

  return {
    node,
    store: (state) => node.port.postMessage(state),
    close() {
      closed = true;
      node.port.postMessage({ type: 'close' });
      node.disconnect();
      workers.end();
    },
  };
}
