/*
 * Checks which entry of the system's device list is taken for the default output, how many outputs
 * it is given, and which readings a watcher delivers. A bare graph and a list whose answers the
 * test supplies stand in for the browser, so the order in which readings finish can be chosen
 * freely.
 */
import { expect, it, vi } from 'vitest';
import {
  contextOutputs,
  type DeviceEntry,
  type DeviceList,
  outputsOf,
  readOutputDevice,
  watchOutputDevice,
} from './output-device';

const graphOf = (maxChannelCount: number) =>
  Object.assign(new EventTarget(), {
    destination: { channelCount: 2, channelInterpretation: 'speakers' as ChannelInterpretation, maxChannelCount },
  });

/**
 * Entries share group 'g' unless a row says otherwise, so most devices below count as belonging to
 * the alias.
 */
const output = (deviceId: string, label = '', groupId = 'g'): DeviceEntry => ({
  deviceId,
  label,
  groupId,
  kind: 'audiooutput',
});

/**
 * `answer` decides when and how each reading ends; `change` calls whatever listeners are still
 * registered.
 */
function listOf(answer: () => Promise<readonly DeviceEntry[]>) {
  const listeners = new Set<() => void>();
  const list: DeviceList = {
    enumerateDevices: answer,
    addEventListener: (_, listener) => void listeners.add(listener),
    removeEventListener: (_, listener) => void listeners.delete(listener),
  };
  return { list, change: () => listeners.forEach((listener) => void listener()) };
}

/**
 * The entry that stands for the default device, carrying that device's name after a prefix.
 */
const alias = output('default', 'Default - Desk');

// The alias's group narrows the choice first, and its name decides only among several: TV alone in
// the group is taken although the alias says Desk, but beside a Desk it loses. Where no single
// device remains, the id stays 'default' with an empty name.
it.each<[what: string, entries: readonly DeviceEntry[], id: string, name: string]>([
  ['the only device without an alias', [output('a', 'Desk'), output('')], 'a', 'Desk'],
  ['none of two without an alias', [output('a'), output('b')], 'default', ''],
  [
    'the only one of the alias’s group, whatever its name',
    [alias, output('a', 'TV'), output('b', 'Desk', 'h')],
    'a',
    'TV',
  ],
  ['the namesake in the group', [alias, output('a', 'TV'), output('b', 'Desk')], 'b', 'Desk'],
  ['none of a group without a namesake', [alias, output('a', 'TV'), output('b', 'Phones')], 'default', ''],
  ['none when the alias has no group', [output('default', '', ''), output('a')], 'default', ''],
  ['the only device beside a nameless alias', [output('default', 'Default', 'h'), output('a', 'Desk')], 'a', 'Desk'],
  ['none of two beside it', [output('default', 'Default', 'h'), output('a'), output('b')], 'default', ''],
  ['none when the device that the alias names isn’t listed', [alias, output('a', 'TV', 'h')], 'default', ''],
  ['no other alias', [alias, output('communications', 'Desk')], 'default', ''],
  ['the alias’s name for a device without one', [alias, output('a')], 'a', 'Desk'],
  ['no microphone', [{ ...output('m'), kind: 'audioinput' }, output('a', 'Desk')], 'a', 'Desk'],
])('takes %s', async (_, entries, id, name) => {
  expect(await readOutputDevice(graphOf(8), listOf(async () => entries).list)).toEqual({ id, name, outputs: 8 });
});

it('plays on the default device when the list fails or the graph has no device', async () => {
  const { list } = listOf(() => Promise.reject(new Error('no list')));
  expect(await readOutputDevice(graphOf(0), list)).toEqual({ id: 'default', name: '', outputs: 2 });
});

// The told name picks the device and the told count replaces the graph's 2, though not always
// unchanged: 12 comes out as 8, while 4 stays 4. The count holds even when the name leads to no
// device.
it.each([
  [
    { name: 'Desk', outputs: 12 },
    { id: 'b', name: 'Desk', outputs: 8 },
  ],
  [
    { name: 'TV', outputs: 2 },
    { id: 'a', name: 'TV', outputs: 2 },
  ],
  // One that bears the name of another can't be told from it, and one that isn't listed can't be played on.
  [
    { name: 'Phones', outputs: 2 },
    { id: 'default', name: '', outputs: 2 },
  ],
  [
    { name: 'Gone', outputs: 4 },
    { id: 'default', name: '', outputs: 4 },
  ],
])('takes the system’s word for the device and its outputs: %o', async (told, device) => {
  const { list } = listOf(async () => [
    output('default', 'Default', 'h'),
    output('a', 'TV'),
    output('b', 'Desk'),
    output('c', 'Phones'),
    output('d', 'Phones'),
  ]);
  expect(await readOutputDevice(graphOf(2), list, { output: async () => told })).toEqual(device);
});

it('offers no more outputs of a large device than a graph can open', () => {
  expect(outputsOf(graphOf(64))).toBe(32);
});

// Under 'speakers' the browser would mix between channel counts, and sound meant for one output
// would reach others. Going back to two outputs must therefore not restore it.
it('keeps channels one to one once a graph was opened wide', () => {
  const graph = graphOf(8);
  contextOutputs(graph).open(4);
  expect(graph.destination).toMatchObject({ channelCount: 4, channelInterpretation: 'discrete' });
  contextOutputs(graph).open(2);
  expect(graph.destination).toMatchObject({ channelCount: 2, channelInterpretation: 'discrete' });
});

it('delivers only the latest reading, and nothing after its end', async () => {
  const answers: ((entries: readonly DeviceEntry[]) => void)[] = [];
  const { list, change } = listOf(() => new Promise((resolve) => answers.push(resolve)));
  const onDevice = vi.fn();
  const onChanging = vi.fn();
  const stop = watchOutputDevice(graphOf(2), { onDevice, onChanging }, list);
  change();
  change();
  // The first reading, begun by the watch itself, doesn't count as a change.
  expect(onChanging).toHaveBeenCalledTimes(2);

  // The newest reading answers first and the older ones after it, so a watcher that delivered
  // whatever arrives would end on 'first'.
  answers[2]?.([output('late')]);
  answers[1]?.([output('early')]);
  answers[0]?.([output('first')]);
  await vi.waitFor(() => expect(onDevice).toHaveBeenCalled());
  expect(onDevice.mock.calls).toEqual([[{ id: 'late', name: '', outputs: 2 }]]);

  // This reading is still under way when the watch stops, so its answer must be dropped.
  change();
  stop();
  answers[3]?.([output('gone')]);
  change();
  // A timer runs after all pending promise callbacks, so a wrong late delivery would have happened
  // by now.
  await new Promise((resolve) => setTimeout(resolve));
  expect(onDevice).toHaveBeenCalledTimes(1);
  // One reading at the start and three for changes; the change after the stop asks for none.
  expect(answers).toHaveLength(4);
});
