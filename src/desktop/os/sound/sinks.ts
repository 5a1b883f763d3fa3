import type { SoundOutput, SoundWidth } from '../../types';

/** An output of the sound server, as `pactl -f json list sinks` tells it. */
export interface Sink {
  /** Counts on with each device that is plugged in, also one that was there before. */
  readonly index: number;
  readonly name: string;
  readonly description: string;
  /** The name of each channel, in the order of the device's outputs. */
  readonly channels: readonly string[];
  /** Of one that leads to another: what it was made by, and the other's name. */
  readonly module: number;
  readonly master: string | null;
}

/** Whatever isn't told as expected isn't an output that anybody can play on. */
export function readSinks(told: string): readonly Sink[] {
  let list: unknown;
  try {
    list = JSON.parse(told);
  } catch {
    // The sound server's messages to the user get in between when it isn't there.
    return [];
  }
  return Array.isArray(list) ? list.flatMap(readSink) : [];
}

function readSink(told: Record<string, unknown> | null): readonly Sink[] {
  const { index, name, description, channel_map: channels, owner_module: module, properties } = told ?? {};
  if (typeof name !== 'string' || typeof description !== 'string' || typeof channels !== 'string') return [];
  const master = Object.entries(properties ?? {}).find(([key]) => key === 'device.master_device')?.[1];
  return [
    {
      index: Number(index),
      name,
      description,
      channels: channels.split(',').map((channel) => channel.trim()),
      module: Number(module),
      master: typeof master === 'string' ? master : null,
    },
  ];
}

/** The device that sounds by default; one that leads to another stands for that one. */
export function defaultSink(sinks: readonly Sink[], name: string): Sink | null {
  const sink = sinks.find((one) => one.name === name);
  const master = sink?.master != null && sinks.find((one) => one.name === sink.master);
  return master || sink || null;
}

export const outputOf = ({ description, channels }: Sink): SoundOutput => ({
  name: description,
  outputs: channels.length,
});

/**
 * The channels that lead to the outputs from the first on, by the names that they have in the browser. When the device goes,
 * the server plays them on another one for a moment: it mixes a centre into its two sides, and hardly any of the rest.
 */
const CHANNEL_OF_OUTPUT = 'front-left,front-right,rear-left,rear-right,side-left,side-right,lfe,front-center'.split(
  ',',
);

/**
 * What to load so that the browser's channels arrive on the device's first outputs one to one: the server matches channels
 * by their names, and would mix one that the device lacks into the others.
 */
export function outputsByNumber(master: Sink, count: SoundWidth, name: string, description: string): readonly string[] {
  const channels = CHANNEL_OF_OUTPUT.slice(0, count);
  const missing = Array.from({ length: 32 }, (_, at) => `aux${31 - at}`).filter(
    (one) => !master.channels.includes(one),
  );
  const leadsTo = [...master.channels, ...missing].slice(0, count);
  return [
    'module-remap-sink',
    `sink_name=${name}`,
    `master=${master.name}`,
    `channels=${count}`,
    `channel_map=${channels.join(',')}`,
    `master_channel_map=${leadsTo.join(',')}`,
    'remix=no',
    `sink_properties="device.description='${description.replaceAll(/['"\\]/g, '')}'"`,
  ];
}
