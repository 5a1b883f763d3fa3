/*
 * Checks what bindMediaSession writes into a mocked media session while a slide is on air, and
 * that its release clears the metadata again.
 */
import { expect, it, vi } from 'vitest';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import { openStore } from '../../testing/open-store';
import { bindMediaSession } from './media-session';

it.each([
  ['http://media.example/still.jpg', 3],
  ['file:///home/maren/still.jpg', 0],
  ['qxmedia://play/still', 0],
])('tells the system what plays, with a picture only where the browser may read it: %s', (thumbnailUrl, pictures) => {
  // Called with new, Object hands back the very literal it is given, so the title and artwork can
  // be read straight from session.metadata.
  vi.stubGlobal('MediaMetadata', Object);
  const session = { metadata: null, playbackState: 'none', setActionHandler: vi.fn(), setPositionState: vi.fn() };
  const { store, onAir } = openStore();
  onAir([preparedSlide({ id: 'a', title: 'Welcome', thumbnailUrl })]);
  const release = bindMediaSession(store, { brand: 'Lumaret', session: session as unknown as MediaSession });
  expect(session.metadata).toMatchObject({ title: expect.stringContaining('Welcome'), artwork: { length: pictures } });
  release();
  expect(session.metadata).toBeNull();
  vi.unstubAllGlobals();
});
