/*
 * Checks the menu entry, the link and the list of defaults that registering leaves in a temporary
 * home, and the cases where it is refused. The entry is written before `register` returns, so it
 * can be read at once. The default is set afterwards by another program, so its result and its
 * errors have to be waited for.
 */
import { existsSync, mkdtempSync, readFileSync, readlinkSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSchemeClient, desktopEntry, type MenuEntry } from './scheme-client';

let home: string;

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'scheme-'));
});

afterEach(() => rmSync(home, { recursive: true }));

function clientWith(environment: NodeJS.ProcessEnv, installation: MenuEntry | null = null) {
  const errors: unknown[] = [];
  // The real PATH lets `setpriv` and `xdg-mime` be found, while HOME keeps their writing inside
  // the temporary folder. The test's own values come last and can replace both.
  const client = createSchemeClient({
    environment: { PATH: process.env.PATH, HOME: home, ...environment },
    applicationName: () => 'Some App',
    installation,
    report: (error) => errors.push(error),
  });
  return { client, errors };
}

test('registers the application with the desktop', async () => {
  const { client, errors } = clientWith({});
  const defaults = join(home, '.config/mimeapps.list');
  expect(client.register('someapp', ['/opt/some app/start', '--link'])).toBe(true);
  await vi.waitFor(() =>
    expect(readFileSync(defaults, 'utf8')).toContain('x-scheme-handler/someapp=someapp-links.desktop'),
  );
  const link = join(home, '.local/share/applications/someapp-links');
  // The space in `/opt/some app/start` would need quotes, so the entry names a link without one,
  // and the link leads to the program.
  expect(readFileSync(`${link}.desktop`, 'utf8')).toContain(`Exec=${link} --link %u\n`);
  expect(readlinkSync(link)).toBe('/opt/some app/start');
  expect(errors).toEqual([]);
});

test('stands in the menu only when it is installed', () => {
  const entry = () => readFileSync(join(home, '.local/share/applications/someapp-links.desktop'), 'utf8');
  // With this PATH the default can't be set, but the entry is already written by then.
  clientWith({ PATH: '/nowhere' }).client.register('someapp', ['/start']);
  expect(entry()).toContain('\nNoDisplay=true\n');
  const installed = { program: '/opt/app/start', icon: '/opt/app/icon.png' };
  // The text differs from the entry before it, so the file is replaced; an equal text would leave
  // it untouched.
  clientWith({ PATH: '/nowhere' }, installed).client.register('someapp', [installed.program]);
  expect(entry()).toContain('\nTryExec=/opt/app/start\nIcon=/opt/app/icon.png\n');
  expect(entry()).not.toContain('NoDisplay');
});

test('leaves the desktop alone where it has no business', () => {
  expect(clientWith({ DESKTOP_HEADLESS: '1' }).client.register('someapp', ['/start'])).toBe(false);
  expect(clientWith({ HOME: '' }).client.register('someapp', ['/start'])).toBe(false);
  expect(clientWith({}).client.register('../some', ['/start'])).toBe(false);
  // Each refusal comes before the first folder is made, so a refused call leaves no trace.
  expect(existsSync(join(home, '.local'))).toBe(false);
});

test('reports a folder that can not be written and a missing program', async () => {
  // No folder can be made below `/dev/null`. This fails inside `register` itself, so the answer is
  // false and the error is there without waiting.
  const noFolder = clientWith({ XDG_DATA_HOME: '/dev/null' });
  expect(noFolder.client.register('someapp', ['/start'])).toBe(false);
  expect(noFolder.errors).toHaveLength(1);

  const noProgram = clientWith({ PATH: '/nowhere' });
  noProgram.client.register('someapp', ['/start']);
  await vi.waitFor(() => expect(noProgram.errors).toHaveLength(1));
});

test.each([
  [['/usr/bin/app'], '/usr/bin/app'],
  [['/a b', '100%'], '"/a b" 100%%'],
  [['/$HOME/"x"', 'c:\\d'], String.raw`"/\\$HOME/\\"x\\"" "c:\\\\d"`],
  [['/a\nName=Evil'], String.raw`"/a\nName=Evil"`],
])('writes the command %j as the format asks', (command, written) => {
  // `Exec` is the fourth line, at index 3. Text is escaped twice, for the command and then for the
  // file: the one backslash of `c:\d` becomes two and then four. A line break becomes a backslash
  // and an n, so the command stays on its line and can't begin a second `Name`.
  expect(desktopEntry('A', 't', command).split('\n')[3]).toBe(`Exec=${written} %u`);
});
