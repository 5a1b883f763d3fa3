import { type ArrangementMix, type ChannelMixes, channelOf } from './channels';

/** What the log says of a change of mix: a note for each channel that differs at all, by the channel's name. */
export function mixNotes(before: ArrangementMix, after: ArrangementMix): Map<string, string> {
  const notes = new Map([
    ...channelNotes('group', before.groups, after.groups),
    ...channelNotes('stem', before.stems, after.stems),
  ]);
  const master = after.master ?? 1;
  if (master !== (before.master ?? 1)) notes.set('master', `master ${percent(master)}`);
  return notes;
}

/** As the log writes them: the groups by name, the master, then the stems. */
export function notesInOrder(notes: ReadonlyMap<string, string>): string[] {
  return [...notes.keys()].sort().map((name) => notes.get(name) ?? '');
}

function* channelNotes(kind: string, before: ChannelMixes = {}, after: ChannelMixes = {}): Generator<[string, string]> {
  for (const id of new Set([...Object.keys(before), ...Object.keys(after)])) {
    const was = channelOf(before, id);
    const { level, muted, soloed } = channelOf(after, id);
    if (level === was.level && muted === was.muted && soloed === was.soloed) continue;
    const name = `${kind} ${id}`;
    yield [name, `${name} ${percent(level)}${muted ? ' muted' : ''}${soloed ? ' soloed' : ''}`];
  }
}

/** 0.145 is a hair less than its name, and still reads as 15%. */
function percent(level: number): string {
  return `${Math.round(Number((level * 100).toFixed(6)))}%`;
}
