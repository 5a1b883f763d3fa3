import { type ChannelMap, sameOutputs, songMainMoved } from '../../../../../../engine/bus/channel-map';
import { resolveRouting } from '../../../../../../engine/bus/routing/resolve-routing';
import type { AudioRig } from '../../../../../../shared/settings/rigs';
import { ownMember } from '../../../../../../shared/values/json';

/** Outputs that are chosen together, in ascending order: one channel of a desk, a pair, or none. */
export type OutputChoice = readonly number[];

/** One question of where something plays. */
export interface OutputMenu {
  /** What a choice changes of the rig. */
  readonly change: (choice: OutputChoice, rig: AudioRig, map: ChannelMap) => Partial<AudioRig>;
  /** What the rig has chosen, whether the device can play it or not. */
  readonly chosen: (rig: AudioRig, map: ChannelMap) => OutputChoice;
  /** Where it is heard. */
  readonly heard: (map: ChannelMap) => OutputChoice;
}

const songsFollowMain = ({ main, songMain }: AudioRig): boolean => sameOutputs(main, songMain);

/** Everything but multitrack songs; these move with it until they are given outputs of their own. */
export const MAIN_MENU: OutputMenu = {
  change: (main, rig) => (songsFollowMain(rig) ? { main, songMain: main } : { main }),
  chosen: ({ main }) => main,
  heard: ({ main, vocals }) => (vocals === null ? main : [...main, vocals]),
};

export const SONG_MAIN_MENU: OutputMenu = {
  // The main itself is stored as the rig has it: beside the vocals' own output it is heard on one output alone, and the
  // songs go on following it.
  change: (choice, { main }, map) => ({
    songMain: !map.mainUnreachable && sameOutputs(choice, map.main) ? main : choice,
  }),
  chosen: (rig, map) => (songsFollowMain(rig) ? map.main : rig.songMain),
  heard: ({ songMain }) => songMain,
};

export const MONITOR_MENU: OutputMenu = {
  change: (monitor) => ({ monitor }),
  chosen: ({ monitor }) => monitor,
  heard: ({ monitor }) => monitor ?? [],
};

/** What a menu offers: each choice that is heard where it says, and takes no output from anything else that plays. */
export function menuChoices(menu: OutputMenu, rig: AudioRig, outputs: number): readonly OutputChoice[] {
  const before = mapOf(rig, outputs);
  const offered = outputChoices(outputs).filter((choice) => {
    const after = mapOf({ ...rig, ...menu.change(choice, rig, before) }, outputs);
    return sameOutputs(menu.heard(after), choice) && staysHeard(before, after, menu);
  });
  return menu === MONITOR_MENU ? [[], ...offered] : offered;
}

/** The outputs that a group of a song's instruments can be sent to. */
export function sendChoices(group: string, rig: AudioRig, outputs: number): readonly number[] {
  const before = mapOf(rig, outputs);
  return allOutputs(outputs).filter(
    (output) => output !== before.vocals && mapOf(withSend(rig, group, output), outputs).sends[group] === output,
  );
}

/** Null leaves the group in the songs' main mix. */
export function withSend(rig: AudioRig, group: string, output: number | null): AudioRig {
  const { [group]: _, ...others } = rig.sends;
  return { ...rig, sends: output === null ? others : { ...others, [group]: output } };
}

/**
 * Where the vocals play, and what is left to all else, once they have their own channel on the desk; null where there is none
 * to give.
 */
export function ownVocals(rig: AudioRig, outputs: number): { readonly vocals: number; readonly main: number } | null {
  const after = mapOf({ ...rig, vocals: 'own' }, outputs);
  const [main] = after.main;
  return after.vocals === null || main === undefined || !staysHeard(mapOf(rig, outputs), after)
    ? null
    : { vocals: after.vocals, main };
}

/** The main takes two outputs, the click a third. */
export const offersInterface = (outputs: number): boolean => outputs >= 3;

/** The parts of a song can go to the sound desk one by one. */
export const hasDesk = ({ layout }: AudioRig, outputs: number): boolean =>
  layout === 'interface' && offersInterface(outputs);

/** What plays on one output is one channel already. */
export const offersMono = ({ main, songMain }: ChannelMap): boolean => main.length > 1 || songMain.length > 1;

export const allOutputs = (outputs: number): readonly number[] =>
  Array.from({ length: Math.max(0, outputs) }, (_, index) => index + 1);

/** The pairs as desks and interfaces have them, then each output alone. */
function outputChoices(outputs: number): readonly OutputChoice[] {
  const all = allOutputs(outputs);
  const pairs = all.filter((output) => output % 2 === 1 && output < outputs).map((output) => [output, output + 1]);
  return [...pairs, ...all.map((output) => [output])];
}

/** Whether the speakers are mono decides of no output. */
const mapOf = (rig: AudioRig, outputs: number): ChannelMap => resolveRouting(rig, outputs, false);

/** The click, every send and songs with outputs of their own keep them, but for the menu's own. */
function staysHeard(before: ChannelMap, after: ChannelMap, menu?: OutputMenu): boolean {
  const keeps = (other: OutputMenu) => menu === other || sameOutputs(other.heard(before), other.heard(after));
  return (
    (before.monitor === null || keeps(MONITOR_MENU)) &&
    (!songMainMoved(before) || keeps(SONG_MAIN_MENU)) &&
    Object.entries(before.sends).every(([group, output]) => ownMember(after.sends, group) === output)
  );
}
