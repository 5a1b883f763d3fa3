import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createSystem } from './system';

let folder: string;
const opened = () => readFileSync(join(folder, 'opened'), 'utf8');

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'system-'));
});

afterEach(() => rmSync(folder, { recursive: true }));

function program(name: string, script: string): void {
  writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`);
  chmodSync(join(folder, name), 0o755);
}

const inOwnBrowser: string[] = [];
const linkBrowser = { open: async (address: string) => void inOwnBrowser.push(address) };

/** A system whose opener notes what it was given, then does what the script says. */
function systemOver(script: string) {
  program('xdg-open', `printf '%s' "$*" > ${join(folder, 'opened')}\n${script}`);
  return createSystem({ PATH: `${folder}:${process.env.PATH}` }, linkBrowser);
}

test('opens links and folders as they are', async () => {
  const system = systemOver('exit 0');
  const link = 'https://host/a?b=$(touch x)&c="d e"';
  await system.openExternal(link);
  expect(opened()).toBe(link);
  expect(await system.openPath('-x')).toBe('');
  expect(opened()).toBe(join(process.cwd(), '-x'));
});

test('opens a mail only where there is a program for it', async () => {
  const system = systemOver('exit 0');
  const mail = 'mailto:help@host.org?subject=Help';
  program('xdg-mime', 'exit 0');
  await expect(system.openExternal(mail)).rejects.toThrow('no program for mail');
  expect(existsSync(join(folder, 'opened'))).toBe(false);
  program('xdg-mime', '[ "$*" = "query default x-scheme-handler/mailto" ] && echo mail.desktop');
  await system.openExternal(mail);
  expect(opened()).toBe(mail);
});

test('opens web addresses by itself where the desktop has no browser that opens', async () => {
  await systemOver('exit 0').openExternal('https://host/1');
  await systemOver('exit 3').openExternal('https://host/2');
  await createSystem({ PATH: '/nowhere' }, linkBrowser).openExternal('https://host/3');
  expect(inOwnBrowser).toEqual(['https://host/2', 'https://host/3']);
});

test('says what went wrong', async () => {
  await expect(systemOver('exit 4').openExternal('tel:123')).rejects.toThrow('could not be started');
  expect(await systemOver('exit 2').openPath('/gone')).toBe('there is no such file or folder');
  expect(await createSystem({ PATH: '/nowhere' }, null).openPath('/tmp')).toContain('ENOENT');
});

test('gives the opener nothing that it could take for an option or a file', async () => {
  const system = systemOver('exit 0');
  for (const text of ['--help', '/etc/passwd', 'www.host.org', '']) {
    await expect(system.openExternal(text)).rejects.toThrow();
  }
  expect(existsSync(join(folder, 'opened'))).toBe(false);
});
