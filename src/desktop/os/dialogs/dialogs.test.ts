import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { MessageBoxOptions } from '../../types';
import { createDialogs } from './dialogs';

let folder: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'dialogs-'));
});

afterEach(() => rmSync(folder, { recursive: true }));

/** Dialogs over a program of the test's that notes its arguments and does what the script says. */
function dialogsOver(script: string) {
  const program = join(folder, 'zenity');
  const noted = join(folder, 'arguments');
  writeFileSync(program, `#!/bin/sh\nprintf '%s\\0' "$@" > ${noted}\n${script}\n`);
  chmodSync(program, 0o755);
  return {
    dialogs: createDialogs({ PATH: `${folder}:${process.env.PATH}`, LANG: 'C' }),
    args: () => readFileSync(noted, 'utf8').split('\0').slice(0, -1),
  };
}

const box: MessageBoxOptions = {
  type: 'error',
  title: 'Title',
  message: 'Is 1 < 2 & C:\\new?',
  detail: 'First.\n\nSecond.',
  buttons: ['Delete_all', 'Send', 'Quit'],
  defaultId: 2,
  cancelId: 1,
};

test.each([
  ["the box's own button", 'exit $ZENITY_OK', 2],
  ['another button', 'echo Delete__all; exit $ZENITY_ESC', 0],
  ['closing it', 'exit $ZENITY_ESC', 1],
])('a message box answers %s', async (_what, script, response) => {
  const { dialogs, args } = dialogsOver(script);
  expect(await dialogs.showMessageBox(box)).toEqual({ response });
  expect(args()).toEqual([
    '--error',
    '--width=480',
    '--title=Title',
    '--text=<b>Is 1 &lt; 2 &amp; C:\\\\new?</b>\n\nFirst.\n\nSecond.',
    '--ok-label=Quit',
    '--extra-button=Delete__all',
    '--extra-button=Send',
  ]);
});

test('a dialog that can not be shown is a failure, not an answer', async () => {
  const { dialogs } = dialogsOver('echo "cannot open display" >&2; exit 1');
  await expect(dialogs.showMessageBox(box)).rejects.toThrow('cannot open display');
  await expect(dialogs.showOpenDialog({})).rejects.toThrow('cannot open display');

  const path = `${folder}/programs`;
  const onlySetpriv = createDialogs({ PATH: path });
  await expect(onlySetpriv.showMessageBox(box)).rejects.toThrow();
});

test('file dialogs answer the chosen paths as they are', async () => {
  const several = dialogsOver(String.raw`printf '/a|b/ż 1.mp3\037/c\n/d.mp3\n'; exit $ZENITY_OK`);
  const filters = [
    { name: 'Songs | more', extensions: ['mp3', 'WAV'] },
    { name: 'All', extensions: ['*'] },
  ];
  expect(await several.dialogs.showOpenDialog({ title: 'Open', defaultPath: '/x/', filters, multiple: true })).toEqual({
    canceled: false,
    filePaths: ['/a|b/ż 1.mp3', '/c\n/d.mp3'],
  });
  expect(several.args()).toEqual([
    '--file-selection',
    '--title=Open',
    '--filename=/x/',
    '--file-filter=Songs   more | *.mp3 *.MP3 *.wav *.WAV',
    '--file-filter=All | *',
    '--multiple',
    '--separator=\u001f',
  ]);

  const thousands = dialogsOver(
    String.raw`yes "$(printf '/photos/%0100d\037' 1)" | head -n 20000 | tr -d '\n'; exit $ZENITY_OK`,
  );
  expect((await thousands.dialogs.showOpenDialog({ multiple: true })).filePaths).toHaveLength(20_001);

  const { dialogs } = dialogsOver('exit $ZENITY_CANCEL');
  expect(await dialogs.showOpenDialog({ folder: true })).toEqual({ canceled: true, filePaths: [] });
  expect(await dialogs.showSaveDialog({})).toEqual({ canceled: true, filePath: null });
});

test('a headless run answers from its file, and cancels the rest', async () => {
  const answers = join(folder, 'answers.json');
  const dialogs = createDialogs({ DESKTOP_HEADLESS: '1', DESKTOP_DIALOG_ANSWERS: answers });
  writeFileSync(answers, JSON.stringify({ 'C:\\new': 'Send', Save: ['/out.csv'] }));
  expect(await dialogs.showMessageBox(box)).toEqual({ response: 1 });
  expect(await dialogs.showMessageBox({ ...box, message: 'Other', cancelId: 2 })).toEqual({ response: 2 });
  expect(await dialogs.showSaveDialog({ title: 'Save Song List' })).toEqual({ canceled: false, filePath: '/out.csv' });
  expect(await dialogs.showOpenDialog({ title: 'Open' })).toEqual({ canceled: true, filePaths: [] });

  writeFileSync(answers, JSON.stringify({ '': 'No such button' }));
  await expect(dialogs.showMessageBox(box)).rejects.toThrow('No such button');
  expect(await createDialogs({ DESKTOP_HEADLESS: '1' }).showMessageBox(box)).toEqual({ response: 1 });
});
