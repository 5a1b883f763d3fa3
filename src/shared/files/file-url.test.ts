/*
 * Checks how local paths become file addresses, which addresses pass through unchanged, and how a
 * content hash tells editions apart.
 */
import { expect, it } from 'vitest';
import { editionUrl, toFileUrl } from './file-url';

it.each([
  ['C:\\Media\\Pad F#.wav', 'file:///C:/Media/Pad%20F%23.wav'],
  ['/Users/x/Set #1/Songs?/a.mp4', 'file:///Users/x/Set%20%231/Songs%3F/a.mp4'],
  ['D:/Chœur/100% live [1].mp3', 'file:///D:/Ch%C5%93ur/100%25%20live%20%5B1%5D.mp3'],
  ['\\\\server\\share\\a.mp4', 'file:////server/share/a.mp4'],
  ['HTTP://host/a.mp4', 'file:///HTTP://host/a.mp4'],
  ['/usb/back\\slash.jpg', 'file:///usb/back%5Cslash.jpg'],
  ['/half a pair \ud83d.mp4', 'file:///half%20a%20pair%20%EF%BF%BD.mp4'],
  ['', ''],
  [null, ''],
])('makes an address of %j', (path, address) => expect(toFileUrl(path)).toBe(address));

it.each([
  'qxmedia://play/7%20a',
  'file:///a%20b.mp4',
  'https://host/a%20b.mp4',
  'http://host/a',
  'blob:1',
  'data:,a b',
])('leaves %s as it is', (address) => expect(toFileUrl(address)).toBe(address));

it('gives a file that holds something else another address', () => {
  const hall = (hash: string | null) => editionUrl('/usb/Hall.png', hash);
  // Twelve characters of the hash are kept; a shorter hash goes in whole, and without a path there
  // is no address to add it to.
  expect([hall(null), hall('5e1f0c2b9a7d4433')]).toEqual(['file:///usb/Hall.png', 'file:///usb/Hall.png?5e1f0c2b9a7d']);
  expect([editionUrl('qxmedia://play/hall', '5e1f'), editionUrl(null, '5e1f')]).toEqual([
    'qxmedia://play/hall?5e1f',
    '',
  ]);
});
