/*
 * Drives the colour field in a real browser, inside a small panel that holds the colour, takes
 * Escape for itself and can remove the field. The tests follow who gets a key: the open picker,
 * the panel under it or a listener on the window. They also check that a second opening works like
 * the first, and that a picker doesn't outlive its field.
 */
import { useEffect, useState } from 'react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mountView } from '../../testing/mount-view';
import { takeEscape } from '../../window/top/escape';
import { isTypedInto } from '../../window/top/parts';
import { ColorPickerField } from './color-picker-field';

/**
 * In capitals, since the field hands its colours on so and the value is compared with this text.
 * It also names the swatch's button in the picker.
 */
const SAGE = '#8FBC8F';

function Panel({ onEscape = () => undefined }: { readonly onEscape?: () => void }) {
  const [colour, setColour] = useState('#102030');
  const [isGone, setIsGone] = useState(false);
  useEffect(() => takeEscape(onEscape), [onEscape]);
  return (
    <>
      {!isGone && <ColorPickerField ariaLabel="Custom" value={colour} swatches={[SAGE]} onPick={setColour} />}
      <button type="button" onKeyDown={({ key }) => key === 'Delete' && setIsGone(true)}>
        Done
      </button>
    </>
  );
}

const isOpen = () => document.querySelector('.clr-open') !== null;

it.each([
  ['{Enter}', '{Escape}'],
  [' ', '{Enter}'],
  ['a press', '{Escape}'],
  ['a press', '{Enter}'],
  ['a press', 'a press beside it'],
])('opens by %j and closes by %j, and the next Escape is the panel’s', async (open, close) => {
  const onEscape = vi.fn();
  const view = await mountView(<Panel onEscape={onEscape} />);
  const field = view.getByRole('textbox', { name: 'Custom' });
  // What the first time leaves behind is in the way at the second.
  for (let time = 0; time < 2; time += 1) {
    // The rows that open by a key need the focus on the field, which comes first in the panel.
    await userEvent.tab();
    if (open === 'a press') await field.click();
    else await userEvent.keyboard(open);
    expect(isOpen()).toBe(true);
    if (close === 'a press beside it') await view.getByRole('button', { name: 'Done' }).click();
    else await userEvent.keyboard(close);
    expect(isOpen()).toBe(false);
    await userEvent.tab({ shift: true });
  }
  // All other keys are the panel's, or a service's.
  expect(isTypedInto(field.element())).toBe(false);
  // Each Escape so far was used up by the picker. The next one finds it closed and must reach the
  // panel, once.
  expect(onEscape).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(onEscape).toHaveBeenCalledOnce();
});

it('leaves the screen under it no key while it is open, but a service its space bar', async () => {
  const keys: string[] = [];
  // The window comes after the document as a key bubbles up, so this hears only what the open
  // picker's listener on the document lets through.
  const heard = ({ key }: KeyboardEvent) => void keys.push(key);
  window.addEventListener('keydown', heard);
  onTestFinished(() => window.removeEventListener('keydown', heard));
  const view = await mountView(<Panel onEscape={vi.fn()} />);
  await view.getByRole('textbox', { name: 'Custom' }).click();
  await userEvent.keyboard('{ArrowDown}{Backspace}');
  await view.getByRole('button', { name: SAGE }).click();
  await userEvent.keyboard('{ArrowDown}{Delete} ');
  expect(keys).toEqual([' ']);
  // Escape closes the picker and isn't heard here; the arrow after it is, which shows that the
  // listener on the document went with the picker.
  await userEvent.keyboard('{Escape}{ArrowDown}');
  expect(keys).toEqual([' ', 'ArrowDown']);
});

it('keeps the colour that was picked, and goes with its field', async () => {
  const view = await mountView(<Panel />);
  const field = view.getByRole('textbox', { name: 'Custom' });
  await field.click();
  await view.getByRole('button', { name: SAGE }).click();
  await userEvent.keyboard('{Escape}');
  await expect.element(field).toHaveValue(SAGE);

  await field.click();
  // Sent by hand, because a real press on the button would close the picker before the field is
  // gone. It must bubble, or React's handler wouldn't hear it.
  const removing = new KeyboardEvent('keydown', { key: 'Delete', bubbles: true });
  view.getByRole('button', { name: 'Done' }).element().dispatchEvent(removing);
  await expect.poll(isOpen).toBe(false);
});
