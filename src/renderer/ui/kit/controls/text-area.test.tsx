/*
 * Checks that the browser's own Undo and Redo work in the text area, and that a value from outside
 * still gets into it. The `output` shows the state, so the field and what `onChange` told are
 * checked apart.
 */
import { useState } from 'react';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mountView } from '../../testing/mount-view';
import { TextArea } from './text-area';

function Notes() {
  const [notes, setNotes] = useState('Doors open');
  return (
    <>
      <TextArea aria-label="Notes" value={notes} onChange={setNotes} />
      <output>{notes}</output>
      <button type="button" onClick={() => setNotes('From another computer')}>
        Fetch
      </button>
    </>
  );
}

it('takes back what was typed in one step, and brings it again', async () => {
  const view = await mountView(<Notes />);
  const field = view.getByRole('textbox', { name: 'Notes' });
  await expect.element(field).toHaveValue('Doors open');
  await field.click();
  // Seven characters, which a single Undo must take back together.
  await userEvent.keyboard('{End} at ten');
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(field).toHaveValue('Doors open');
  await expect.element(view.getByRole('status')).toHaveTextContent('Doors open');
  await userEvent.keyboard('{Control>}{Shift>}z{/Shift}{/Control}');
  await expect.element(view.getByRole('status')).toHaveTextContent('Doors open at ten');

  // Nobody types here: the new text reaches the field only through the `value` prop.
  await view.getByRole('button', { name: 'Fetch' }).click();
  await expect.element(field).toHaveValue('From another computer');
});
