/*
 * Checks how the server's JSON becomes sinks, which of them sounds by default, and how a module is
 * told to lead channels to a device's first outputs.
 */
import { expect, test } from 'vitest';
import { defaultSink, outputsByNumber, readSinks } from './sinks';

const told = (name: string, channels: string, properties = {}) => ({
  index: 1,
  name,
  description: `The "${name}"`,
  channel_map: channels,
  owner_module: 7,
  properties,
});
/**
 * The last two entries have no channels or are null, and readSinks drops them without losing the
 * others.
 */
const sinks = readSinks(
  JSON.stringify([
    told('desk', 'aux0,aux1,aux2,aux3'),
    told('large', Array.from({ length: 10 }, (_, at) => `aux${at}`).join()),
    told('wide', 'front-left,front-right', { 'device.master_device': 'desk' }),
    { name: 'without channels' },
    null,
  ]),
);

test.each([
  ['desk', 'desk'],
  ['wide', 'desk'],
  ['gone', undefined],
])('what sounds by default where the server says %s is %s', (name, device) => {
  expect(defaultSink(sinks, name)?.name).toBe(device);
});

test('a server that has nothing to tell has no outputs', () => {
  expect(readSinks('Connection failure')).toEqual([]);
  expect(readSinks('{}')).toEqual([]);
});

// The desk has 4 channels, so 8 are filled up with names it lacks, from aux31 down to aux28. The
// large one has 10, cut to 8 or 2.
test.each([
  [8, 'desk', 'aux0,aux1,aux2,aux3,aux31,aux30,aux29,aux28'],
  [8, 'large', 'aux0,aux1,aux2,aux3,aux4,aux5,aux6,aux7'],
  [2, 'large', 'aux0,aux1'],
] as const)('%i channels lead to the first outputs of the %s by their own names, and the rest nowhere', (...given) => {
  const [count, name, channels] = given;
  const sink = defaultSink(sinks, name);
  const words = sink && outputsByNumber(sink, count, 'outputs', 'Player "One"');
  expect(words).toContain(`master_channel_map=${channels}`);
  // The double quotes in the name are dropped, as they would end the quoted property early.
  expect(words).toContain(`sink_properties="device.description='Player One'"`);
});
