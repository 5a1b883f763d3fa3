/*
 * Follows the focus through a list of two rows and the panel that opens for them. One long test
 * works a small example by Enter, arrow and pointer, and each step starts where the last one left
 * the focus, so the steps can't change places. What opened the panel decides whether the focus
 * goes in or stays on the row.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mountView } from '../../testing/mount-view';
import { SidePanel } from './side-panel';

function Rows() {
  const [opened, open] = useState<string | null>(null);
  // Kept outside the panel, so once Download is pressed it stays away from later panels too.
  const [isLoading, load] = useState(false);
  return (
    <>
      {['First', 'Second'].map((name) => (
        <button
          key={name}
          type="button"
          onClick={() => open(name)}
          onKeyDown={({ key }) => key === 'ArrowDown' && open(name)}
        >
          {name}
        </button>
      ))}
      {opened && (
        <SidePanel key={opened} label={`${opened} settings`}>
          <button type="button" onClick={() => open(null)}>
            Close
          </button>
          <button type="button" onClick={() => open('First')}>
            Copy
          </button>
          {!isLoading && (
            <button type="button" onClick={() => load(true)}>
              Download
            </button>
          )}
        </SidePanel>
      )}
    </>
  );
}

/**
 * A panel is known by its label, as its text would be that of its buttons; a row has no label and
 * gives its text.
 */
const focused = () => document.activeElement?.ariaLabel ?? document.activeElement?.textContent;

test('a panel opened by a key press goes on with the focus, and gives it back', async () => {
  const view = await mountView(<Rows />);
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(focused()).toBe('Second settings'));
  for (let tabs = 0; tabs < 3; tabs += 1) await userEvent.tab();
  expect(focused()).toBe('Download');
  // This takes away the very button that has the focus, and the panel itself is expected to have
  // it next.
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(focused()).toBe('Second settings'));
  await userEvent.tab();
  expect(focused()).toBe('Close');
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(focused()).toBe('Second'));

  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(focused()).toBe('Second settings'));
  await userEvent.tab();
  await userEvent.tab();
  expect(focused()).toBe('Copy');
  // Copy opens the other row under a new key, so a fresh panel mounts in place of this one.
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(focused()).toBe('First settings'));
  await userEvent.tab();
  // Close leads back to Second, where the way in began, though the panel closed is that of First.
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(focused()).toBe('Second'));

  await userEvent.keyboard('{ArrowDown}');
  await expect.element(view.getByRole('complementary', { name: 'Second settings' })).toBeVisible();
  expect(focused()).toBe('Second');

  await view.getByRole('button', { name: 'First' }).click();
  await expect.element(view.getByRole('complementary', { name: 'First settings' })).toBeVisible();
  expect(focused()).toBe('First');
});
