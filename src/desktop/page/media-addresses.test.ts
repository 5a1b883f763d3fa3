/*
 * Checks that media addresses survive the way to the server's form and back, and that others pass
 * untouched.
 */
import { expect, test } from 'vitest';
import { createMediaAddresses } from './media-addresses';

const { toServer, toMedia } = createMediaAddresses(['own'], 'http://player.localhost');

// All between `://` and `#` is encoded once more, so `%20` becomes `%2520` and `/` becomes `%2F`;
// the fragment stays outside.
test.each([
  ['file:///home/me/My%20film%20%231.mp4', '/~media/file/%2Fhome%2Fme%2FMy%2520film%2520%25231.mp4'],
  ['own://song/7?take=2#t=10', '/~media/own/song%2F7%3Ftake%3D2#t=10'],
])('%s is loaded from the server, and read back as written', (address, path) => {
  expect(toServer(address)).toBe(`http://player.localhost${path}`);
  expect(toMedia(toServer(address))).toBe(address);
});

test.each(['https://example.com/a.png', '/assets/a.png', 'data:image/png;base64,AA', 'blob:x', ''])(
  '%s stays as it is',
  (address) => {
    expect(toServer(address)).toBe(address);
    expect(toMedia(address)).toBe(address);
  },
);
