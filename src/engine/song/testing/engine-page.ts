import { silentLog } from '../../../shared/log';
import type { StripItem } from '../../../shared/playback/song-on-air';
import { type AudioRig, STANDARD_RIG } from '../../../shared/settings/rigs';
import type { FullStem, SongPackage } from '../../../shared/songs/package/manifest';
import { resolveRouting } from '../../bus/routing/resolve-routing';
import { createPitchEngine } from '../../pitch/pitch-engine';
import { pageCueSounds } from '../cues/page-cue-sounds';
import { createSongNodes } from '../graph/song-nodes';
import { createSongEngine, type SongEngine } from '../transport/song-engine';
import { NUMBER_SCALE, numberedWav } from './numbered-wav';
import { silentSection, songOf } from './test-song';

const RATE = 48_000;
const OUTPUTS = 4;

/** Parts of two bars, four seconds, of which the first begins at 2 s of the recording. */
const song: SongPackage = songOf([silentSection(2), silentSection(2), silentSection(2)]);
const LENGTH = 30 * RATE;

const stem = (group: string, pitched: boolean): FullStem => ({
  file: group,
  label: group,
  group,
  pitched,
  cueOnly: false,
});
const playedSong: SongPackage = {
  ...song,
  // Nobody calls these, so the band hears clicks alone.
  sections: song.sections.map((section) => (section.type === 'verse' ? { ...section, type: 'other' } : section)),
  audio: { ...song.audio, fullStems: [stem('bass', true), stem('drums', false)] },
};

/** The drums have an output of their own, and the band hears its cues on another. */
const rig: AudioRig = { ...STANDARD_RIG, layout: 'interface', monitor: [3], sends: { drums: 4 } };

export interface SongPlay {
  readonly parts: readonly number[];
  readonly seconds: number;
  readonly countInBars?: number;
  readonly key?: number;
  readonly tempoPercent?: number;
  /** What happens at a second of the output. */
  readonly later?: readonly [atSec: number, what: 'seek' | 'order' | 'key', ...values: number[]][];
}

/** What an output played: recording frames on end, from a frame of the output on. */
export interface HeardRun {
  readonly at: number;
  readonly from: number;
  readonly to: number;
}

/** Plays a song through the whole engine; its stems hold the number of each frame. */
export async function playWhole({ parts, seconds, countInBars = 0, key = 0, tempoPercent = 0, later = [] }: SongPlay) {
  const context = new OfflineAudioContext(OUTPUTS, seconds * RATE, RATE);
  const nodes = createSongNodes(context, { output: context.destination, pitch: createPitchEngine({ log: silentLog }) });
  const failures: string[] = [];
  const engine = createSongEngine({
    nodes,
    log: silentLog,
    cueSounds: pageCueSounds,
    ended: () => undefined,
    failed: (reason) => failures.push(reason),
  });
  const map = resolveRouting(rig, OUTPUTS, false);
  engine.setRouting({ map, monitorLevel: 100, settled: true, outputs: OUTPUTS });
  const open = async () => numberedWav(LENGTH, RATE);
  const loading = engine.load({ song: playedSong, items: orderOf(parts), mix: {}, on: 'full', open });
  engine.setKeyTempo(key, tempoPercent);
  await loading;

  const asked = [[0, 'play', countInBars] as const, ...later];
  for (let atSec = 0; atSec < seconds; atSec += 0.25) {
    void context.suspend(atSec).then(async () => {
      for (const [when, what, ...values] of asked) if (when === atSec) ask(engine, what, values);
      // This graph renders faster than the page can feed it.
      await new Promise((resolve) => setTimeout(resolve, 60));
      await context.resume();
    });
  }
  const sound = await context.startRendering();
  engine.dispose();
  const [left, , cues, drums] = Array.from({ length: OUTPUTS }, (_, output) => sound.getChannelData(output));
  return { band: runsOf(left), drums: runsOf(drums), clicks: onsetsOf(cues), failures };
}

function ask(engine: SongEngine, what: 'play' | 'seek' | 'order' | 'key', values: readonly number[]) {
  if (what === 'play') engine.play(values[0]);
  if (what === 'seek') engine.seek(values[0] ?? 0);
  if (what === 'key') engine.setKeyTempo(values[0] ?? 0, values[1] ?? 0);
  if (what === 'order') engine.setArrangement(orderOf(values));
}

function orderOf(parts: readonly number[]): StripItem[] {
  return parts.map((part) => ({ id: `item-${part}`, sectionId: `part-${part}` }));
}

function runsOf(sound: Float32Array = new Float32Array()): HeardRun[] {
  const runs: { at: number; from: number; to: number }[] = [];
  for (const [at, sample] of sound.entries()) {
    const frame = sample * NUMBER_SCALE;
    const last = runs.at(-1);
    if (sample === 0 || !Number.isInteger(frame)) continue;
    if (last && frame === last.to && at - last.at === frame - last.from) last.to = frame + 1;
    else runs.push({ at, from: frame, to: frame + 1 });
  }
  // Shorter, it is chance: a sound that rises or falls holds whole numbers, too.
  return runs.filter(({ from, to }) => to - from > 500);
}

/** Where sound begins after a tenth of a second of silence. */
function onsetsOf(sound: Float32Array = new Float32Array()): number[] {
  const onsets: number[] = [];
  let silentFrames = RATE;
  for (const [at, sample] of sound.entries()) {
    if (sample !== 0 && silentFrames > RATE / 10) onsets.push(at);
    silentFrames = sample === 0 ? silentFrames + 1 : 0;
  }
  return onsets;
}
