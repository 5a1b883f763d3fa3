/*
 * Stores a playlist of a colour, a text and a picture straight in the profile, then works on it
 * through the controls as an operator would. Both tests share one signed-in application and depend
 * on their order: the first leaves the service running, and the second edits slides while it
 * plays.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { drop } from './support/application/drop';
import { launchSignedIn, type SignedInApplication } from './support/application/signed-in';
import { addOwnMedia, readOwnMedia } from './support/content/own-media';
import { makeRoadMedia } from './support/content/road-media';
import { storeRows } from './support/content/stored-rows';

let application: SignedInApplication;

beforeAll(async () => {
  application = await launchSignedIn();
  const path = join(application.profile, 'Picture.png');
  await makeRoadMedia(path, { colours: ['red'] });
  const picture = await readOwnMedia(path);
  storeRows(application.profile, (repositories) => {
    const { playlists } = repositories;
    const playlistId = playlists.create({ title: 'Sunday' }).id;
    playlists.addSlide({ playlistId, layers: { v: 1, visual: { kind: 'color', color: '#205ca0' } } });
    playlists.addSlide({ playlistId, layers: { v: 1, text: { text_content: 'Welcome' } } });
    // The picture is the third slide. If it could not be read it is left out, and the first check
    // of the order fails with two cards.
    if (picture) playlists.addSlide({ playlistId, fileId: addOwnMedia(repositories, picture) });
  });
});

afterAll(() => application.stop());

test('a stored playlist opens, takes another order by hand, and runs in that order', async () => {
  const { controller } = application;
  const cards = controller.locator('[data-slide-id]');
  // The pattern is tied to the start of the button's name only, as more text may follow the title.
  // Waiting for a card keeps the next step from acting on an empty list.
  const open = async (playlist: RegExp) => {
    await controller.getByRole('button', { name: playlist }).click();
    await cards.first().waitFor();
  };
  // Reduces each card to the one mark that tells it apart, whatever else is written on it. A card
  // with none of the three gives undefined, so it still counts in the comparison.
  const order = async () => (await cards.allInnerTexts()).map((text) => /#205ca0|Welcome|Picture/.exec(text)?.[0]);
  // A point to grab, 100 pixels from the left edge and a third of the way down: a card at 200, 300
  // that is 90 high gives 300, 330.
  const middleOf = async (index: number) => {
    const { x = 0, y = 0, height = 0 } = (await cards.nth(index).boundingBox()) ?? {};
    return [x + 100, y + height / 3] as const;
  };
  await controller.getByRole('button', { name: 'Playlists', exact: true }).click();
  await open(/^Sunday/);
  expect(await order()).toEqual(['#205ca0', 'Welcome', 'Picture']);
  // The natural width is 0 until the picture has loaded, hence the wait below.
  const isSeen = () => cards.locator('img').evaluate((picture: HTMLImageElement) => picture.naturalWidth);
  // Itself, or the small one that is made of it at once.
  await vi.waitFor(async () => expect([1280, 960]).toContain(await isSeen()));

  // The picture is carried over the middle card to the first place, in small steps, so that the
  // page gets a run of move events as from a hand. Each target is measured just before the move
  // towards it, since cards may shift while one is dragged.
  await controller.mouse.move(...(await middleOf(2)));
  await controller.mouse.down();
  await controller.mouse.move(...(await middleOf(1)), { steps: 5 });
  await controller.mouse.move(...(await middleOf(0)), { steps: 5 });
  await drop(controller);
  const moved = ['Picture', '#205ca0', 'Welcome'];
  await vi.waitFor(async () => expect(await order()).toEqual(moved));
  // Going to another playlist and back shows that the new order outlives the view. The single card
  // has to be seen first, or the old list could be mistaken for the reopened one.
  await open(/^Welcome/);
  await vi.waitFor(async () => expect(await order()).toHaveLength(1));
  await open(/^Sunday/);
  await vi.waitFor(async () => expect(await order()).toEqual(moved));

  await controller.getByRole('button', { name: 'Play', exact: true }).click();
  const onAir = () => controller.evaluate(() => window.playbackApi.getState());
  await vi.waitFor(async () => expect(await onAir()).toMatchObject({ isPlaying: true, slideCount: 3 }), 10_000);
  await controller.getByText('Up next').waitFor();
});

test('a running service takes what is changed of its slides to come, and what isn’t wanted is taken back', async () => {
  const { controller } = application;
  const button = (name: string) => controller.getByRole('button', { name, exact: true });
  const panel = controller.getByRole('complementary', { name: 'Slide settings' });
  // Clicks the same setting each time, so a second call turns it back and makes a new pending
  // change.
  const edit = async () => {
    await controller.getByRole('button', { name: /^Background: #205ca0/ }).click();
    await panel.getByText('Advance automatically').click();
  };
  await button('Collapse to mini player').click();
  await controller.getByText('Playing now — edits to upcoming slides can be applied live').waitFor();
  await edit();
  await button('Apply 1 change').click();
  await controller.getByText('Applied 1 change.').waitFor();

  await edit();
  await button('Revert').click();
  // Looked for inside the dialog, because the button that opened it has the same name.
  await controller.getByRole('dialog').getByRole('button', { name: 'Revert' }).click();
  await controller.getByText('Reverted pending changes.').waitFor();
  // Neither applying nor reverting may have ended the service.
  await button('Playing…').waitFor();
});
