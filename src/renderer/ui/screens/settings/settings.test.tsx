/*
 * Works the settings pages in a real browser, as a customer would, and checks what ends up in the
 * settings file or goes over the bridge. Most tests mount one page or the whole screen on a `Map`
 * that stands for the file: the page reads its start values from it and writes changes back.
 * Writes come some time after the control has moved, so stored values are mostly polled for.
 */
import { afterEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BRAND_CONFIG } from '../../testing/brand';
import { mountView } from '../../testing/mount-view';
import type { Answers } from '../../testing/test-bridge';
import { NO_STAGE, stageFacts } from '../../window/playback/stage-facts';
import { SettingsScreen } from './settings-screen';
import { SettingsPage } from './testing/settings-page';

// `stageFacts` is shared by the whole module. A song left playing here would keep the outputs
// disabled in the next test.
afterEach(() => stageFacts.setState(NO_STAGE));

/**
 * A key that isn't in the map answers undefined, as if it had never been stored, so an empty map
 * shows the defaults.
 */
const storedIn = (file: Map<string, unknown>): Answers => ({
  'store:get': (key) => file.get(key),
  'store:set': (key, value) => void file.set(key, value),
  'speaker-layout:get': () => null,
});

const customer = { id: '1', email: 'miriam@example.org', name: 'Miriam', initial: 'M', countryCode: 'GB' };

it('opens at the account, and keeps what is changed on a page as it is changed', async () => {
  const file = new Map<string, unknown>([['audio.defaultVocalLevel', 60]]);
  const view = await mountView(<SettingsScreen />, { answers: storedIn(file), shell: { customer } });
  await expect.element(view.getByText('miriam@example.org')).toBeVisible();

  await view.getByRole('button', { name: 'Levels' }).click();
  const vocals = view.getByRole('slider', { name: 'Starting vocal volume' });
  await expect.element(vocals).toHaveValue('60');
  // Focus without a click, as a click on the track would move the slider by itself. One arrow key
  // is one step: 60 becomes 61.
  vocals.element().focus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.poll(() => file.get('audio.defaultVocalLevel')).toBe(61);

  await view.getByRole('switch', { name: 'Vocal volume controls' }).click();
  await expect.element(vocals).not.toBeInTheDocument();
  expect(file.get('audio.vocalControlsEnabled')).toBe(false);
});

// 25 is what the slider shows while nothing is stored. Reset stores null rather than 25, so the
// pad goes on following its purpose instead of holding a number that happens to be the same.
it('gives a pad its own level, and back the one of its purpose', async () => {
  const file = new Map<string, unknown>();
  const view = await mountView(<SettingsPage page="levels" />, { answers: storedIn(file) });
  const level = view.getByRole('slider', { name: 'Talk pads' });
  await expect.element(level).toHaveValue('25');
  level.element().focus();
  await userEvent.keyboard('{ArrowRight}');
  await view.getByRole('button', { name: 'Reset Talk pads' }).click();
  await expect.element(level).toHaveValue('25');
  // Two writes of one setting are kept 250 ms apart, so the null may come a little after the
  // slider is back.
  await expect.poll(() => file.get('audio.talkPadLevel')).toBeNull();
});

it('has no page for what the brand lacks', async () => {
  const view = await mountView(<SettingsScreen />, { brand: { ...BRAND_CONFIG, plugins: [] } });
  // Waited for first: once a page that doesn't depend on the plugins is listed, the missing CCLI
  // button means something. On an empty screen it would be missing too.
  await expect.element(view.getByRole('button', { name: 'Playback' })).toBeVisible();
  await expect.element(view.getByRole('button', { name: 'CCLI' })).not.toBeInTheDocument();
});

it('leads through the wiring of an audio interface, and tells what goes where', async () => {
  const view = await mountView(<SettingsPage page="audio-setup" />, { answers: storedIn(new Map()) });
  const table = view.getByRole('region', { name: 'What goes where' });
  await expect.element(table.getByText('Outputs 3 to 8')).toBeVisible();
  // The table is drawn from the choices on the page, so each step here changes a control and then
  // looks for its outcome in the table.
  await view.getByText('Through an audio interface').click();
  await expect.element(table.getByText('Click and count-in')).toBeVisible();
  await view.getByRole('combobox', { name: "Band's in-ears" }).selectOptions('Outputs 7 and 8 (a pair)');
  await expect.element(table.getByText('Outputs 7 and 8')).toBeVisible();

  await view.getByRole('button', { name: 'Choose instruments' }).click();
  await view.getByRole('combobox', { name: 'Send Drums to' }).selectOptions('Output 3');
  await expect.element(table.getByText('Drums')).toBeVisible();
  await expect.element(table.getByRole('button', { name: 'Play a test tone on output 3' })).toBeVisible();
});

it('changes no output while a song plays, but the click’s level and the count-in', async () => {
  // Just the layout is stored. The other fields are filled in when the rig is read, which is where
  // the click's level of 100 comes from that becomes 99 below.
  const rig = { layout: 'interface' };
  const file = new Map<string, unknown>([['audio.rigs', { harbour: { name: '', rig } }]]);
  // Set before the page is mounted, so the controls are held from the first drawing on.
  stageFacts.setState({ songPlaying: true });
  const view = await mountView(<SettingsPage page="audio-setup" />, { answers: storedIn(file) });
  await expect.element(view.getByText('Pause playback to change where sound goes.')).toBeVisible();
  await expect.element(view.getByRole('combobox', { name: "Band's in-ears" })).toBeDisabled();
  await expect.element(view.getByRole('radio', { name: 'Straight to the speakers' })).toBeDisabled();
  const level = view.getByRole('slider', { name: 'How loud the click is' });
  level.element().focus();
  await userEvent.keyboard('{ArrowLeft}');
  // The write holds the whole rig under its device, so the match names the one field that matters
  // here.
  await expect.poll(() => file.get('audio.rigs')).toMatchObject({ harbour: { rig: { monitorLevel: 99 } } });
  await view.getByText('1 bar').click();
  await expect.poll(() => file.get('audio.countIn')).toBe('oneBar');
});

it('sends a report once it says something, and calls no address wrong while it is typed', async () => {
  const view = await mountView(<SettingsPage page="help" />, {
    shell: { customer },
    answers: {
      'settings:get-app-version': () => '3.1.0',
      'diag:upload-now': () => ({ success: true, progressId: '1' }),
    },
  });
  await expect.element(view.getByText('v3.1.0')).toBeVisible();
  await view.getByRole('button', { name: 'Send Diagnostics' }).click();
  // `exact` is needed, as a name otherwise matches in part and 'Send Diagnostics' would be found
  // as well.
  const send = view.getByRole('button', { name: 'Send', exact: true });
  await expect.element(send).toBeDisabled();
  await view.getByRole('textbox', { name: /What happened/ }).fill('It went black');
  const email = view.getByRole('textbox', { name: /Another email/ });
  // A locator looks anew each time it is used, so this one serves before the notice is there,
  // while it shows and after it has gone.
  const wrong = view.getByText("That doesn't look like an email address.");
  await email.fill('ann@church');
  // Two rules apart: a wrong address holds the button back at once, but the notice waits until the
  // field is left, here with Tab.
  await expect.element(send).toBeDisabled();
  await expect.element(wrong).not.toBeInTheDocument();
  await userEvent.tab();
  await expect.element(wrong).toBeVisible();
  await email.fill('ann@church.example');
  await expect.element(wrong).not.toBeInTheDocument();
  await send.click();
  await view.getByRole('button', { name: 'Done' }).click();
  await expect.element(view.getByRole('dialog')).not.toBeInTheDocument();
  // One call with one argument. The address typed in goes out as `replyTo`, not the customer's
  // own.
  expect(view.bridge.calls('diag:upload-now')).toEqual([[{ message: 'It went black', replyTo: 'ann@church.example' }]]);
});
