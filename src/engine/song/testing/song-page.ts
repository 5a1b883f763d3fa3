import { silentLog } from '../../../shared/log';
import type { ByteSource } from '../../../shared/stem-audio/byte-source';
import { createPitchEngine } from '../../pitch/pitch-engine';
import { hearTone, loudest } from '../../pitch/testing/tone';
import { recordSound } from '../../testing/record-sound';
import { pageCueSounds, SWELL_URL } from '../cues/page-cue-sounds';
import { type DeckCommand, SONG_DECK_PROCESSOR } from '../deck/deck-messages';
import { deckOptions } from '../deck/deck-options';
import { createKeyShiftStage } from '../key-shift/key-shift-stage';
import { addSongProcessors } from '../processors/add-song-processors';
import { openStemFile } from '../stems/open-stem-file';

/** Reads an AAC stem whole, and again from the middle on; answers how the two differ, and how far the tone is off. */
export async function readAac(url: string) {
  const bytes = new Uint8Array(await (await fetch(url)).arrayBuffer());
  const source: ByteSource = { size: bytes.length, read: async (at, length) => bytes.slice(at, at + length) };
  const whole = await openStemFile(source);
  const [left = new Float32Array()] = await whole.read(0, whole.length);
  const jumped = await openStemFile(source);
  const [middle = new Float32Array()] = await jumped.read(6000, 3000);
  jumped.close();
  const off = left.map((sample, frame) => sample - 0.2 * Math.sin((2 * Math.PI * 2000 * frame) / whole.sampleRate));
  return {
    length: whole.length,
    differs: loudest(middle.map((sample, frame) => sample - (left[6000 + frame] ?? 0))),
    off: loudest(off.subarray(1000, -1000)),
    closed: await jumped.read(0, 1).catch((failure: Error) => failure.message),
  };
}

/** Reads the sounds that ship with the pages; answers those that failed, and when the swell is at its height. */
export async function readCueSounds() {
  const { unread } = await pageCueSounds.at(48_000);
  const context = new OfflineAudioContext(1, 1, 48_000);
  const swell = await context.decodeAudioData(await (await fetch(SWELL_URL)).arrayBuffer());
  const parts = Array.from({ length: Math.floor(swell.duration * 4) }, (_, part) =>
    swell
      .getChannelData(0)
      .subarray(part * 12_000, (part + 1) * 12_000)
      .reduce((power, sample) => power + sample ** 2, 0),
  );
  return { unread, highestSec: (parts.indexOf(Math.max(...parts)) + 0.5) / 4 };
}

/** Plays a ramp on the deck, told of it in the middle of a quantum's time; answers the first frame that isn't as queued. */
export async function playDeck(atFrame: number) {
  const context = new OfflineAudioContext(1, 48_000, 48_000);
  await addSongProcessors(context);
  const processorOptions = deckOptions({ channels: [1, 1], sourceRate: 48_000, outputRate: 48_000 });
  const deck = new AudioWorkletNode(context, SONG_DECK_PROCESSOR, {
    numberOfInputs: 0,
    numberOfOutputs: 2,
    outputChannelCount: [1, 1],
    processorOptions,
  });
  deck.connect(context.destination, 0);
  const reports: string[] = [];
  deck.port.onmessage = ({ data }) => reports.push(data.type);
  const tell = (command: DeckCommand) => deck.port.postMessage(command);
  context.suspend(1024 / 48_000).then(() => {
    const plane = Float32Array.from({ length: 40_000 }, (_, frame) => (frame + 1) / 65_536);
    tell({ type: 'start', run: 1, atFrame });
    tell({ type: 'queue', run: 1, planes: [[plane], [plane]], last: true });
    // This graph renders faster than a message with as much sound in it gets there.
    setTimeout(() => context.resume(), 50);
  });
  const sound = (await context.startRendering()).getChannelData(0);
  const expected = (frame: number) =>
    frame < atFrame || frame >= atFrame + 40_000 ? 0 : (frame - atFrame + 1) / 65_536;
  return { wrongAt: sound.findIndex((sample, frame) => sample !== expected(frame)), reports: [...new Set(reports)] };
}

/** Moves a tone in every channel of a stage by so many semitones, as the projector's room hears it for some seconds. */
export async function shiftTone(channels: number, semitones: number, seconds: number) {
  const context = new AudioContext({ sampleRate: 48_000 });
  const pitch = createPitchEngine({ log: silentLog });
  const library = await pitch.rubberBandFor(context);
  if (!library) throw new Error('no library');
  const told: unknown[] = [];
  const stage = await createKeyShiftStage(context, library, channels, {
    failed: (reason) => told.push(reason),
    starved: (shortfall) => told.push(shortfall),
  });
  const tone = new OscillatorNode(context, { frequency: 440 });
  const merger = new ChannelMergerNode(context, { numberOfInputs: channels });
  for (let channel = 0; channel < channels; channel += 1) tone.connect(merger, 0, channel);
  merger.connect(stage.node, 0, 0);
  const splitter = new ChannelSplitterNode(context, { numberOfOutputs: channels });
  const last = new GainNode(context);
  stage.node.connect(splitter).connect(last, channels - 1);
  tone.start();
  stage.store({
    epoch: 1,
    engaged: true,
    pitchScale: 2 ** (semitones / 12),
    formantScale: 2 ** (-semitones / 12),
    fromFrame: 0,
  });
  const recording = await recordSound(last);
  await new Promise((resolve) => setTimeout(resolve, 1000 * seconds));
  const sound = await recording.stop();
  stage.close();
  await context.close();
  return {
    told,
    ...hearTone(sound, 48_000, 0.5),
  };
}

/** Asks for a stage whose library is none, and for one of a closed graph; answers why there are none. */
export async function refuseStages() {
  const listener = { failed: () => undefined, starved: () => undefined };
  const empty = new WebAssembly.Module(Uint8Array.of(0, 97, 115, 109, 1, 0, 0, 0));
  const library = await createPitchEngine({ log: silentLog }).rubberBandFor(new AudioContext());
  const closed = new AudioContext();
  await closed.close();
  return Promise.all([
    createKeyShiftStage(new AudioContext(), empty, 2, listener).catch((failure: Error) => failure.message),
    library && createKeyShiftStage(closed, library, 2, listener).catch((failure: Error) => failure.message),
  ]);
}
