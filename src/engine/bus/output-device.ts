import type { SoundWidth } from '../../shared/ipc/shell';
import { type SystemSound, systemSound } from './system-sound';

/** The device that a window's sound plays on. */
export interface OutputDevice extends OutputIdentity {
  /** How many outputs the audio graph can play on. */
  readonly outputs: number;
}

export interface OutputIdentity {
  readonly id: string;
  /** As the system gives it; may be empty. */
  readonly name: string;
}

/** The system's devices, as far as they are read here. */
export interface DeviceList {
  enumerateDevices(): Promise<readonly DeviceEntry[]>;
  addEventListener(type: 'devicechange', listener: () => void): void;
  removeEventListener(type: 'devicechange', listener: () => void): void;
}

export type DeviceEntry = Pick<MediaDeviceInfo, 'deviceId' | 'groupId' | 'kind' | 'label'>;

/** An audio graph, as far as its device is read and opened. */
export interface Graph {
  addEventListener(type: 'sinkchange', listener: () => void): void;
  removeEventListener(type: 'sinkchange', listener: () => void): void;
  readonly destination: Pick<AudioDestinationNode, 'channelCount' | 'channelInterpretation' | 'maxChannelCount'>;
}

/** The outputs that a graph has open. */
export interface GraphOutputs {
  readonly opened: number;
  /** Throws when the device refuses the count. The graph's sound starts anew. */
  open(count: number): void;
}

/** Stands for the device until it is read, and for one that can't be told apart; no rig is ever kept for it. */
export const DEFAULT_OUTPUT_DEVICE: OutputDevice = { id: 'default', name: '', outputs: 2 };

/**
 * Tells which device the graph plays on, now and after each change of the system's devices, and that a change was
 * noticed before the device is read again. Answers what ends the watch.
 */
export function watchOutputDevice(
  graph: Graph,
  { onDevice, onChanging }: { onDevice(device: OutputDevice): void; onChanging?(): void },
  list: DeviceList = navigator.mediaDevices,
  system: SystemSound = systemSound,
): () => void {
  let latestRead = 0;

  async function read() {
    latestRead += 1;
    const thisRead = latestRead;
    const device = await readOutputDevice(graph, list, system);
    if (thisRead === latestRead) onDevice(device);
  }

  function onChange() {
    onChanging?.();
    void read();
  }

  list.addEventListener('devicechange', onChange);
  graph.addEventListener('sinkchange', onChange);
  const unfollow = system.onChange(onChange);
  void read();
  return () => {
    latestRead += 1;
    unfollow();
    list.removeEventListener('devicechange', onChange);
    graph.removeEventListener('sinkchange', onChange);
  };
}

export async function readOutputDevice(
  graph: { readonly destination: Pick<AudioDestinationNode, 'maxChannelCount'> },
  list?: DeviceList,
  system: Pick<SystemSound, 'output'> = systemSound,
): Promise<OutputDevice> {
  const telling = system.output().catch(() => null);
  const [identity, told] = await Promise.all([readOutputIdentity(list, { output: () => telling }), telling]);
  const outputs = Math.max(outputsOf(graph), Math.min(told?.outputs ?? 0, MAX_SYSTEM_OUTPUTS));
  return { ...DEFAULT_OUTPUT_DEVICE, ...identity, outputs };
}

/** The device behind the system's default output; null when it can't be told, and then no rig applies. */
export async function readOutputIdentity(
  list: Pick<DeviceList, 'enumerateDevices'> = navigator.mediaDevices,
  system: Pick<SystemSound, 'output'> = systemSound,
): Promise<OutputIdentity | null> {
  const [entries, told] = await Promise.all([
    list.enumerateDevices().catch(() => []),
    system.output().catch(() => null),
  ]);
  const device = told ? outputNamed(entries, told.name) : deviceBehindDefault(entries);
  return device ? { id: device.deviceId, name: device.label || nameBehindDefault(entries) } : null;
}

/** None of several that bear the name. */
function outputNamed(entries: readonly DeviceEntry[], name: string): DeviceEntry | undefined {
  return onlyOne(entries.filter(({ kind, label }) => kind === 'audiooutput' && label === name));
}

/** The device that has the first outputs of a larger default one, each by itself; none where they can't be had. */
export async function openFirstOutputs(
  count: SoundWidth,
  system: Pick<SystemSound, 'openOutputs'>,
  list: Pick<DeviceList, 'enumerateDevices'>,
): Promise<DeviceEntry | undefined> {
  const name = await system.openOutputs(count).catch(() => null);
  return name === null ? undefined : outputNamed(await list.enumerateDevices(), name);
}

/** The browser names its default output only through an alias, which shares a group with the device it stands for. */
function deviceBehindDefault(entries: readonly DeviceEntry[]): DeviceEntry | undefined {
  const outputs = entries.filter(({ kind }) => kind === 'audiooutput');
  const devices = outputs.filter(({ deviceId }) => !['', 'default', 'communications'].includes(deviceId));
  const alias = outputs.find(isDefaultAlias);
  if (!alias) return onlyOne(devices);
  if (alias.groupId === '') return undefined;
  const group = devices.filter(({ groupId }) => groupId === alias.groupId);
  // On Linux the alias names no device and has a group of its own.
  if (group.length === 0 && !alias.label.includes(' - ')) return onlyOne(devices);
  return onlyOne(group) ?? onlyOne(group.filter(({ label }) => label === nameBehindDefault(entries)));
}

/** What a media element plays, which takes a graph's sound there. */
export const MAX_SYSTEM_OUTPUTS = 8 satisfies SoundWidth;

/** The browser's audio graphs carry no more, whatever the device has. */
export const MAX_GRAPH_CHANNELS = 32;

/** The most outputs the graph can play on; one without a device says 0 and plays as a pair. */
export function outputsOf({
  destination,
}: {
  readonly destination: Pick<AudioDestinationNode, 'maxChannelCount'>;
}): number {
  return Math.min(destination.maxChannelCount || DEFAULT_OUTPUT_DEVICE.outputs, MAX_GRAPH_CHANNELS);
}

export function contextOutputs({ destination }: Pick<Graph, 'destination'>): GraphOutputs {
  return {
    get opened() {
      return destination.channelCount;
    },
    open(count) {
      destination.channelCount = count;
      // Never set back: when an interface is lost, its channels must not be mixed into the first two.
      if (count > 2) destination.channelInterpretation = 'discrete';
    },
  };
}

function nameBehindDefault(entries: readonly DeviceEntry[]): string {
  return entries.find(isDefaultAlias)?.label.replace(/^Default - /, '') ?? '';
}

function isDefaultAlias({ deviceId, kind }: DeviceEntry): boolean {
  return kind === 'audiooutput' && deviceId === 'default';
}

function onlyOne<Item>(items: readonly Item[]): Item | undefined {
  return items.length === 1 ? items[0] : undefined;
}
