import { reasonOf } from '../../shared/log';
import { PITCH_PROCESSOR, type PitchMessage, type PitchProcessorOptions } from './pitch-messages';
import { pitchScaleOf } from './pitch-params';
import { createPitchShift, type PitchShift, type Planes, QUANTUM } from './pitch-shift';
import { rubberBandStretcher } from './rubber-band/stretcher';
import type { StretcherAnswer } from './rubber-band/watch-stretcher';

// The audio thread's own globals.
declare const sampleRate: number;
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(
  name: string,
  processor: new (options: { processorOptions: PitchProcessorOptions }) => AudioWorkletProcessor,
): void;

const SILENCE: Planes = [new Float32Array(QUANTUM), new Float32Array(QUANTUM)];

/** Changes the pitch of a stereo sound, never its length. Its node plays until it is closed. */
class PitchProcessor extends AudioWorkletProcessor {
  /** Null once the node is closed. The browser may keep the processor, but not the library's memory with it. */
  #shift: PitchShift | null;
  #semitones: number;
  #formantScale: number;

  constructor({ processorOptions }: { processorOptions: PitchProcessorOptions }) {
    super();
    const { code, semitones, formantScale, joins } = processorOptions;
    this.#shift = createPitchShift(sampleRate, joins);
    this.#semitones = semitones;
    this.#formantScale = formantScale;
    this.#tune();
    this.port.onmessage = ({ data }) => this.#take(data);
    rubberBandStretcher(code, sampleRate, SILENCE.length).then(
      (stretcher) => {
        if (!this.#shift) return;
        this.#shift.begin(stretcher);
        this.#answer({ type: 'ready' });
      },
      (failure: unknown) => this.#answer({ type: 'failed', reason: reasonOf(failure) }),
    );
  }

  process([input]: [Planes], [output]: [Planes]): boolean {
    // An input that nothing plays into has no channels.
    this.#shift?.render(input.length > 0 ? input : SILENCE, output);
    return this.#shift !== null;
  }

  #take(message: PitchMessage) {
    if (message.type === 'setPitch') this.#semitones = message.semitones;
    else if (message.type === 'setFormant') this.#formantScale = message.formantScale;
    else {
      this.#shift = null;
      // An open port keeps the processor for as long as the graph.
      this.port.close();
    }
    this.#tune();
  }

  #tune() {
    this.#shift?.tune({ pitch: pitchScaleOf(this.#semitones), formant: this.#formantScale });
  }

  #answer(answer: StretcherAnswer) {
    this.port.postMessage(answer);
  }
}

registerProcessor(PITCH_PROCESSOR, PitchProcessor);
