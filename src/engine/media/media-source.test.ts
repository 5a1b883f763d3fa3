/*
 * Checks how an address decides the mode an element asks in, and whether it counts as a stream.
 */
import { expect, it } from 'vitest';
import { isStreamingUrl, mediaCorsValue, setMediaSource } from './media-source';

it('asks for the media in the mode that its address needs, before it has the address', () => {
  const set: [string, unknown][] = [];
  // Records assignments in their order, which a plain object would not show. The comparison makes
  // the trap answer true; a false answer would throw in a module.
  const element = new Proxy(
    { crossOrigin: null, src: '' },
    { set: (_element, name, value) => set.push([String(name), value]) > 0 },
  );
  setMediaSource(element, 'qxmedia://play/7');
  setMediaSource(element, '/Pads/F#.wav');
  setMediaSource(element, null);
  expect(set).toEqual([
    ['crossOrigin', 'anonymous'],
    ['src', 'qxmedia://play/7'],
    ['crossOrigin', null],
    ['src', 'file:///Pads/F%23.wav'],
    ['crossOrigin', null],
    ['src', ''],
  ]);
  const addresses = ['qxmedia://song/7/8', 'https://host/a.mp4', 'file:///a', null];
  expect(addresses.map(mediaCorsValue)).toEqual(['anonymous', 'anonymous', undefined, undefined]);
});

it('calls only remote media a stream', () => {
  const addresses = ['https://host/a.mp4', 'data:,a', 'qxmedia://play/7', 'file:///a', 'blob:1', '/a.mp4', '', null];
  // A `data:` address counts as a stream because it is none of the excluded kinds, while "/a.mp4"
  // becomes a file address first.
  expect(addresses.filter(isStreamingUrl)).toEqual(['https://host/a.mp4', 'data:,a']);
});
