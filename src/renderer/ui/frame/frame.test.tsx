/*
 * Runs the real AppRoot in a browser against a test bridge and a store that each test can reach.
 * Tests act from both ends: they press and type as an operator would, or push messages over the
 * bridge as the main process would, then look at the page, the store or the calls that the bridge
 * recorded. Small made-up screens stand in for the real ones, some of them built to be redrawn
 * between two quick presses. Locators look the page up anew at each use, so one can be made before
 * its element exists and used after it has gone.
 */
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../kit/look/look';
import { playlistRow } from '../../../shared/testing/playlist-row';
import { createTestBridge, type TestBridgeOptions } from '../testing/test-bridge';
import { addToPlaylistPort } from '../window/ports/add-to-playlist-port';
import { createShellStore, type ShellStart } from '../window/state/shell-store';
import { showToast } from '../window/toasts/toasts';
import { AppRoot } from './app-root';
import { addRequest } from './testing/add-request';
import { updateState } from './testing/update-state';
import type { Screens } from './views/content-views';

const Broken = () => {
  throw new Error('No slide');
};

const Screen = ({ name }: { readonly name: string }) => <div className="content-view">{name}</div>;

/** A slide's panel, whose copy has a panel of its own. */
function Panels({ loop }: { readonly loop: () => void }) {
  // The key is the name, so the first press replaces the whole div: Loop is a new button in the
  // place where Copy was, not the old one relabelled. That puts it under the second half of a
  // double press.
  const [isCopied, setCopied] = useState(false);
  const [name, press] = isCopied ? ['Loop', loop] : ['Copy', () => setCopied(true)];
  return (
    <div key={name}>
      <button type="button" onClick={press}>
        {name}
      </button>
    </div>
  );
}

/** A list whose rows move up, and a button that is drawn anew at each press. */
function Slides() {
  // Rows are keyed by name, so removing Advent leaves Harvest's own button in place of the one
  // pressed. The Next button is keyed by count and becomes a new element at each press, though it
  // stays the same button to whoever presses it. Telling these two cases apart is what the test
  // needs.
  const [names, setNames] = useState(['Advent', 'Harvest', 'Easter']);
  const [count, setCount] = useState(0);
  return (
    <>
      <button key={count} type="button" onClick={() => setCount(count + 1)}>
        Next
      </button>
      <output>Slide {count}</output>
      {names.map((name) => (
        <div key={name}>
          <button type="button" onClick={() => setNames(names.filter((other) => other !== name))}>
            Remove {name}
          </button>
        </div>
      ))}
    </>
  );
}

/**
 * The login view has no entry here; the test that opens it looks at the title bar alone.
 */
const screens: Screens = {
  store: () => <Screen name="The store" />,
  playlists: () => <Screen name="The playlists" />,
  playback: () => <p>The presenter</p>,
  settings: () => <Screen name="The settings" />,
};

/**
 * Whatever isn't shell or drawn goes to the bridge, such as answers or brand.
 */
async function open({
  shell,
  drawn = screens,
  ...options
}: TestBridgeOptions & { shell?: ShellStart; drawn?: Screens } = {}) {
  const bridge = createTestBridge(options);
  // The spread comes last, so a test can override the signed-in start at the store screen.
  const store = createShellStore({ view: 'store', sessionSignedIn: true, ...shell });
  const view = await render(<AppRoot screens={drawn} api={bridge.api} store={store} />);
  // Adds the two to the render result itself, so a test can take them out and use the rest as its
  // view.
  return Object.assign(view, { bridge, shell: store });
}

it('goes from section to section, and takes one back to its start when it is pressed again', async () => {
  const { shell, ...view } = await open();
  const reset = vi.fn();
  shell.getState().registerViewReset('playlists', reset);
  const playlists = view.getByRole('button', { name: 'Playlists' });
  // The second press of a double one finds another screen, and isn't meant for it.
  await playlists.dblClick();
  // The first press left the store for the playlists. Had the second counted, it would have met an
  // open section and reset it.
  expect(reset).not.toHaveBeenCalled();
  await expect.element(view.getByText('The playlists')).toBeVisible();
  await expect.element(view.getByText('The store')).not.toBeInTheDocument();
  await playlists.click();
  expect(reset).toHaveBeenCalledOnce();
});

it('keeps the second press of a double one from the panel that the first has opened', async () => {
  const loop = vi.fn();
  const view = await open({ drawn: { ...screens, store: () => <Panels loop={loop} /> } });
  // The first press swaps Copy for Loop under the pointer; the second must not reach loop.
  await view.getByRole('button', { name: 'Copy' }).dblClick();
  expect(loop).not.toHaveBeenCalled();
  await view.getByRole('button', { name: 'Loop' }).dblClick();
  // Loop stays in place between its presses, so both count.
  expect(loop).toHaveBeenCalledTimes(2);
  // The menu is still open afterwards, so the second press has not shut it again.
  await view.getByRole('button', { name: 'Account menu' }).dblClick();
  await expect.element(view.getByRole('menuitem', { name: 'Settings' })).toBeVisible();
});

it('removes one row at a double press, and counts every quick press on one and the same button', async () => {
  const view = await open({ drawn: { ...screens, store: Slides } });
  // Harvest moves up under the pointer after the first press and has to survive the second.
  await view.getByRole('button', { name: 'Remove Advent' }).dblClick();
  await expect.element(view.getByRole('button', { name: 'Remove Harvest' })).toBeVisible();
  await view.getByRole('button', { name: 'Next' }).tripleClick();
  // Three presses give 3 although the button was a new element after each: a guard that compared
  // elements alone would stop at 1.
  await expect.element(view.getByText('Slide 3')).toBeVisible();
});

it('keeps the presenter while a service runs, told by a push or by the state that a reloaded window asks for', async () => {
  // The cast spares the test the rest of the snapshot; isActive is the part it relies on.
  const snapshot = { isActive: true } as never;
  // Nothing is pushed at first: the window asks for the state itself, as it does after a reload.
  // The null pushed below ends the service.
  const { bridge, ...view } = await open({ answers: { 'playback:get-state': () => snapshot } });
  await expect.element(view.getByText('The presenter')).toBeInTheDocument();
  bridge.push('playback:state-update', null);
  await expect.element(view.getByText('The presenter')).not.toBeInTheDocument();
});

it('says that it is offline to a screen reader, too, only while it is', async () => {
  const view = await open();
  const offline = view.getByRole('status', { name: 'Offline' });
  // Waits until the bar is drawn. Without this, the check for no offline sign could pass on a page
  // that is still empty.
  await expect.element(view.getByRole('button', { name: 'Playlists' })).toBeVisible();
  expect(offline.query()).toBeNull();
  window.dispatchEvent(new Event('offline'));
  await expect.element(offline).toBeVisible();
  window.dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(offline.query()).toBeNull());
});

it('shows that something is on its way from the network', async () => {
  const { bridge, container } = await open();
  bridge.push('network:activity', { active: true });
  // The element is missing until the push has been drawn, which gives undefined, so the poll goes
  // on until a visible spinner measures 16 pixels.
  await expect.poll(() => container.querySelector<HTMLElement>('.network-spinner.visible')?.offsetWidth).toBe(16);
});

it('leaves the middle of the title bar empty while somebody signs in, and keeps the window buttons', async () => {
  const { bridge, ...view } = await open({
    shell: { view: 'login', sessionSignedIn: false },
    answers: { 'window:is-maximized': () => true },
  });
  // The name follows from the answer above: a maximized window offers to restore.
  await expect.element(view.getByRole('button', { name: 'Restore window' })).toBeVisible();
  await expect.element(view.getByRole('navigation')).not.toBeInTheDocument();
  await view.getByRole('button', { name: 'Close window' }).click();
  expect(bridge.calls('window:close')).toHaveLength(1);
});

it('keeps all of its bar in a small window whose page is twice as large', async () => {
  await page.viewport(500, 350);
  const view = await open();
  for (const name of ['Playlists', 'Account menu', 'Close window']) {
    const { left, right } = view.getByRole('button', { name }).element().getBoundingClientRect();
    expect([left >= 0, right <= 500]).toEqual([true, true]);
  }
  // A wider page would mean sideways scrolling, even with the three buttons in view.
  expect(document.documentElement.scrollWidth).toBe(500);
  // Tests in this file share the page, so the size is put back for those that follow.
  await page.viewport(1280, 800);
});

it('reaches the account by keyboard, and the settings through it', async () => {
  const customer = { id: '1', email: 'miriam@example.org', name: ' miriam', initial: null, countryCode: 'GB' };
  const view = await open({ shell: { customer } });
  view.getByRole('button', { name: 'Account menu' }).element().focus();
  await userEvent.keyboard('{Enter}');
  // Opening by keyboard puts the focus on Settings. From there, up leads to Sign out and down
  // leads back, so the last Enter opens the settings.
  await expect.element(view.getByRole('menuitem', { name: 'Settings' })).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(view.getByRole('menuitem', { name: 'Sign out' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(view.getByText('The settings')).toBeVisible();
});

it('keeps the window’s own buttons in reach over a wall, and opens nothing above it', async () => {
  const { bridge, shell, ...view } = await open();
  bridge.push('auth:session-expired');
  const wall = view.getByRole('dialog', { name: 'Session Expired' });
  // Looked up inside the dialog, because the buttons in the title bar lie behind the wall.
  await wall.getByRole('button', { name: 'Close window' }).click();
  expect(bridge.calls('window:close')).toHaveLength(1);
  bridge.push('menu:action', { action: 'new-playlist' });
  await userEvent.keyboard('{Escape}{Escape}{Escape}');
  // Neither the menu's command nor three presses of Escape got past the wall.
  expect(shell.getState().view).toBe('store');
  bridge.push('auth:tokens-updated');
  await expect.element(wall).not.toBeInTheDocument();
  // The same command as before now works, which shows that it was the wall that stopped it and not
  // a wrong message.
  bridge.push('menu:action', { action: 'new-playlist' });
  expect(shell.getState().view).toBe('playlists');
});

it('goes where the menu’s keys lead, also from a question, which is answered with no', async () => {
  const { bridge, shell, ...view } = await open();
  bridge.push('menu:action', { action: 'sign-out' });
  const question = view.getByRole('dialog', { name: 'Sign out' });
  await expect.element(question).toBeVisible();
  bridge.push('menu:action', { action: 'navigate', section: 'playlists' });
  await expect.element(view.getByText('The playlists')).toBeVisible();
  await expect.element(question).not.toBeInTheDocument();
  // Leaving the question by the menu has to count as no: the operator is elsewhere now, and still
  // signed in.
  expect(shell.getState().sessionSignedIn).toBe(true);
});

it('says nothing by itself while the congregation watches this window, and all of it afterwards', async () => {
  const { shell, ...view } = await open();
  const { setSeenByRoom, setUpdateState } = shell.getState();
  const alerts = () => view.getByRole('alert').elements().length;
  showToast('error', 'The playlist could not be saved');
  await expect.poll(alerts).toBe(1);
  setSeenByRoom(true);
  await expect.poll(alerts).toBe(0);
  setUpdateState(updateState({ whatsNew: { version: '3.1.0', releaseNotes: 'Faster' } }));
  showToast('info', 'Downloaded');
  // Gives the page a frame in which to draw, since a check straight after showToast could pass too
  // early.
  await new Promise(requestAnimationFrame);
  expect(alerts()).toBe(0);
  setSeenByRoom(false);
  // Three are the first error, the news and "Downloaded": what was on show before the hold comes
  // back with what arrived during it.
  await expect.poll(alerts).toBe(3);
});

it('keeps a notice that stands until it is closed off the presenter', async () => {
  const { shell, ...view } = await open();
  const standing = view.getByText('Some files could not be imported');
  // A duration of 0 makes the toast stand until somebody closes it.
  showToast('warning', 'Some files could not be imported', { duration: 0 });
  await expect.element(standing).toBeVisible();
  shell.getState().navigateTo('playback');
  await expect.element(standing).not.toBeInTheDocument();
  // This one passes by itself, so the presenter may show it.
  showToast('error', 'The slide cannot be shown');
  await expect.element(view.getByText('The slide cannot be shown')).toBeVisible();
  // The notice was hidden and not closed, so it returns with the next view.
  shell.getState().navigateTo('playlists');
  await expect.element(standing).toBeVisible();
});

it('asks for a playlist from any screen, under the screen’s own request', async () => {
  const view = await open({
    answers: { 'pl:get-all': () => [playlistRow({ id: 'a', title: 'Sunday', slide_count: 1 })] },
  });
  // Resolves to true before a playlist has been picked, so it tells that the request was taken up
  // and not that anything was added.
  expect(await addToPlaylistPort.request(addRequest())).toBe(true);
  await expect.element(view.getByRole('button', { name: 'Sunday 1 slide' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(view.getByRole('dialog')).not.toBeInTheDocument();
  // Read from the outside in: one call, with one argument, which is a list of one file.
  expect(view.bridge.calls('dm:check-files-status')).toEqual([[['film']]]);
});

it('offers to reload where something cannot be drawn, and says when the brand cannot be read', async () => {
  // React reports an error caught by a boundary on the console, which would clutter the run.
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const broken = await open({ drawn: { store: Broken } });
  await expect.element(broken.getByRole('alert')).toHaveTextContent('Reload to carry on.');
  const told = broken.bridge.sent('diag:log').filter(([{ tag }]) => tag === 'shell.boundary.caught');
  expect(told).toHaveLength(1);
  // Must go before the second window opens, or the search for an alert would find two.
  await broken.unmount();

  const unread = await open({ brand: null });
  await expect.element(unread.getByRole('alert')).toHaveTextContent('This app could not read its configuration');
  await expect.element(unread.getByRole('button', { name: 'Close window' })).toBeVisible();
});
