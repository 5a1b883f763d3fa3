import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { recordOf } from '../src/shared/values/json';
import { openMainProcess } from './support/open-main-process';
import { longestStandstillMs } from './support/standstill';
import { makeTenthYear } from './support/tenth-year';

// How long the main process stands still at most while an operator works with the library of ten years, in frames of the
// display: for so long it answers no key and no slide change, also during a service. Three are the goal. What is to be done
// comes by the windows' own channels, and the service answers at once.
const FRAME_MS = 1000 / 60;

const profile = mkdtempSync(join(tmpdir(), 'bench-library-'));
process.on('exit', () => rmSync(profile, { recursive: true, force: true }));
const { items } = makeTenthYear(profile);
const [deleted = [], replaced = []] = items;

const { messages, network } = await openMainProcess(profile);
// The launch has work of its own.
await pause(3000);
const ask = (channel: string, ...args: unknown[]) => messages.invoke('controller', channel, ...args);

const access = { permissions: ['download'], endpoints: { download: '/v2/me/serve/new' } };
const contentOf = (id: string, content: object) => ({ content: { has_access: true, product: { id }, ...content } });
const newer = Object.fromEntries(replaced.slice(0, 20).map((fileId) => [fileId, `${fileId}-newer`]));
const answers: Readonly<Record<string, object>> = {
  '/v2/me/access/new': { access: { has_access: true, access: { type: 'free' }, files: [{ id: 'new', access }] } },
  '/v2/me/content/new': contentOf('new', { files: [{ id: 'new', filename: 'new.jpg' }] }),
  '/v2/me/serve/new': { serve: { id: 'serve', url: 'https://files.example/new' } },
  '/v2/me/content/var_item1': contentOf('item1', { files: [], file_aliases: newer }),
};
network.answer = async ({ url }) => {
  // It never comes within the same turn.
  await pause(1);
  const body = url.startsWith('https://files.example/') ? 'new' : JSON.stringify(answers[new URL(url).pathname] ?? {});
  return { status: 200, headers: { 'content-length': `${body.length}` }, body: Readable.from([Buffer.from(body)]) };
};

/** Each answers something only where it was done. */
const actions: Readonly<Record<string, () => Promise<unknown>>> = {
  'deletes an item with 40 pictures': async () => recordOf(await ask('dm:delete-item', deleted)).success,
  'takes the smaller song downloads, for 60 songs': async () => {
    await ask('full-mix:offer', 'light');
    return ask('full-mix:take-offer', 'light');
  },
  'opens an item of which 20 files were replaced': async () => {
    await ask('content:fetch', 'var_item1');
    return ask('files:get-by-id', Object.values(newer).at(-1));
  },
  'has a file downloaded': async () => {
    const files = [{ id: 'new', filename: 'new.jpg', media: { type: 'image' }, access }];
    await ask('dm:queue-download', { item: { productId: 'new', title: 'New' }, files });
    return ask('dm:wait-for-download', 'new');
  },
};

let longest = 0;
for (const [action, act] of Object.entries(actions)) {
  const ms = await longestStandstillMs(async () => {
    if (!(await act())) throw new Error(`It was not done: ${action}`);
    // What it sets off comes after its answer.
    await pause(500);
  });
  longest = Math.max(longest, ms);
  console.log(`library ${(ms / FRAME_MS).toFixed(1)} frames: ${action}`);
}
console.log(`library ratio ${(longest / FRAME_MS).toFixed(2)}`);
process.exit();
