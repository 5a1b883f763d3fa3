import { createDeckCore } from '../deck/deck-core';
import { type DeckCommand, type DeckOptions, type DeckReport, SONG_DECK_PROCESSOR } from '../deck/deck-messages';
import { createKeyShiftKernel } from '../key-shift/key-shift-kernel';
import { KEY_SHIFT_PROCESSOR, type KeyShiftState } from '../key-shift/key-shift-messages';
import type { SharedRings } from '../key-shift/shared-rings';
import type { Planes } from '../planes';

// The audio thread's own globals.
declare const currentFrame: number;
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor<Options>(
  name: string,
  processor: new (options: { processorOptions: Options }) => AudioWorkletProcessor,
): void;

/** Plays every stem of a song, and its click and calls: an output each. */
class SongDeckProcessor extends AudioWorkletProcessor {
  #deck;
  #closed = false;

  constructor({ processorOptions }: { processorOptions: DeckOptions }) {
    super();
    this.#deck = createDeckCore(processorOptions);
    this.port.onmessage = ({ data }) => this.#take(data);
  }

  process(_inputs: Planes[], outputs: Planes[]): boolean {
    const reports = this.#deck.render(outputs, currentFrame);
    for (let report = 0; report < reports.length; report += 1) this.port.postMessage(reports[report]);
    return !this.#closed;
  }

  #take(command: DeckCommand) {
    if (command.type === 'close') {
      this.#closed = true;
      // An open port keeps the processor for as long as the graph.
      this.port.close();
      return;
    }
    const reason = this.#deck.take(command);
    if (reason === null) return;
    const refusal: DeckReport = { type: 'refused', run: 'run' in command ? command.run : null, reason };
    this.port.postMessage(refusal);
  }
}

/** Moves the sound of its first input in pitch, and holds that of its second back by as much. */
class KeyShiftProcessor extends AudioWorkletProcessor {
  #stage;
  #closed = false;

  constructor({ processorOptions }: { processorOptions: SharedRings }) {
    super();
    this.#stage = createKeyShiftKernel(processorOptions);
    this.port.onmessage = ({ data }) => this.#take(data);
  }

  process([pitched, unpitched]: [Planes, Planes], [output]: [Planes]): boolean {
    const shortfall = this.#stage.process(currentFrame, pitched, unpitched, output);
    if (shortfall) this.port.postMessage(shortfall);
    return !this.#closed;
  }

  #take(message: KeyShiftState | { type: 'close' }) {
    if (!('type' in message)) {
      this.#stage.take(message);
      return;
    }
    this.#closed = true;
    this.port.close();
  }
}

registerProcessor(SONG_DECK_PROCESSOR, SongDeckProcessor);
registerProcessor(KEY_SHIFT_PROCESSOR, KeyShiftProcessor);
