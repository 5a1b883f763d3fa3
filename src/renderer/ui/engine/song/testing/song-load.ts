/*
 * Times an offline render of noise that runs from the deck through one wide bus and the key shift
 * stage to the destination. The processors must be added before the deck's node is made, and the
 * music and the shift are handed over before rendering starts. Only the render itself is timed.
 */
import { silentLog } from '../../../../../shared/log';
import { createPitchEngine } from '../../pitch/pitch-engine';
import { SONG_DECK_PROCESSOR } from '../deck/deck-messages';
import { deckOptions } from '../deck/deck-options';
import { AS_RECORDED } from '../key-shift/key-shift-messages';
import { createKeyShiftStage } from '../key-shift/key-shift-stage';
import { addSongProcessors } from '../processors/add-song-processors';

/** How long the audio thread takes for each second of a song of 16 mono stems, each on a channel of its own. */
export async function songLoadOf(semitones: number): Promise<number> {
  const channels = 16;
  const sampleRate = 48_000;
  const seconds = 2;
  const context = new OfflineAudioContext(channels, seconds * sampleRate, sampleRate);
  await addSongProcessors(context);
  const options = deckOptions({ channels: Array(channels).fill(1), sourceRate: sampleRate, outputRate: sampleRate });
  const deck = new AudioWorkletNode(context, SONG_DECK_PROCESSOR, {
    numberOfInputs: 0,
    numberOfOutputs: channels,
    outputChannelCount: [...options.channels],
    processorOptions: options,
  });
  const library = await createPitchEngine({ log: silentLog }).rubberBandFor(context);
  if (!library) throw new Error('no pitch library');
  const stage = await createKeyShiftStage(context, library, channels, {
    failed: () => undefined,
    starved: () => undefined,
  });
  const bus = new ChannelMergerNode(context, { numberOfInputs: channels });
  for (let channel = 0; channel < channels; channel += 1)
    deck.connect(new GainNode(context), channel).connect(bus, 0, channel);
  bus.connect(stage.node, 0, 0);
  stage.node.connect(context.destination);

  // 115,200 frames for the 96,000 that are rendered, so the deck has sound to the end.
  const noise = Float32Array.from({ length: 2.4 * sampleRate }, () => Math.random() - 0.5);
  deck.port.postMessage({ type: 'start', run: 1, atFrame: 0 });
  deck.port.postMessage({ type: 'queue', run: 1, planes: options.channels.map(() => [noise]) });
  // 12 semitones give a scale of 2, and -12 give 0.5. With 0 nothing is stored, but the stage
  // still lies in the path.
  if (semitones !== 0) stage.store({ ...AS_RECORDED, epoch: 1, engaged: true, pitchScale: 2 ** (semitones / 12) });
  // Port messages arrive asynchronously and an offline render does not wait for them, so they get
  // a moment before it starts.
  await new Promise((resolve) => setTimeout(resolve, 200));

  const started = performance.now();
  await context.startRendering();
  const elapsed = performance.now() - started;
  stage.close();
  // A render of 300 ms for the 2 seconds gives 0.15; above 1 it is slower than real time.
  return elapsed / 1000 / seconds;
}
