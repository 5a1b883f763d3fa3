/*
 * Scrolls a long list in a real browser and reads from the `src` attributes which pictures are
 * held.
 */
import { expect, it, vi } from 'vitest';
import { mountView } from '../../testing/mount-view';
import { NearPicture } from './near-picture';

const HEIGHT = 100;

it('reads the pictures that somebody may see, and lets go of this computer’s own once they have gone by', async () => {
  // Even places hold `data:` addresses, odd ones `file:`, which alone are let go.
  const pictures = Array.from({ length: 200 }, (_, place) => (place % 2 ? `file:///${place}.jpg` : `data:,${place}`));
  await mountView(
    <div data-testid="list" style={{ height: 4 * HEIGHT, overflow: 'auto' }}>
      {pictures.map((src) => (
        <NearPicture key={src} src={src} style={{ display: 'block', height: HEIGHT }} />
      ))}
    </div>,
  );
  const list = document.querySelector('[data-testid="list"]') as HTMLElement;
  const read = () => [...list.children].flatMap((picture, place) => (picture.hasAttribute('src') ? [place] : []));
  const isOwn = (place: number) => place % 2 === 1;

  // Four pictures fill the list's height, so place 3 is the last in sight.
  await vi.waitFor(() => expect(read()).toContain(3));
  const atTop = read();
  expect(atTop.length).toBeLessThan(20);

  list.scrollTop = list.scrollHeight;
  await vi.waitFor(() => expect(read()).toContain(199));
  // Had 0 to 5 been read at the top, 0, 2 and 4 would remain.
  expect(read().filter((place) => place < 100)).toEqual(atTop.filter((place) => !isOwn(place)));

  list.scrollTop = 0;
  // Coming back reads the files again.
  await vi.waitFor(() => expect(read().filter((place) => place < 100)).toEqual(atTop));
});
