/*
 * Closes the application in the middle of things and checks what a second start on the same
 * profile finds. The first run ends with two downloads under way and a note just typed; the second
 * has to show the note and the finished background. After that come the two places where closing
 * asks first: the arrangement editor and a form that is half filled in. The helpers work on
 * whichever page is the current controller, and open switches it.
 */
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startService } from '../service/start-service';
import { launchApplication } from './support/application/launch-application';
import { launchSignedIn } from './support/application/signed-in';
import { storeRows } from './support/content/stored-rows';

test('whatever was made is there again when the window closes on it', async () => {
  const service = await startService();
  onTestFinished(() => service.close());
  const first = await launchSignedIn({}, service);
  onTestFinished(() => first.stop());
  storeRows(first.profile, ({ playlists }) => {
    const playlistId = playlists.create({ title: 'Sunday' }).id;
    playlists.addSlide({ playlistId, layers: { v: 1, text: { text_content: 'Go in peace' } } });
  });
  // Reassigned by open. The helpers below look it up at each call, so after the restart they act
  // on the new window without being made again.
  let controller = first.controller;
  const button = (name: string | RegExp) => controller.getByRole('button', { name, exact: true });
  const card = (title: RegExp) => controller.locator('[data-slide-id]', { hasText: title });
  const open = async (page: Page) => {
    controller = page;
    await button('Playlists').click();
    await button(/^Sunday/).click();
  };
  const notes = () => controller.getByRole('textbox', { name: 'Presenter notes' });

  // A song and a background that are still on their way.
  service.accidents.arrange({ what: 'slow', at: 'first-light', bytesPerSec: 5000 });
  // At such rates neither file is complete when the window closes.
  service.accidents.arrange({ what: 'slow', at: 'morning', bytesPerSec: 1000 });
  await button(/First Light/).click();
  await button('Add to Playlist').click();
  await controller
    .getByRole('dialog')
    .getByRole('button', { name: /^Sunday/ })
    .click();
  await controller.getByText('Added to Sunday — downloading').waitFor();
  await open(controller);
  await button('Add song or slide').first().click();
  for (const name of ['Motion Backgrounds', /^Morning/, 'Add slide']) await button(name).click();
  // Without this wait the window might close before the download has begun.
  await card(/Morning\s*Downloading/).waitFor();

  // Words that are just being typed.
  await card(/Go in peace/).click({ position: { x: 300, y: 20 } });
  await notes().pressSequentially('Wait for the organ');
  // Follows the last key at once, with no wait for the note to be saved: closing itself has to see
  // to that.
  await button('Close window').click();
  expect(await first.ended()).toBe(0);

  // Lifted before the second start, so that what was left unfinished can now arrive at full speed.
  service.accidents.lift();
  const environment = { CORVANE_API_BASE: service.origin };
  // Only the profile is handed on, so whatever shows up again was on the disk.
  const second = await launchApplication({ profile: first.profile, environment });
  onTestFinished(() => second.stop());
  await open(await second.page('index.html'));
  // A length in place of the word Downloading tells that the background has arrived.
  await card(/Morning\s*3s/).waitFor();
  await card(/Go in peace/).click({ position: { x: 300, y: 20 } });
  expect(await notes().inputValue()).toBe('Wait for the organ');

  // An edit goes first through the editor's own way out.
  await card(/First Light\s*Motion background/).click({ position: { x: 300, y: 20 } });
  await button('Edit arrangement').click();
  const editor = controller.getByRole('dialog', { name: 'First Light' });
  await editor
    .getByRole('button', { name: /options$/ })
    .first()
    .click();
  await controller.getByRole('menuitem', { name: 'Remove' }).click();
  // The first answer leaves the editor open, which is why the same button can be pressed and the
  // question asked again. Only the second answer closes it.
  for (const answer of ['Keep editing', 'Discard']) {
    await button('Close window').last().click();
    await button(answer).click();
  }
  await editor.waitFor({ state: 'detached' });

  // Whoever wants to quit waits for an answer, which counts.
  await button('New').click();
  await controller.getByRole('textbox', { name: 'Title' }).fill('Harvest');
  // The title was typed but not created, so the signal leads to a question instead of the end. The
  // process ends with 0 only after the answer.
  second.process.kill('SIGTERM');
  await button('Close anyway').click();
  expect(await second.ended()).toBe(0);
});
