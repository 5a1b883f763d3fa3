/*
 * Fills playlists through the slide picker of the controller window and checks the cards that
 * result. beforeAll writes a picture and an empty 'Sunday' playlist straight into the
 * application's storage, then opens that playlist. The tests run in order on one window: the first
 * fills 'Sunday', the second expects the same four cards after working in another playlist, and
 * the third makes a playlist for dropped files. The add helper presses its way through the picker,
 * and have waits until the cards match.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { launchSignedIn, type SignedInApplication } from './support/application/signed-in';
import { addOwnMedia, readOwnMedia } from './support/content/own-media';
import { dropFiles } from './support/content/plan-sunday';
import { makeRoadMedia } from './support/content/road-media';
import { storeRows } from './support/content/stored-rows';

let application: SignedInApplication;
let controller: Page;

beforeAll(async () => {
  application = await launchSignedIn();
  controller = application.controller;
  const path = join(application.profile, 'Picture.png');
  await makeRoadMedia(path, { colours: ['red'] });
  const picture = await readOwnMedia(path);
  storeRows(application.profile, (repositories) => {
    repositories.playlists.create({ title: 'Sunday' });
    // If the picture couldn't be read, none is stored, and the second test then finds no
    // 'Picture.png' to press.
    if (picture) addOwnMedia(repositories, picture);
  });
  await button('Playlists').click();
  await button(/^Sunday/).click();
});
afterAll(() => application?.stop());

/**
 * Playwright ignores exact for a regular expression, so patterns need their own anchors, as in
 * /^Sunday/.
 */
const button = (name: string | RegExp) => controller.getByRole('button', { name, exact: true });
/** Where a card says something, each line of it. */
const cards = async () => (await controller.locator('[data-slide-id]').allInnerTexts()).map((text) => text.split('\n'));
/**
 * Checks number and order: one known line for each card, and no further cards. have('45s',
 * 'Morning') fails while a third card is there.
 */
const have = (...lines: readonly string[]) =>
  vi.waitFor(async () => expect(await cards()).toEqual(lines.map((line) => expect.arrayContaining([line]))), 20_000);

const add = async (...presses: readonly (string | RegExp)[]) => {
  await button('Add song or slide').first().click();
  // The presses run one after another, because each button may appear only once the one before it
  // has been clicked.
  for (const name of presses) await button(name).click();
};

test('slides are made of words, of media and songs once they are here, and of music before the service', async () => {
  await add('Text slide');
  await controller.keyboard.type('Welcome');
  // The length is what identifies this card later on, as '45s'.
  await controller.getByLabel('Duration (seconds)').fill('45');
  await button('Add slide').click();
  await have('45s');
  await add('Motion Backgrounds', /^Morning/, 'Add slide');
  await have('45s', 'Morning');

  await button('Browse').click();
  await button(/First Light/).click();
  await button('Download').click();
  // The song has to be downloaded before the picker can offer it under 'Songs & Downloads'.
  await controller.getByText('Added to your downloads').waitFor();
  await button('Playlists').click();
  await button(/^Sunday/).click();
  await add('Songs & Downloads');
  await button(/^First Light.*1 arrangement/).click();
  await button(/^Add ‘.*’ to playlist$/).click();
  await have('45s', 'Morning', 'First Light');

  await button('Add pre-service slide').click();
  await button(/^Pre & Post Service Music/).click();
  await controller.getByRole('radio', { name: 'Upbeat' }).click();
  await button('Add Upbeat to playlist').click();
  await controller.getByText('Randomised instrumental music').waitFor();
  // The music slide was added last but stands first, ahead of the service.
  await have('Upbeat', '45s', 'Morning', 'First Light');
});

test('a slideshow takes pictures of the operator’s own, and is found again as it was set', async () => {
  await controller
    .getByRole('button', { name: /^Welcome/ })
    .first()
    .click();
  await add(/^Slideshow/, 'Create slideshow', 'Add slides', 'My Media', 'Picture.png');
  // One slide of 8 seconds makes a cycle of 8. Setting 5 below must bring the cycle to 5.
  await controller.getByText('1 slide · 8s per cycle').waitFor();
  await controller.getByLabel('Each slide shows for (seconds)').fill('5');
  await controller.getByText('1 slide · 5s per cycle').waitFor();
  await button('Add background').click();
  for (const name of ['Colour background', 'Midnight', 'Choose Background']) await button(name).click();
  await controller.getByText('Slideshow settings').waitFor();

  // Leaving for 'Sunday' and coming back makes the slideshow's card show up anew, and also proves
  // that 'Sunday' was left alone.
  await button(/^Sunday/).click();
  await have('Upbeat', '45s', 'Morning', 'First Light');
  await button(/^Welcome/)
    .first()
    .click();
  await vi.waitFor(async () =>
    expect((await cards()).at(-1)).toEqual(expect.arrayContaining(['1 slide', 'Midnight', '5s · loops'])),
  );
});

test('dropped files become slides, and each that this computer can’t play as it should says so', async () => {
  await button('New').click();
  await controller.keyboard.type('Stick');
  await controller.keyboard.press('Enter');
  await add('My Media');
  // The backslash, '#' and '?' have meanings of their own in paths and URLs, so this name shows
  // whether they are escaped on the way.
  const files = ['back\\slash #1?.png', 'IMG_5002.mov'].map((name) => join(application.profile, name));
  for (const file of files)
    await makeRoadMedia(file, { colours: ['red'], ...(file.endsWith('mov') && { hertz: 440 }) });
  // Of two sound tracks, the browser plays the first alone.
  const choir = join(application.profile, 'Choir.mp4');
  // Input 1 is mapped twice, giving an ac3 track and then an aac one from the same tone. The -t 1
  // is the '1s' on the card.
  const tracks = '-map 0 -map 1 -map 1 -c:a:0 ac3 -c:a:1 aac -pix_fmt yuv420p -t 1'.split(' ');
  // Each source becomes '-f lavfi -i source', which makes the test picture input 0 and the tone
  // input 1.
  const sources = ['testsrc2=s=640x360', 'sine=440'].flatMap((source) => ['-f', 'lavfi', '-i', source]);
  execFileSync('ffmpeg', ['-v', 'error', ...sources, ...tracks, choir]);
  const text = join(application.profile, 'notes.txt');
  writeFileSync(text, 'Sunday');
  const panel = await button('Import files').boundingBox();
  // The files land 200 pixels below the top left corner of the import button, not on the button
  // itself.
  await dropFiles(controller, { x: panel?.x ?? 0, y: (panel?.y ?? 0) + 200 }, [...files, choir, text]);

  await controller.getByText('notes.txt: Unsupported format: .txt').waitFor();
  await controller.getByText("IMG_5002.mov: this computer can't show its picture").waitFor();
  await controller.getByText("Choir.mp4: this computer can't play its sound").waitFor();
  // Exactly three cards for four files: notes.txt is refused and leaves none.
  await vi.waitFor(async () =>
    expect(await cards()).toEqual([
      expect.arrayContaining(['back\\slash #1?.png']),
      expect.arrayContaining(['IMG_5002.mov', "This computer can't show its picture", '1s']),
      expect.arrayContaining(['Choir.mp4', "This computer can't play its sound", '1s']),
    ]),
  );
  const pictures = controller.locator('[data-slide-id] .qx-poster img');
  // There are two poster images for three cards. Choir.mp4 is made 640 pixels wide, so neither
  // width is that of its own picture.
  await vi.waitFor(async () =>
    expect(await pictures.evaluateAll((all: HTMLImageElement[]) => all.map((image) => image.naturalWidth))).toEqual([
      960, 320,
    ]),
  );
  // One that came before small ones were made.
  const isItsOwn = () =>
    controller.evaluate(async () => {
      const media = await window.corvaneAPI.userMedia.list();
      // True as long as even one medium uses its full file as its preview; the wait below ends
      // when none does.
      return media.some(({ preview_image_path, local_path }) => preview_image_path === local_path);
    });
  await vi.waitFor(async () => expect(await isItsOwn()).toBe(false), 20_000);
});
