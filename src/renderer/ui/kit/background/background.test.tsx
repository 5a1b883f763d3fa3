/*
 * Tests the fill composer and the background card in a browser. The composer is wrapped in a small
 * owner that holds its value and prints it, so a test can press a button and read what was stored.
 * The last used fill lives in a module and outlasts each mount, so the composers in the first test
 * build on one another and their order matters.
 */
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { audioBackgroundDisplay } from '../../../../shared/playlists/editor/backdrop-display';
import {
  BACKGROUND_NONE,
  type BackgroundValue,
  colourBackground,
} from '../../../../shared/slides/look/background-value';
import { editorColourName } from '../../../../shared/slides/look/colour-presets';
import { mountView } from '../../testing/mount-view';
import { downloadedFile } from '../../window/downloads/testing/downloaded-file';
import { BackgroundCard } from './background-card';
import { BackgroundComposer } from './background-composer';

/**
 * Stands in for the slide that owns the value, and prints its kind and colour into an `output`,
 * which has the role `status`.
 */
function Composer({
  first,
  hasText = false,
  isStored = false,
}: {
  readonly first: BackgroundValue;
  readonly hasText?: boolean;
  /** As a slide is, whose "none" has no colour. */
  readonly isStored?: boolean;
}) {
  const [value, setValue] = useState(first);
  // With `isStored`, a fill of none loses its colour on the way, so the composer can't get it back
  // from the value and has to remember it.
  const change = (changed: BackgroundValue) =>
    setValue(isStored && changed.kind === 'none' ? BACKGROUND_NONE : changed);
  return (
    <>
      <BackgroundComposer inSlideshow value={value} hasText={hasText} onChange={change} />
      <output>{[value.kind, value.colour].join(' ')}</output>
    </>
  );
}

it('takes a fill away and gives back the one that was there, else the one used last on any slide', async () => {
  const view = await mountView(<Composer first={colourBackground('#fef3e2')} />);
  const fill = view.getByRole('status');
  await view.getByRole('button', { name: 'Sage' }).click();
  await view.getByRole('button', { name: 'None' }).click();
  // None keeps the colour inside the value: Sage is still there to go back to.
  await expect.element(fill).toHaveTextContent('none #8FBC8F');
  // The swatches show what is seen, not what is kept: without text, no fill counts as black.
  await expect.element(view.getByRole('button', { name: 'Black' })).toHaveAttribute('aria-pressed', 'true');
  await view.getByRole('button', { name: 'Colour', exact: true }).click();
  await expect.element(fill).toHaveTextContent('colour #8FBC8F');

  // Pressing None here notes #FEF3E2 as the last fill before the colour is dropped, and Colour
  // then finds it there. The earlier composer is still on the page, hence `last()`.
  const stored = await mountView(<Composer isStored first={colourBackground('#fef3e2')} />);
  for (const name of ['None', 'Colour']) await stored.getByRole('button', { name, exact: true }).last().click();
  await expect.element(stored.getByRole('status').last()).toHaveTextContent('colour #FEF3E2');
  // Leaves Sage as the last fill for the composer that follows.
  await stored.getByRole('button', { name: 'Sage' }).last().click();

  const other = await mountView(<Composer hasText first={BACKGROUND_NONE} />);
  await expect.element(other.getByText("The slideshow's background will show through")).toBeVisible();
  await other.getByRole('button', { name: 'Colour', exact: true }).last().click();
  // This one never had a colour, so it takes the Sage that was picked in another.
  await expect.element(other.getByRole('status').last()).toHaveTextContent('colour #8FBC8F');
});

/**
 * As a playlist item keeps it. The id matches the file below, and the fit `fill` is the one
 * labelled "Stretch".
 */
const picture = { audio_background_type: 'image', audio_background_id: 'sea', audio_background_image_fit: 'fill' };

// Each row gives a name, the fields that differ in the file, the label of the fit that should be
// offered, and the reason that should be shown; null stands for neither.
it.each([
  ['of the operator’s own', { access_type: 'user_media', user_media: true, status: 'completed' }, 'Stretch', null],
  ['of the store', { access_type: 'store', status: 'completed' }, null, null],
  ['that never came', { access_type: 'store', status: 'failed' }, null, 'Content not downloaded'],
  ['that has gone', { access_type: 'store', status: 'paused', user_media: true }, null, 'File not found on disk'],
] as const)('shows a picture %s', async (_, row, fit, reason) => {
  const file = downloadedFile({ file_id: 'sea', filename: 'sea.jpg', media_type: 'image', ...row });
  const display = audioBackgroundDisplay(picture, { file, isComing: false, hasFailed: false }, editorColourName);
  const onFit = vi.fn();
  const view = await mountView(display && <BackgroundCard display={display} file={file} onFit={onFit} />);
  await expect.element(view.getByText('sea.jpg')).toBeVisible();
  // Where no fit is expected, the test looks for "Stretch" all the same and must find no such
  // button.
  expect(view.getByRole('button', { name: fit ?? 'Stretch' }).elements()).toHaveLength(fit ? 1 : 0);
  if (reason) await expect.element(view.getByText(reason)).toBeVisible();
  // Only a picture with the choice has a "Cover" to press.
  if (!fit) return;
  await view.getByRole('button', { name: 'Cover' }).click();
  expect(onFit).toHaveBeenCalledWith('cover');
});
