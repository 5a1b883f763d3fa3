/*
 * Prepares a whole Sunday service by pressing what an operator would press. The steps build on
 * each other: fetchFromStore downloads two songs and a countdown, planSunday puts them on a new
 * playlist among slides of its own, and arrangeSong then changes First Light there. Pictures come
 * in through dropFiles, which sends drag events over the browser's debugging protocol.
 */
import type { Page } from 'playwright-core';
import { drop } from '../application/drop';

/** Lets go of files over this place of the window, as from the computer's own folders. */
export async function dropFiles(page: Page, place: { x: number; y: number }, files: readonly string[]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files: [...files], dragOperationsMask: 1 };
  // A page takes a drop only where a drag has entered and moved before, so the three go in this
  // order.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, ...place, data });
  }
  await session.detach();
}

/** Fetches what the service needs from the store, as an operator would. */
export async function fetchFromStore(page: Page): Promise<void> {
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  await button('Browse').click();
  for (const [words, product] of [
    ['first', /^First Light/],
    ['evening', /^Evening Star/],
    ['seconds', /^Five Seconds to Go/],
  ] as const) {
    await page.getByRole('textbox', { name: 'Search products' }).fill(words);
    await button(product).click();
    await button('Download').click();
    await page.getByText('Downloaded', { exact: true }).first().waitFor();
  }
}

/** Makes the playlist: music, a countdown, own pictures, a song, a pad, another song, words. */
export async function planSunday(page: Page, pictures: readonly string[]): Promise<void> {
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  // Opens the menu and presses the names one after another, since a press can bring up the button
  // that the next one needs.
  const add = async (...presses: readonly (string | RegExp)[]) => {
    await button('Add song or slide').first().click();
    for (const name of presses) await button(name).click();
  };
  const addSong = (name: RegExp) => add('Songs & Downloads', name, /^Add ‘.*’ to playlist$/);

  await button('Playlists').click();
  await button('New').click();
  await page.keyboard.type('Sunday');
  await page.keyboard.press('Enter');
  await add('Songs & Downloads', /^Five Seconds to Go/, 'Add slide');

  await add(/^Slideshow/, 'Create slideshow');
  // The drop has to land in this panel, 100 to the right of its left edge: with the panel at x
  // 900, that is x 1000.
  const panel = await page.getByRole('complementary', { name: 'Slideshow settings' }).boundingBox();
  await dropFiles(page, { x: (panel?.x ?? 0) + 100, y: 400 }, pictures);
  // The pictures have to be in before the settings are made; for three of them the text begins ‘3
  // slides · ’.
  await page.getByText(`${pictures.length} slides · `).first().waitFor();
  await page.getByLabel('Each slide shows for (seconds)').fill('2');
  await page.getByLabel('Crossfade (seconds)').fill('0.5');
  await button(/^Play once/).click();

  await addSong(/^First Light/);
  await addSong(/^Evening Star/);
  await page.getByRole('button', { name: 'Transition after First Light' }).getByText('Auto-advance').click();
  await button(/^Pad/).click();

  await add('Text slide');
  await page.keyboard.type('Go in peace');
  await button('Steel Blue').first().click();
  await button('Add slide').click();

  // This is added last, although the music comes first in the service.
  await button('Add pre-service slide').click();
  await button(/^Pre & Post Service Music/).click();
  await page.getByRole('radio', { name: 'Upbeat' }).click();
  await button('Add Upbeat to playlist').click();
}

/** Sings the chorus once more, two semitones up and without the drums. */
export async function arrangeSong(page: Page): Promise<void> {
  await page.locator('[data-slide-id]', { hasText: 'First Light' }).click({ position: { x: 300, y: 20 } });
  await page.getByRole('button', { name: 'Edit arrangement' }).click();
  const editor = page.getByRole('dialog', { name: 'First Light' });
  // Looks only inside the dialog, so that a button of the same name on the page behind it isn't
  // pressed.
  const button = (name: string | RegExp) => editor.getByRole('button', { name, exact: true });
  await button('Drag Chorus').hover();
  await page.mouse.down();
  const end = await editor.locator('[data-row-id]').last().boundingBox();
  // Held just inside the top of the last row, the chorus goes in before that row. The steps give
  // the drag its moves in between, and the mark has to show before letting go.
  await page.mouse.move((end?.x ?? 0) + 200, (end?.y ?? 0) + 5, { steps: 10 });
  await editor.locator('.drop-before').waitFor();
  await drop(page);

  await button(/^Key & Tempo/).click();
  // The song is in G, and A is two semitones above it.
  await button('A').click();
  await button(/^Mixer/).click();
  await editor.getByRole('switch', { name: 'Full mixer' }).click();
  await button('Mute Drums').click();
}
