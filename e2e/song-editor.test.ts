/*
 * Edits an arrangement of one song in the editor dialog, by dragging, playing, saving, removing
 * and previewing. The second test opens 'Chorus first', which the first one saved, so they can't
 * run alone or in another order. Both judge an edit by the number of rows in the dialog before and
 * after it.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { drop } from './support/application/drop';
import { launchSignedIn, type SignedInApplication } from './support/application/signed-in';

let application: SignedInApplication;
let controller: Page;

beforeAll(async () => {
  application = await launchSignedIn();
  controller = application.controller;
});
afterAll(() => application?.stop());

const button = (name: string | RegExp) => controller.getByRole('button', { name, exact: true });
/**
 * Looks only inside the navigation, so a button of the same name elsewhere on the page doesn't get
 * in the way.
 */
const section = (name: string) => controller.getByRole('navigation').getByRole('button', { name }).click();
/**
 * A locator is looked up anew at each use, so this also finds the dialog after it has closed and
 * opened again.
 */
const editor = () => controller.getByRole('dialog', { name: 'First Light' });
const rows = () => editor().locator('[data-row-id]').count();

test('a song’s arrangement is edited, heard, and saved as a new one', async () => {
  await button(/First Light/).click();
  await button('Download').click();
  await controller.getByText('Added to your downloads').waitFor();
  await section('Downloads');
  await button(/First Light.*1 arrangement/).click();
  await button('Motion background options').click();
  await controller.getByRole('menuitem', { name: 'Edit arrangement' }).click();
  await editor().waitFor();

  const before = await rows();
  await editor()
    .getByRole('button', { name: /^Drag Chorus/ })
    .first()
    .hover();
  await controller.mouse.down();
  const first = await editor().locator('[data-row-id]').first().boundingBox();
  // Aims 5 pixels below the top of the first row, so that the chorus lands before it. The steps
  // send ten moves in place of one jump.
  await controller.mouse.move((first?.x ?? 0) + 200, (first?.y ?? 0) + 5, { steps: 10 });
  // The marker must be there before the mouse is released, as it shows that the drop would be
  // taken at this place.
  await editor().locator('.drop-before').waitFor();
  await drop(controller);
  // One row more, not the same number: the drag adds a chorus and leaves the old one in place.
  await vi.waitFor(async () => expect(await rows()).toBe(before + 1));

  // The song is open once its words are on the stage.
  await vi.waitFor(async () => expect(await editor().locator('.qx-editor-stage').textContent()).not.toBe(''), 20_000);
  await editor().getByRole('button', { name: 'Play', exact: true }).click();
  await editor().getByRole('button', { name: 'Pause', exact: true }).waitFor();
  // Any reading from 0:06 to 0:09 will do, which gives the wait four seconds in which to catch
  // one.
  await editor()
    .getByText(/^0:0[6-9]$/)
    .waitFor();

  await editor().getByRole('button', { name: 'Save', exact: true }).click();
  const question = controller.getByRole('dialog', { name: 'Save arrangement' });
  await question.getByText('Save as a new arrangement').click();
  await question.getByRole('textbox', { name: 'Arrangement name' }).fill('Chorus first');
  await question.getByRole('button', { name: 'Save' }).click();
  await editor().waitFor({ state: 'hidden' });
  // Attached asks only that the radio is in the document, not that it can be seen.
  await controller.getByRole('radio', { name: 'Chorus first' }).waitFor({ state: 'attached' });
});

test('an edit is presented, and the editor is there again with it', async () => {
  await button('Chorus first options').click();
  await controller.getByRole('menuitem', { name: 'Edit arrangement' }).click();
  await editor().locator('[data-row-id]').first().waitFor();
  // count() doesn't wait for anything, so without the wait above it could give 0 here.
  const opened = await rows();
  await editor()
    .getByRole('button', { name: /options$/ })
    .first()
    .click();
  await controller.getByRole('menuitem', { name: 'Remove' }).click();
  await editor().getByRole('button', { name: 'Preview', exact: true }).click();
  await controller.getByText('remaining').waitFor();
  await button('Exit playback').click();
  await editor().waitFor();
  // One row fewer after playback shows that the unsaved removal outlived the preview.
  expect(await rows()).toBe(opened - 1);
  await editor().getByRole('button', { name: 'Cancel', exact: true }).click();
  // Answers the question that Cancel raises over unsaved changes, so the removal isn't stored.
  await button('Discard').click();
  await editor().waitFor({ state: 'hidden' });
});
