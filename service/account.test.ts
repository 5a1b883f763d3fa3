/*
 * Takes one playlist through its life between two computers of the same account: saved on one,
 * opened on the other, then deleted. Both run the application's main process against one running
 * service, which the whole file shares. What one computer knows of the other's work has to come
 * through that service, so the order of the steps matters.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createNetwork } from '../src/desktop/os/network/network';
import { launchWith } from '../src/main/shell/compose/testing/launch-with';
import { contract } from '../src/shared/ipc';
import type { ArgsOf, InvokeRow, ResultOf } from '../src/shared/ipc/define';
import { type Service, startService } from './start-service';
import { signIn } from './testing/sign-in';

let service: Service;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

/** One of Maren's computers, with the whole main process of the application. */
async function openComputer() {
  const accessToken = await signIn(service.origin);
  // The sign-in is good for a day, 86,400,000 ms.
  const auth = { accessToken, refreshToken: 'later', expiresAt: Date.now() + 86_400_000 };
  const { shell, profile } = await launchWith({ auth }, service.origin);
  const network = createNetwork(process.env);
  // The shell's network is answered by a real one, so that requests reach the service.
  shell.network.answer = (request) => network.request(request);
  // Asks over the same channels as the controller window, with arguments and result typed by the
  // contract's row.
  const ask = <Row extends InvokeRow>({ channel }: Row, ...args: ArgsOf<Row>) =>
    shell.messages.invoke('controller', channel, ...args) as Promise<ResultOf<Row>>;
  return { profile, ask };
}

const { playlists, cloudSync, userMedia } = contract;

test('a playlist saved at home opens at church with its own pictures', async () => {
  const home = await openComputer();
  const picture = join(home.profile, 'Hall.JPG');
  // Larger than one part of an upload.
  const bytes = Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe0]), Buffer.alloc(11_000_000, 7)]);
  writeFileSync(picture, bytes);
  const { registered } = await home.ask(userMedia.register, [picture]);
  const playlistId = (await home.ask(playlists.create, { title: 'Sunday' }))?.id ?? '';
  await home.ask(playlists.addSlide, { playlistId, fileId: registered[0]?.file_id ?? '' });
  const saved = await home.ask(cloudSync.push, { playlistId });
  expect(saved).toEqual({ success: true, serverId: expect.any(String) });
  // With the original gone from the disk, the other computer can't find the picture at its old
  // path.
  rmSync(picture);

  const church = await openComputer();
  const [listed] = (await church.ask(cloudSync.list)).playlists;
  expect(listed?.name).toBe('Sunday');
  const serverPlaylistId = listed?.id ?? '';
  const opened = await church.ask(cloudSync.pull, { serverPlaylistId });
  expect(opened).toMatchObject({ success: true, expiredMedia: [] });
  const [item] = await church.ask(userMedia.list);
  expect(item).toMatchObject({ filename: 'Hall.JPG', media_type: 'image', file_missing: false, saved_in_app: true });
  // Compares all of the roughly 11 MB, so a part that is lost or out of order shows.
  expect(readFileSync(item?.local_path ?? '').equals(bytes)).toBe(true);
  // The id exists only on a successful result; the fallback satisfies the type.
  const stored = await church.ask(playlists.getWithSlides, (opened.success && opened.playlistId) || '');
  expect(stored?.slides).toMatchObject([{ file_id: item?.file_id, availability_status: 'available' }]);

  expect(await home.ask(cloudSync.delete, { serverPlaylistId })).toEqual({ success: true });
  // Deleted by one computer, gone for the other: the list belongs to the account.
  expect(await church.ask(cloudSync.list)).toEqual({ success: true, playlists: [] });
});
