/*
 * Drives small views with key and mouse presses in a browser and checks which element has the
 * focus once the focused one has gone. The views carry the marks that the focus keeper looks for:
 * an area has tabindex -1, and a list entry has the row part. Each step starts from the focus that
 * the step before left, so the presses can't be reordered.
 */
import { useState } from 'react';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { OptionsMenu } from '../../kit/menus/menu';
import { MenuItem } from '../../kit/menus/menu-item';
import { mountView } from '../../testing/mount-view';

const PROMPT = { title: 'Delete?', message: '', confirmText: 'Delete', destructive: true };

/** A folder that takes the place of its row, a way out that goes with what it closes, and a menu that asks. */
function Library() {
  const [isInFolder, setIsInFolder] = useState(false);
  const [isAsked, setIsAsked] = useState(false);
  // Song and Folder have different keys, so React swaps the element instead of relabelling it.
  // With one shared element the focus would never be lost.
  return (
    <>
      {isInFolder && (
        <button type="button" onClick={() => setIsInFolder(false)}>
          Back
        </button>
      )}
      <main tabIndex={-1} aria-label="Files">
        {isInFolder ? (
          <button key="song" type="button">
            Song
          </button>
        ) : (
          <button key="folder" type="button" onClick={() => setIsInFolder(true)}>
            Folder
          </button>
        )}
      </main>
      <OptionsMenu label="More">
        <MenuItem onClick={() => setIsAsked(true)}>Delete</MenuItem>
      </OptionsMenu>
      <ConfirmDialog prompt={isAsked ? PROMPT : null} onAnswer={() => setIsAsked(false)} />
    </>
  );
}

it('is kept when what had the focus has gone', async () => {
  const { getByRole } = await mountView(<Library />);
  const button = (name: string) => getByRole('button', { name });
  await userEvent.tab();
  await expect.element(button('Folder')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // The places are tried from the latest back: Folder is no longer in the document, so the main
  // area round it takes the focus.
  await expect.element(getByRole('main')).toHaveFocus();
  await userEvent.tab();
  await expect.element(button('Song')).toHaveFocus();
  // The main area can't be reached by Tab, so going back from Song skips it and lands on Back.
  await userEvent.tab({ shift: true });
  await expect.element(button('Back')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // Back and Song both went with this press, which leaves the main area as the last place that
  // still stands.
  await expect.element(getByRole('main')).toHaveFocus();
  await userEvent.tab();
  await userEvent.tab();

  // The first Enter opens the menu and the second chooses Delete in it. That item goes with its
  // menu, so after the question is closed the focus has to fall back to the menu's button.
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('More')).toHaveFocus();
});

it('waits after a press of the mouse until a key asks for it', async () => {
  const { getByRole } = await mountView(<Library />);
  await getByRole('button', { name: 'Folder' }).click();
  await expect.element(getByRole('button', { name: 'Song' })).toBeVisible();
  // The press cleared the last key, so the way back is only remembered and the focus rests on the
  // body.
  expect(document.activeElement).toBe(document.body);
  // The keydown first puts the focus on the main area, and the browser then moves on from there to
  // Song.
  await userEvent.tab();
  await expect.element(getByRole('button', { name: 'Song' })).toHaveFocus();
});

const COLOURS = Array.from({ length: 50 }, (_, index) => `Colour ${index}`);

/** What was opened beside a button, with more in it than anybody counts. */
function Colours() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setIsOpen(!isOpen)}>
        Choose
      </button>
      {isOpen && (
        <aside tabIndex={-1}>
          {COLOURS.map((name) => (
            <button key={name} type="button" onClick={() => setIsOpen(false)}>
              {name}
            </button>
          ))}
        </aside>
      )}
    </>
  );
}

it('is found again after the longest way', async () => {
  const { getByRole } = await mountView(<Colours />);
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  // The first Tab reaches Colour 0 and the fiftieth Colour 49. Closing removes all fifty and the
  // area round them, so Choose is found only if the remembered way is long enough to reach past
  // them.
  await userEvent.keyboard('{Tab>50/}{Enter}');
  await expect.element(getByRole('button', { name: 'Choose' })).toHaveFocus();
});

/**
 * Keyed by name, the rows that remain keep their elements. This matters because a place remembers
 * the elements of its neighbouring rows from when it got the focus.
 */
function Songs() {
  const [names, setNames] = useState(['Advent', 'Harvest', 'Easter']);
  return names.map((name) => (
    <div key={name} data-part="row">
      <button type="button">{name}</button>
      <button type="button" onClick={() => setNames(names.filter((other) => other !== name))}>
        Remove {name}
      </button>
    </div>
  ));
}

it('goes to the next row when one is removed, and from the last to the one before', async () => {
  const { getByRole } = await mountView(<Songs />);
  // Without the exact match, "Easter" would also find "Remove Easter".
  const button = (name: string) => getByRole('button', { name, exact: true });
  // Each row has two buttons, so the fourth Tab stands on "Remove Harvest". Of the rows beside it
  // the later one is tried first, and its first button is Easter.
  await userEvent.keyboard('{Tab>4/}{Enter}');
  await expect.element(button('Easter')).toHaveFocus();
  // Easter was the last row and has none after it, so the row before, by now Advent, takes the
  // focus.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(button('Advent')).toHaveFocus();
});

it('comes back from the list of a field, which Escape closes alone', async () => {
  const { getByRole } = await mountView(
    <aside tabIndex={-1}>
      <button type="button">Bold</button>
      <select className="form-select" aria-label="Size" defaultValue="64px">
        <option>64px</option>
        <option>80px</option>
      </select>
    </aside>,
  );
  const size = getByRole('combobox', { name: 'Size' });
  // Bold takes the focus, so the select hasn't had it yet when the mouse opens its list.
  await userEvent.tab();
  // The round that chooses 80px comes last, since each round expects to open on 64px.
  for (const [open, close, value] of [
    ['the mouse', '{ArrowDown}{Escape}', '64px'],
    [' ', '{ArrowDown}{Escape}', '64px'],
    [' ', '{ArrowDown}{Enter}', '80px'],
  ] as const) {
    if (open === 'the mouse') await size.click();
    else await userEvent.keyboard(open);
    // An open list has the focus on an option, not on the select; the place remembered is the
    // select all the same.
    await expect.element(getByRole('option', { name: '64px' })).toHaveFocus();
    await userEvent.keyboard(close);
    await expect.element(size).toHaveFocus();
    await expect.element(size).toHaveValue(value);
  }
});
