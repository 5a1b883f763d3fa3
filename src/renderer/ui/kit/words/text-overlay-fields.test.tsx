/*
 * Tries the fields for a slide's words as a user would, with real clicks and keys. Fields stands
 * in for the owner: it keeps the value, merges each change into it and tells the test what came.
 */
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { TextOverlay } from '../../../../shared/slides/look/text-overlay';
import { mountView } from '../../testing/mount-view';
import { NO_WORDS, TextOverlayFields } from './text-overlay-fields';

function Fields({ first, told }: { readonly first: TextOverlay; readonly told: (change: object) => void }) {
  const [value, setValue] = useState(first);
  const change = (changed: Partial<TextOverlay>) => {
    // Told before it is merged, so a test sees the bare change and not the whole overlay.
    told(changed);
    setValue({ ...value, ...changed });
  };
  return <TextOverlayFields value={value} onChange={change} onRemove={() => change(NO_WORDS)} />;
}

it('is typed into at once when words are added, and goes with them', async () => {
  const view = await mountView(<Fields first={NO_WORDS} told={vi.fn()} />);
  await view.getByRole('button', { name: 'Add text overlay' }).click();
  // Keys go to whatever has the focus, so this passes only if the new field took it by itself.
  await userEvent.keyboard('Welcome');
  await expect.element(view.getByRole('textbox', { name: 'Text overlay' })).toHaveValue('Welcome');
  await view.getByRole('button', { name: 'Remove text overlay' }).click();
  await view.getByRole('button', { name: 'Add text overlay' }).click();
  // Empty again: removing the words has to clear them, not just hide the field.
  await expect.element(view.getByRole('textbox', { name: 'Text overlay' })).toHaveValue('');
});

it('tells only what was changed, and offers a size that no list has', async () => {
  const told = vi.fn();
  const view = await mountView(
    <Fields first={{ ...NO_WORDS, text_content: 'Welcome', text_font_size: 150 }} told={told} />,
  );
  // 150 has to be among the options, or the select could not show it as its value.
  const size = view.getByRole('combobox', { name: 'Font size' });
  await expect.element(size).toHaveValue('150');
  await view.getByRole('button', { name: 'Right' }).click();
  await view.getByRole('button', { name: 'Top' }).click();
  await size.selectOptions('160px');
  await view.getByRole('button', { name: 'Cream' }).click();
  // `flat` turns the calls' argument lists into one list of changes: four presses, four changes,
  // in this order, each with its own field alone.
  expect(told.mock.calls.flat()).toEqual([
    { text_alignment: 'right' },
    { text_vertical_alignment: 'top' },
    { text_font_size: 160 },
    { text_font_color: '#FEF3E2' },
  ]);
});

it('has its faces chosen by their first letters', async () => {
  const told = vi.fn();
  const view = await mountView(<Fields first={{ ...NO_WORDS, text_content: 'Welcome' }} told={told} />);
  // `exact`, since "Font" would also match "Font size".
  await view.getByRole('combobox', { name: 'Font', exact: true }).click();
  // The browser's own select jumps to a face by its first letter, and Enter takes it.
  await userEvent.keyboard('d{Enter}');
  expect(told).toHaveBeenCalledWith({ text_font_family: 'Dancing Script' });
});
