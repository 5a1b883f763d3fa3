/*
 * Checks in a real browser what depends on layout and focus: that an open menu is scrolled into
 * sight, how its first item is focused, and that it closes when the focus goes elsewhere.
 */
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mountView } from '../../testing/mount-view';
import { OptionsMenu } from './menu';
import { MenuItem } from './menu-item';

it('is seen whole where it opens at the end of a column', async () => {
  // The filler of 300 in a column of 200 puts the button below the visible part, so the list opens
  // past the column's lower edge unless the menu scrolls it.
  const view = await mountView(
    <div className="qx-scroll" data-testid="column" style={{ height: 200 }}>
      <div style={{ height: 300 }} />
      <OptionsMenu label="More">
        {['Edit', 'Rename', 'Duplicate', 'Delete'].map((name) => (
          <MenuItem key={name}>{name}</MenuItem>
        ))}
      </OptionsMenu>
    </div>,
  );
  await view.getByRole('button', { name: 'More' }).click();
  const bottomOf = (found: ReturnType<typeof view.getByRole>) => found.element().getBoundingClientRect().bottom;
  const last = view.getByRole('menuitem', { name: 'Delete' });
  await expect.element(last).toBeVisible();
  // An element cut off by a scrolling column still counts as visible, so the edges are compared as
  // well.
  expect(bottomOf(last)).toBeLessThanOrEqual(bottomOf(view.getByTestId('column')));
});

it('marks its first item only where it was opened by key', async () => {
  const view = await mountView(
    <OptionsMenu label="More">
      <MenuItem>Delete</MenuItem>
    </OptionsMenu>,
  );
  const item = view.getByRole('menuitem', { name: 'Delete' });
  await view.getByRole('button', { name: 'More' }).click();
  await expect.element(item).toHaveFocus();
  // Focus set by script after a mouse press doesn't match :focus-visible; after a key press it
  // does.
  expect(item.element().matches(':focus-visible')).toBe(false);
  // Enter opens the menu again only if Escape has left the focus on its button.
  await userEvent.keyboard('{Escape}{Enter}');
  await expect.element(item).toHaveFocus();
  expect(item.element().matches(':focus-visible')).toBe(true);
});

it('is closed where the keyboard has left it', async () => {
  const view = await mountView(
    <>
      <OptionsMenu label="More">
        <MenuItem>Delete</MenuItem>
      </OptionsMenu>
      <button type="button">Play</button>
    </>,
  );
  await view.getByRole('button', { name: 'More' }).click();
  // The menu's one item has the focus, so a single Tab leaves the menu for Play.
  await userEvent.tab();
  await expect.element(view.getByRole('button', { name: 'Play' })).toHaveFocus();
  await expect.element(view.getByRole('menu')).not.toBeInTheDocument();
});
