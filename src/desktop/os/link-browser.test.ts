import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createLinkBrowser } from './link-browser';

let folder: string;
const read = (name: string) => readFileSync(join(folder, name), 'utf8');

function program(name: string, script: string): string {
  const path = join(folder, name);
  writeFileSync(path, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  return path;
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'links-'));
});

afterEach(() => rmSync(folder, { recursive: true }));

test('shows the page, and leads its links back to the application', async () => {
  const browser = program('browser', `echo "$@" > ${folder}/shown; xdg-open "player:a?b='c d'&e"; xdg-open mailto:me`);
  program('xdg-open', `echo "$@" > ${folder}/elsewhere`);
  const links = createLinkBrowser({
    program: () => browser,
    switches: ['--one'],
    folder: () => join(folder, 'profile'),
    environment: { PATH: `${folder}:${process.env.PATH}` },
  });
  links.leadBack('player', [program("it's the application", `echo "$@" > ${folder}/back`), '--link']);

  await links.open('https://host:81/sign-in?x');
  expect(read('shown')).toBe(`--one --user-data-dir=${folder}/profile --new-window https://host:81/sign-in?x\n`);
  expect(read('back')).toBe("--link player:a?b='c d'&e\n");
  expect(read('elsewhere')).toBe('mailto:me\n');
  expect(JSON.parse(read('profile/Default/Preferences')).protocol_handler.allowed_origin_protocol_pairs).toEqual({
    'https://host:81': { player: true },
  });
});
