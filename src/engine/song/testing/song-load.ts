import { silentLog } from '../../../shared/log';
import { type AudioRig, STANDARD_RIG } from '../../../shared/settings/rigs';
import { resolveRouting } from '../../bus/routing/resolve-routing';
import { createPitchEngine } from '../../pitch/pitch-engine';
import { createSongNodes, WIDEST_LAYOUT } from '../graph/song-nodes';
import { songOutputLayout } from '../routing/song-output-layout';

const RATE = 48_000;
const SECONDS = 2;
const STEMS = 16;

/** How long the audio thread takes for each second of a song of 16 mono stems, placed on as many channels. */
export async function songLoadOf(semitones: number): Promise<number> {
  const context = new OfflineAudioContext(WIDEST_LAYOUT, SECONDS * RATE, RATE);
  const groups = Array.from({ length: STEMS }, (_, stem) => `group-${stem}`);
  // The band's two channels and the cues are the first three; every other one is a group's own.
  const sends = Object.fromEntries(groups.slice(3).map((group, index) => [group, index + 4]));
  const rig: AudioRig = { ...STANDARD_RIG, layout: 'interface', monitor: [3], sends };
  const layout = songOutputLayout(resolveRouting(rig, WIDEST_LAYOUT, false));
  const nodes = createSongNodes(context, { output: context.destination, pitch: createPitchEngine({ log: silentLog }) });
  const stems = groups.map((group) => ({ group, pitched: true, channels: 1 }));
  await nodes.build({ stems, sourceRate: RATE, makeUpGain: 1, layout });
  await nodes.setKeyTempo(semitones, 0);
  if (nodes.laidOut?.channels !== WIDEST_LAYOUT) throw new Error('the song is not on all channels');

  const noise = Float32Array.from({ length: 2.4 * RATE }, () => Math.random() - 0.5);
  nodes.realignKeyShift();
  nodes.openBuses();
  nodes.send({ type: 'start', run: 1, atFrame: 0 });
  nodes.send({ type: 'queue', run: 1, planes: Array.from({ length: STEMS + 2 }, () => [noise]) });
  await new Promise((resolve) => setTimeout(resolve, 200));

  const started = performance.now();
  await context.startRendering();
  const elapsed = performance.now() - started;
  nodes.close();
  return elapsed / 1000 / SECONDS;
}
