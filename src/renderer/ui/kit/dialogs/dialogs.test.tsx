/*
 * Mounts the kit's dialogs in a real browser and drives them by mouse, keys and hand-made pointer
 * events. Small components stand for callers: one answers `onClose` by its `open` state, one stops
 * drawing the dialog, one holds a form with unsaved words. The tests then look at the page, at
 * mocks, or at what `leaveWindow` answers. Toasts live in a store that outlasts a mounted view, so
 * a test that raises one with `duration: 0` dismisses what is left at its end.
 */
import { useState } from 'react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mountView } from '../../testing/mount-view';
import { leaveWindow, unsavedQuestion } from '../../window/leaving/leaving';
import { dismissToast, showToast, toasts } from '../../window/toasts/toasts';
import { Menu } from '../menus/menu';
import { MenuItem } from '../menus/menu-item';
import { SidePanel } from '../panel/side-panel';
import { ToastHost } from '../toasts/toast-host';
import { ConfirmDialog } from './confirm-dialog';
import { Dialog, DialogTitle, useUnsavedWords } from './dialog';

/**
 * Keeps the `Dialog` mounted and only turns `open`, so that closing runs through the dialog's own
 * way out, with its content still there. The input is uncontrolled: its text lives in the element
 * alone and would be gone after a remount.
 */
function Opener({ dismissible = true }: { readonly dismissible?: boolean }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      <Dialog open={open} onClose={() => setOpen(false)} dismissible={dismissible}>
        <div className="qx-dialog-body">
          <DialogTitle>Notes</DialogTitle>
          <input aria-label="Words" />
          <Menu trigger="More" triggerLabel="More">
            <MenuItem>One</MenuItem>
          </Menu>
        </div>
      </Dialog>
      <ToastHost />
    </>
  );
}

it('closes on Escape, gives the focus back, and keeps what was typed when it is opened again at once', async () => {
  const view = await mountView(<Opener />);
  const opener = view.getByRole('button', { name: 'Open' });
  await opener.click();
  const dialog = view.getByRole('dialog', { name: 'Notes' });
  await dialog.getByRole('textbox').fill('half');
  // The way out is short: from outside the page, a busy computer's press comes too late.
  const opensAgain = () => setTimeout(() => (opener.element() as HTMLElement).click());
  // Focus comes back when the dialog's layout effect cleans up and calls `close()`, so this fires
  // in the midst of closing. The timer puts the click after that, yet within the 350 ms for which
  // the content stays mounted. `once` keeps the second Escape from opening it again.
  opener.element().addEventListener('focus', opensAgain, { once: true });
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog.getByRole('textbox')).toHaveValue('half');
  await userEvent.keyboard('{Escape}');
  // Nothing opens it this time, so the timer runs out and `Dialog` draws null.
  await expect.element(dialog).not.toBeInTheDocument();
});

it('holds a wall against every Escape, and gives an open menu the first one', async () => {
  const view = await mountView(<Opener dismissible={false} />);
  await view.getByRole('button', { name: 'Open' }).click();
  await view.getByRole('button', { name: 'More' }).click();
  await userEvent.keyboard('{Escape}');
  await expect.element(view.getByRole('menu')).not.toBeInTheDocument();
  // Escape is pressed repeatedly because a browser may close a modal by itself when the key is
  // repeated, without asking the page.
  await userEvent.keyboard('{Escape}{Escape}{Escape}');
  await expect.element(view.getByRole('dialog')).toBeVisible();
});

it('lets a toast over a dialog be pressed', async () => {
  const view = await mountView(<Opener />);
  await view.getByRole('button', { name: 'Open' }).click();
  showToast('error', 'That file could not be copied');
  // `showModal` makes the page outside the dialog inert, which a toast has to escape to be
  // pressed. The dialog has a button named Close as well, hence the search within the alert.
  await view.getByRole('alert').getByRole('button', { name: 'Close' }).click();
  await expect.element(view.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(view.getByRole('dialog')).toBeVisible();
});

/**
 * Takes the whole `Dialog` away instead of turning `open` to false, in the same press that raises
 * the toast. The dialog is then no longer connected, and a copy of it stays in the body for 350
 * ms.
 */
function Choice() {
  const [isOpen, setIsOpen] = useState(true);
  const refuse = () => {
    setIsOpen(false);
    showToast('info', 'Stop playback first');
  };
  return (
    <>
      {isOpen && (
        <Dialog open>
          <button type="button" onClick={refuse}>
            Replace
          </button>
        </Dialog>
      )}
      <ToastHost />
    </>
  );
}

it('shows a toast that is raised by the press that closes the dialog', async () => {
  const view = await mountView(<Choice />);
  await view.getByRole('button', { name: 'Replace' }).click();
  await expect.element(view.getByText('Stop playback first')).toBeVisible();
});

it('shows a toast beside an open panel, whose fields are typed in', async () => {
  const view = await mountView(
    <main className="content-view">
      <SidePanel label="Details">
        <textarea aria-label="Notes" />
      </SidePanel>
      <ToastHost />
    </main>,
  );
  showToast('success', 'Playlist downloaded', { duration: 0 });
  const toast = view.getByText('Playlist downloaded');
  await expect.element(toast).toBeVisible();
  const panel = view.getByRole('complementary').element().getBoundingClientRect();
  // If no `.qx-toast` were found, the left side would be undefined and the comparison would fail,
  // not pass unnoticed.
  expect(toast.element().closest('.qx-toast')?.getBoundingClientRect().right).toBeLessThan(panel.left);
  for (const { id } of toasts.getState()) dismissToast(id);
});

it('closes only on a press that begins and ends beside it', async () => {
  const view = await mountView(<Opener />);
  await view.getByRole('button', { name: 'Open' }).click();
  const dialog = view.getByRole('dialog').element();
  // Sent to the dialog element itself, as a press on its backdrop is; the coordinates alone then
  // tell beside from inside.
  const at = (type: string, clientX: number) =>
    dialog.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX, clientY: 5 }));
  const inside = dialog.getBoundingClientRect();
  // Bubbles up from the field, so its target isn't the dialog and the press counts as begun
  // inside. The click beside it that follows must not close anything.
  view
    .getByRole('textbox')
    .element()
    .dispatchEvent(
      new PointerEvent('pointerdown', { bubbles: true, clientX: inside.left + 40, clientY: inside.top + 40 }),
    );
  at('click', 2);
  expect(dialog.hasAttribute('open')).toBe(true);
  at('pointerdown', 2);
  at('click', 2);
  // Waits for the attribute, which `close()` removes, and not for the element, which stays for its
  // way out.
  await vi.waitFor(() => expect(dialog.hasAttribute('open')).toBe(false));
});

/**
 * A form whose words count as unsaved while the field isn't empty; emptying it lifts both the
 * guard on the press and the hold on the window.
 */
function Naming() {
  const [name, setName] = useState('');
  useUnsavedWords(name !== '');
  return <input aria-label="Name" value={name} onChange={({ currentTarget }) => setName(currentTarget.value)} />;
}

it('loses what is written in it neither by a press beside it nor, unasked, with the window', async () => {
  const close = vi.fn();
  const asks = vi.fn(async () => false);
  onTestFinished(unsavedQuestion.fill(asks));
  // `open` never changes here, so the dialog stays after `close` was called and can be tried
  // again.
  const view = await mountView(
    <Dialog open onClose={close}>
      <Naming />
    </Dialog>,
  );
  // The modal makes the body inert, so the click is forced; it lands on the backdrop near the
  // corner.
  const pressBeside = () => userEvent.click(document.body, { position: { x: 2, y: 2 }, force: true });
  await view.getByRole('textbox').fill('Harvest');
  await pressBeside();
  // The entries are worked out from left to right: the calls of `asks` are counted only after
  // `leaveWindow()` has settled.
  expect([close.mock.calls.length, await leaveWindow(), asks.mock.calls.length]).toEqual([0, false, 1]);
  await view.getByRole('textbox').fill('');
  await pressBeside();
  // `asks` would still answer false, so true shows that nothing held the window any more.
  expect([close.mock.calls.length, await leaveWindow()]).toEqual([1, true]);
});

it('asks a question, and takes every way out but the confirmation as No', async () => {
  const answers: boolean[] = [];
  const prompt = {
    title: 'Delete “Harvest supper”?',
    message: 'Its 12 slides go with it.',
    confirmText: 'Delete',
    destructive: true,
    details: ['Colour'],
  };
  // The prompt is fixed and nothing takes it away on an answer, so one question can be answered
  // four times in turn.
  const view = await mountView(<ConfirmDialog prompt={prompt} onAnswer={(yes) => answers.push(yes)} />, {
    locale: 'us',
  });
  await view.getByRole('button', { name: 'Delete' }).click();
  await view.getByRole('button', { name: 'Cancel' }).click();
  await view.getByRole('button', { name: 'Close' }).click();
  await userEvent.keyboard('{Escape}');
  expect(answers).toEqual([true, false, false, false]);
  // Stays “Colour” under the `us` locale: details are shown as they are, not respelled.
  await expect.element(view.getByRole('listitem')).toHaveTextContent('Colour');
});

/**
 * 12 × 17 characters and 9 more: 213 without a space.
 */
const FILE = `${'harvest-festival_'.repeat(12)}final.mp4`;

it.each([
  ['a toast', () => void showToast('error', FILE, { duration: 0 }), <ToastHost key="toasts" />],
  [
    'a question',
    () => undefined,
    <ConfirmDialog
      key="question"
      prompt={{ title: FILE, message: FILE, confirmText: 'Yes', destructive: false }}
      onAnswer={vi.fn()}
    />,
  ],
])('breaks a file’s long name within %s', async (_, begin, view) => {
  const { getByText } = await mountView(view);
  begin();
  // The question holds the name twice, as title and as message; `last()` settles on one element.
  const words = getByText(FILE).last();
  await expect.element(words).toBeVisible();
  const box = words.element().closest('.qx-toast, dialog') as HTMLElement;
  // `scrollWidth` exceeds `clientWidth` as soon as something sticks out sideways, even where the
  // overflow is hidden.
  expect(box.scrollWidth).toBe(box.clientWidth);
  for (const { id } of toasts.getState()) dismissToast(id);
});
