import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { existsSync, mkdtempSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { compareVersions } from './release';
import { createUpdater } from './updater';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');
const file = Buffer.alloc(300_000, 'release ');

function published(version: string, change: Record<string, unknown> = {}) {
  const release = {
    version,
    file: `app-${version}.tar`,
    size: file.length,
    sha512: createHash('sha512').update(file).digest('base64'),
  };
  const signature = sign(null, Buffer.from(Object.values(release).join('\n')), privateKey).toString('base64');
  return JSON.stringify({ ...release, signature, ...change });
}

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'updater-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

function updaterOver(
  feed: Record<string, string | Buffer>,
  settings: { autoDownload?: boolean; installOnQuit?: boolean; allowDowngrade?: boolean } = {},
) {
  const log: unknown[][] = [];
  const updater = createUpdater({
    installation: {
      version: '2.0.0',
      updateKey: publicKey.export({ type: 'spki', format: 'pem' }).toString(),
      has: (version) => existsSync(join(folder, version)),
      async add(version, fetch) {
        await fetch(join(folder, 'partial'));
        renameSync(join(folder, 'partial'), join(folder, version));
      },
      switchTo: (version) => log.push(['switch', version]),
    },
    request: async ({ url }) => {
      log.push(['request', url]);
      const content = feed[url.replace('https://feed.test/releases/', '')];
      return { status: content ? 200 : 404, headers: {}, body: Readable.from(content ? [Buffer.from(content)] : []) };
    },
    quit: () => updater.installOnQuit(),
    relaunch: () => log.push(['relaunch']),
    report: (error) => expect.fail(String(error)),
  });
  updater.configure({
    feedUrl: 'https://feed.test/releases/',
    autoDownload: true,
    installOnQuit: false,
    allowDowngrade: false,
    ...settings,
  });
  for (const name of ['available', 'not-available', 'downloaded', 'error'] as const) {
    updater.on(name, (...args: unknown[]) =>
      log.push([name, ...args.map((arg) => (arg instanceof Error ? arg.message : arg))]),
    );
  }
  return { updater, log, of: (name: string) => log.filter(([first]) => first === name) };
}

test('finds, downloads and installs a newer release, and downloads it once', async () => {
  const feed = { 'latest-linux.json': published('2.1.0'), 'app-2.1.0.tar': file };
  const { updater, log, of } = updaterOver(feed);
  const percents: number[] = [];
  updater.on('progress', (percent) => percents.push(percent));
  await updater.check();
  expect(readFileSync(join(folder, '2.1.0')).equals(file)).toBe(true);
  expect(percents.at(-1)).toBe(100);

  await updater.check();
  expect(of('request').filter(([, url]) => url === 'https://feed.test/releases/app-2.1.0.tar')).toHaveLength(1);
  expect(of('downloaded')).toEqual([
    ['downloaded', '2.1.0'],
    ['downloaded', '2.1.0'],
  ]);
  updater.quitAndInstall();
  expect(log.slice(-2)).toEqual([['switch', '2.1.0'], ['relaunch']]);
});

test.each([
  ['unsigned', published('2.1.0', { signature: undefined }), "isn't signed"],
  ['of another version than signed', published('2.1.0', { version: '9.0.0' }), "isn't signed"],
  ['with a path for a name', published('2.1.0', { file: '../../.bashrc' }), 'names no file'],
  ['that is no description', 'null', 'no description'],
])('refuses a release %s', async (_what, description, reason) => {
  const { updater, of } = updaterOver({ 'latest-linux.json': description });
  await expect(updater.check()).rejects.toThrow(reason);
  expect(of('error')).toHaveLength(1);
  expect(of('request')).toHaveLength(1);
});

test('never installs a file that is not the published one', async () => {
  for (const wrong of [file.subarray(1), Buffer.concat([file, file]), Buffer.from(file).fill(0, 0, 1)]) {
    const { updater, of } = updaterOver(
      { 'latest-linux.json': published('2.1.0'), 'app-2.1.0.tar': wrong },
      { installOnQuit: true },
    );
    await expect(updater.check()).rejects.toThrow('published');
    expect(of('error')).toHaveLength(1);
    updater.quitAndInstall();
    updater.installOnQuit();
    expect([...of('switch'), ...of('relaunch')]).toEqual([]);
    expect(existsSync(join(folder, '2.1.0'))).toBe(false);
  }
});

test('an old or an equal release is none, unless going back is allowed', async () => {
  for (const version of ['2.0.0', '1.9.9', '2.0.0-beta.1']) {
    const { updater, of } = updaterOver({ 'latest-linux.json': published(version) });
    await updater.check();
    expect(of('not-available')).toHaveLength(1);
  }
  const back = updaterOver({ 'latest-linux.json': published('1.9.9') }, { allowDowngrade: true, autoDownload: false });
  await back.updater.check();
  expect(back.of('available')).toEqual([['available', '1.9.9']]);
});

test('installs at a quit only when it may', async () => {
  const feed = { 'latest-linux.json': published('2.1.0'), 'app-2.1.0.tar': file };
  for (const installOnQuit of [true, false]) {
    const { updater, of } = updaterOver(feed, { installOnQuit });
    await updater.check();
    updater.installOnQuit();
    expect([...of('switch'), ...of('relaunch')]).toEqual(installOnQuit ? [['switch', '2.1.0']] : []);
  }
});

test.each([
  ['1.10.0', '1.9.0', 1],
  ['1.0', '1.0.0', 0],
  ['1.0.0-beta.2', '1.0.0-beta.10', -1],
  ['1.0.0-beta', '1.0.0', -1],
])('%s against %s', (first, second, sign) => {
  expect(Math.sign(compareVersions(first, second))).toBe(sign);
});
