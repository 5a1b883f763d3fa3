/*
 * Runs a signed-in launch against a scripted network and follows one file from the window's
 * request to the disk. The test queues the item over IPC, waits for the completion push, and only
 * then reads the file and the two listing channels, because those show the outcome of a finished
 * download.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { expect, test, vi } from 'vitest';
import { launchSignedIn } from '../testing/launch-with';

/**
 * The service's answer and the queued file both carry this object, so both point to the path
 * /v2/me/serve/1. The answer for that path gives the address the file itself is fetched from.
 */
const access = { permissions: ['download'], endpoints: { download: '/v2/me/serve/1' } };
const product = { id: 'prod', title: 'Harbour' };
/** What the service answers, by the end of the address. */
const ANSWERS: Readonly<Record<string, unknown>> = {
  '/v2/me/access/prod': { access: { has_access: true, access: { type: 'free' }, files: [{ id: 'film', access }] } },
  '/v2/me/content/prod': { content: { has_access: true, product, files: [{ id: 'film', filename: 'film.mp4' }] } },
  '/v2/me/serve/1': { serve: { id: 'serve-1', url: 'https://files.example/film?signed' } },
};

test('a window has an item fetched, and it stands among the downloads, described without a network', async () => {
  const { shell, profile } = await launchSignedIn();
  const headers: unknown[] = [];
  shell.network.answer = async (request) => {
    // Requests fall into two kinds. The file host answers with the four bytes of 'film' and has
    // its headers kept for the last assertion. The rest are looked up by path, and an unlisted
    // path gets an empty object with status 200, not an error.
    const isFile = request.url.startsWith('https://files.example/');
    if (isFile) headers.push(request.headers);
    const body = isFile ? 'film' : JSON.stringify(ANSWERS[new URL(request.url).pathname] ?? {});
    // The length counts characters, which equals the byte count only while the bodies stay plain
    // ASCII.
    return { status: 200, headers: { 'content-length': `${body.length}` }, body: Readable.from([Buffer.from(body)]) };
  };
  const ask = (channel: string, ...args: unknown[]) => shell.messages.invoke('controller', channel, ...args);
  const file = { id: 'film', filename: 'film.mp4', media: { type: 'image' }, access };
  const item = { productId: 'prod', type: 'product', title: 'Harbour' };
  expect(await ask('dm:queue-download', { item, files: [file] })).toEqual({ success: true, addedCount: 1 });

  const pushes = () => shell.windows.all()[0]?.page.pushes ?? [];
  const channel = 'download-manager:download-complete';
  await vi.waitFor(() => expect(pushes()).toContainEqual({ channel, payload: expect.anything() }));
  expect(readFileSync(join(profile, 'downloads/library/product_prod/Harbour/film.mp4'), 'utf8')).toBe('film');
  expect(await ask('dm:get-all-downloads')).toMatchObject({ completed: [{ file_id: 'film', serve_id: 'serve-1' }] });
  expect(await ask('dm:get-products-status', ['prod'])).toMatchObject({ prod: { isComplete: true, lapses: false } });
  // The address is signed; the session's token is for the service alone.
  expect(JSON.stringify(headers)).not.toContain('access');
});
