import { addSongProcessors } from '../processors/add-song-processors';
import { type DeckCommand, type DeckOptions, type DeckReport, SONG_DECK_PROCESSOR } from './deck-messages';

/**
 * The page's hold on a song's deck. Each stem is an output of its node, as the options list them, and once more behind
 * those: there it comes out while it is held back.
 */
export interface SongDeck {
  readonly node: AudioNode;
  /** Why it is dead, and silent; null while it lives. */
  readonly failure: string | null;
  /** The planes of a queued step go over to the audio thread, and are empty here afterwards. */
  send(command: DeckCommand): void;
  /** Nothing is heard or told after that. A deck that isn't closed renders for as long as its graph. */
  close(): void;
}

/** What a deck tells, and its death. */
export type SongDeckReport = DeckReport | { readonly type: 'failed'; readonly reason: string };

export async function createSongDeck(
  context: BaseAudioContext,
  options: DeckOptions,
  heard: (report: SongDeckReport) => void,
): Promise<SongDeck> {
  await addSongProcessors(context);
  const node = new AudioWorkletNode(context, SONG_DECK_PROCESSOR, {
    numberOfInputs: 0,
    numberOfOutputs: 2 * options.channels.length,
    outputChannelCount: [...options.channels, ...options.channels],
    processorOptions: options,
  });
  let failure: string | null = null;
  let closed = false;
  const tell = (report: SongDeckReport) => {
    if (!closed) heard(report);
  };
  node.port.onmessage = ({ data }: MessageEvent<DeckReport>) => tell(data);
  node.onprocessorerror = () => {
    failure = 'processorerror';
    tell({ type: 'failed', reason: failure });
  };

  return {
    node,
    get failure() {
      return failure;
    },
    send(command) {
      node.port.postMessage(command, command.type === 'queue' ? buffersOf(command.planes) : []);
    },
    close() {
      closed = true;
      const command: DeckCommand = { type: 'close' };
      node.port.postMessage(command);
      node.disconnect();
    },
  };
}

/** Each once: several planes may lie in one. */
function buffersOf(planes: readonly Float32Array[][]): ArrayBufferLike[] {
  return [...new Set(planes.flat().map(({ buffer }) => buffer))];
}
