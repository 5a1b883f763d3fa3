/*
 * Checks which background a slide ends up with and which download holds it, then how a stored slot
 * is read. A chosen background wins outright; the song's own motion background counts only when
 * the choice is null.
 */
import { expect, it } from 'vitest';
import { readBackground, shownBackground } from './song-background';

const song = { defaultBackground: { motion: { background: 'sunrise' } } };

// A stock id becomes a file id by a prefix, so 'waves' gives 'stock_waves'. A colour, or a type
// unknown to the code, names no file.
it.each([
  [{ type: 'stock', id: 'waves' }, 'stock_waves'],
  [{ type: 'video', id: 'file-1' }, 'file-1'],
  [{ type: 'image', id: 'file-2' }, 'file-2'],
  [{ type: 'color', id: '#102030' }, null],
  [{ type: 'later', id: 'x' }, null],
])('shows the chosen background %j from the download %j', (background, fileId) => {
  expect(shownBackground({ background }, song)).toEqual({ ...background, fileId });
  expect(shownBackground({ background }, null)).toEqual({ ...background, fileId });
});

it("shows the song's own background when none is chosen, and none without the song", () => {
  expect(shownBackground({ background: null }, song)).toEqual({
    type: 'stock',
    id: 'sunrise',
    fileId: 'stock_sunrise',
  });
  expect(shownBackground({ background: null }, null)).toBeNull();
});

it('names the background of a slot whose arrangement is damaged', () => {
  expect(readBackground({ backgroundId: 'file-1', backgroundType: 'image', arrangement: 5 })).toEqual({
    type: 'image',
    id: 'file-1',
  });
  // An empty id means nothing was chosen, even though a type is stored.
  expect(readBackground({ backgroundId: '', backgroundType: 'image' })).toBeNull();
});
