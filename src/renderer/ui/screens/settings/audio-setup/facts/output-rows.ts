import { type ChannelMap, songMainMoved } from '../../../../../../engine/bus/channel-map';
import type { AudioRig } from '../../../../../../shared/settings/rigs';
import { allOutputs } from './choices';
import { SEND_GROUPS } from './copy';

/** Who hears an output; those that begin on the same one stand in this order. */
const USES = ['main', 'songs', 'vocals', 'click', 'desk', 'unused'] as const;
export type OutputUse = (typeof USES)[number];

/** A line of "What goes where". */
export interface OutputRow {
  readonly use: OutputUse;
  /** In ascending order. */
  readonly outputs: readonly number[];
  readonly label: string;
  readonly title: string;
  readonly caption: string | null;
  /** The outputs that a tone can be tried on here: each has one button in the whole table. */
  readonly tones: readonly number[];
}

/** What every output of the device carries now: a click that is off and a send that is dropped aren't there. */
export function outputRows(map: ChannelMap, layout: AudioRig['layout'], outputs: number): readonly OutputRow[] {
  const used = usedOutputs(map);
  const rows = [...used, ...unusedRuns(outputs, used)].sort(
    (a, b) => (a.outputs[0] ?? 0) - (b.outputs[0] ?? 0) || USES.indexOf(a.use) - USES.indexOf(b.use),
  );
  const tried = new Set<number>();
  return rows.map(({ use, outputs: own, title, caption = null }) => {
    const tones = use === 'unused' ? [] : own.filter((output) => !tried.has(output));
    for (const output of tones) tried.add(output);
    const side = layout === 'split' ? (SIDES[use] ?? '') : '';
    return { use, outputs: own, label: `${outputsLabel(own)}${side}`, title, caption, tones };
  });
}

type Used = Pick<OutputRow, 'use' | 'outputs' | 'title'> & { readonly caption?: string };

/** The ends of a cable that is split in two. */
const SIDES: Partial<Record<OutputUse, string>> = { main: ' (left)', click: ' (right)' };

function usedOutputs(map: ChannelMap): readonly Used[] {
  const { main, songMain, vocals, monitor } = map;
  const rows: Used[] = [{ use: 'main', outputs: main, ...mainWords(map) }];
  if (songMainMoved(map)) {
    rows.push({ use: 'songs', outputs: songMain, title: 'Multitrack songs', caption: "The songs' main mix" });
  }
  if (vocals !== null) {
    rows.push({
      use: 'vocals',
      outputs: [vocals],
      title: 'Vocals',
      caption: 'Their own channel on the sound desk',
    });
  }
  if (monitor) {
    rows.push({ use: 'click', outputs: monitor, title: 'Click and count-in', caption: 'Only the band hears this' });
  }
  const sent = SEND_GROUPS.filter(({ id }) => map.sends[id] !== undefined);
  for (const output of new Set(sent.map(({ id }) => map.sends[id] ?? 0))) {
    const groups = sent.filter(({ id }) => map.sends[id] === output);
    rows.push({
      use: 'desk',
      outputs: [output],
      title: groups.map(({ title }) => title).join(', '),
      caption: 'Sent here for the sound desk',
    });
  }
  return rows;
}

function mainWords(map: ChannelMap): Pick<Used, 'title' | 'caption'> {
  if (songMainMoved(map)) {
    return {
      title: 'Everything but multitrack songs',
      caption: 'Videos, pads, pre-service music and your own media',
    };
  }
  const isAll = map.monitor === null && map.vocals === null && Object.keys(map.sends).length === 0;
  return { title: isAll ? 'Everything' : 'The band and everything else', caption: 'What the congregation hears' };
}

/** Each unbroken run of outputs that nothing plays on. */
function unusedRuns(outputs: number, used: readonly Used[]): readonly Used[] {
  const taken = new Set(used.flatMap((row) => row.outputs));
  const runs: number[][] = [];
  for (const output of allOutputs(outputs)) {
    if (taken.has(output)) continue;
    const last = runs.at(-1);
    if (last?.at(-1) === output - 1) last.push(output);
    else runs.push([output]);
  }
  return runs.map((run) => ({ use: 'unused', outputs: run, title: 'Not used' }));
}

function outputsLabel(outputs: readonly number[]): string {
  const [first] = outputs;
  if (outputs.length < 2) return `Output ${first}`;
  return `Outputs ${first} ${outputs.length === 2 ? 'and' : 'to'} ${outputs.at(-1)}`;
}
