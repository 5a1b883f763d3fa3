import { silentLog } from '../../../shared/log';
import { type AudioRig, STANDARD_RIG } from '../../../shared/settings/rigs';
import { resolveRouting } from '../../bus/routing/resolve-routing';
import { createPitchEngine } from '../../pitch/pitch-engine';
import { centsOff, hearTone, loudest } from '../../pitch/testing/tone';
import { recordSound } from '../../testing/record-sound';
import type { BuiltStem } from '../graph/built-song';
import { createSongNodes, type SongNodes } from '../graph/song-nodes';
import { songOutputLayout } from '../routing/song-output-layout';
import type { CueAudition } from '../song-controls';

export interface GraphPlay {
  readonly stems: readonly BuiltStem[];
  /** What each stem, the click and the calls sound like: a steady level each. */
  readonly levels: readonly number[];
  readonly rig?: Partial<AudioRig>;
  /** The outputs of the device, and how many of them are open. */
  readonly outputs?: number;
  readonly opened?: number;
  readonly makeUpGain?: number;
  readonly audition?: CueAudition;
  readonly master?: number;
}

const RATE = 48_000;
const START = 4800;
const TONE_HZ = 330;

type KeyTempo = readonly [keyOffset: number, tempoPercent: number];

/** The level at which a song of steady sounds reaches each open output. */
export async function levelsOf(play: GraphPlay): Promise<{ levels: number[]; laidOut: number | null }> {
  const { outputs = 2, opened = outputs, makeUpGain = 1 } = play;
  const context = new OfflineAudioContext(opened, RATE / 2, RATE);
  const rig: AudioRig = { ...STANDARD_RIG, ...play.rig, layout: play.rig ? 'interface' : 'standard' };
  const layout = songOutputLayout(resolveRouting(rig, outputs, false));
  const nodes = nodesIn(context);
  if (play.audition) nodes.setCueAudition(play.audition);
  nodes.setMaster(play.master ?? 1);
  await nodes.build({ stems: play.stems, sourceRate: RATE, makeUpGain, layout });
  const planes = [...play.stems.map(({ channels }) => channels), 1, 1].map((channels, stem) =>
    Array.from({ length: channels }, () => new Float32Array(RATE).fill(play.levels[stem] ?? 0)),
  );
  const rendered = await rendering(context, 0, () => startDeck(nodes, planes));
  return {
    levels: rendered.map((channel) => Number((channel.at(-200) ?? 0).toFixed(5))),
    laidOut: nodes.laidOut?.channels ?? null,
  };
}

/** Stems that all count their frames, through the whole graph: where the first frame sounds, and the first wrong one. */
export async function playRamps(stems: readonly BuiltStem[], keyOffset: number) {
  const context = new OfflineAudioContext(2, RATE, RATE);
  const nodes = nodesIn(context);
  await nodes.build({ stems, sourceRate: RATE, makeUpGain: 1, layout: null });
  await nodes.setKeyTempo(keyOffset, 0);
  const ramp = () => Float32Array.from({ length: 20_000 }, (_, frame) => (frame + 1) / 2 ** 20);
  const planes = [...stems.map(({ channels }) => Array.from({ length: channels }, ramp)), [ramp()], [ramp()]];
  const [left = new Float32Array()] = await rendering(context, 0.05, () => startDeck(nodes, planes));
  const firstAt = left.findIndex((sample) => sample !== 0);
  const wrongAt = left
    .subarray(firstAt, firstAt + 20_000)
    .findIndex((sample, frame) => sample !== (stems.length * (frame + 1)) / 2 ** 20);
  return { late: firstAt - START, wrongAt, latency: nodes.keyShiftLatency };
}

/** A tone whose key and tempo are changed while it sounds, twice. */
export async function changeLive(changes: readonly [first: KeyTempo, second: KeyTempo]) {
  const context = new AudioContext({ sampleRate: RATE });
  const out = new GainNode(context);
  const nodes = createSongNodes(context, { output: out, pitch: createPitchEngine({ log: silentLog }) });
  const stems = [{ group: 'bass', pitched: true, channels: 1 }];
  await nodes.build({ stems, sourceRate: RATE, makeUpGain: 1, layout: null });
  // The first change of key is heard at once only when there is a stage by then.
  await nodes.setKeyTempo(1, 0);
  await nodes.setKeyTempo(0, 0);
  nodes.realignKeyShift();
  const latencies: number[] = [];
  const recording = await recordSound(out);
  const soft = (frame: number) => Math.min(0.5, frame / RATE) * Math.sin((2 * Math.PI * TONE_HZ * frame) / RATE);
  const tone = Float32Array.from({ length: 2.4 * RATE }, (_, frame) => soft(frame));
  startDeck(nodes, [[tone], [tone.map(() => 0)], [tone.map(() => 0)]]);
  const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  await wait(600);
  for (const [keyOffset, tempoPercent] of changes) {
    latencies.push(nodes.keyShiftLatency);
    await nodes.setKeyTempo(keyOffset, tempoPercent);
    await wait(700);
  }
  const sound = await recording.stop();
  nodes.close();
  await context.close();
  return {
    latencies,
    loudest: loudest(sound),
    cents: centsOff(sound.subarray(RATE / 2), RATE, TONE_HZ),
    ...hearTone(sound, RATE, 0.5),
  };
}

function nodesIn(context: BaseAudioContext): SongNodes {
  return createSongNodes(context, { output: context.destination, pitch: createPitchEngine({ log: silentLog }) });
}

function startDeck(nodes: SongNodes, planes: Float32Array[][]) {
  nodes.openBuses();
  nodes.send({ type: 'start', run: 1, atFrame: START });
  nodes.send({ type: 'queue', run: 1, planes });
}

/** Renders a graph, with a moment at which the page may tell it something. */
async function rendering(context: OfflineAudioContext, atSec: number, tell: () => void): Promise<Float32Array[]> {
  void context.suspend(atSec).then(() => {
    tell();
    // This graph renders faster than a message gets there.
    setTimeout(() => context.resume(), 50);
  });
  const sound = await context.startRendering();
  return Array.from({ length: sound.numberOfChannels }, (_, channel) => sound.getChannelData(channel));
}
