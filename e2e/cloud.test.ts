import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startService } from '../service/start-service';
import { launchSignedIn } from './support/application/signed-in';
import { makeRoadMedia } from './support/content/road-media';

test('a playlist saved at home opens at church, shows its own picture and knows how long its film is', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [picture, film] = ['Hall.png', 'Choir.mp4'].map((name) => join(folder, name));
  await makeRoadMedia(picture ?? '', { colours: ['red'] });
  await makeRoadMedia(film ?? '', { colours: ['blue', 'green'], hertz: 440, seconds: 3 });
  const service = await startService();
  onTestFinished(() => service.close());

  const home = await launchSignedIn({}, service);
  onTestFinished(() => home.stop());
  await home.controller.evaluate(
    async (paths) => {
      const { playlists, userMedia } = window.corvaneAPI;
      const { registered } = await userMedia.register(paths);
      const playlistId = (await playlists.create({ title: 'Sunday' }))?.id ?? '';
      for (const { file_id: fileId } of registered) await playlists.addSlide({ playlistId, fileId });
    },
    [picture ?? '', film ?? ''],
  );
  const button = (at: typeof home, name: string | RegExp) => at.controller.getByRole('button', { name, exact: true });
  await button(home, 'Playlists').click();
  await button(home, /^Sunday/).click();
  await button(home, 'Save to cloud').click();
  await home.controller.getByRole('dialog').getByRole('button', { name: /Save/ }).click();
  await home.controller.getByText('Saved to cloud').waitFor();
  rmSync(picture ?? '');
  rmSync(film ?? '');

  const church = await launchSignedIn({}, service);
  onTestFinished(() => church.stop());
  await button(church, 'Playlists').click();
  await church.controller.getByTitle('Download from cloud').click();
  await church.controller.getByRole('list', { name: 'Cloud playlists' }).getByTitle('Download').click();
  const shown = church.controller.locator('[data-slide-id] img').first();
  await vi.waitFor(
    async () => expect(await shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1280),
    20_000,
  );
  const lengths = () =>
    church.controller.evaluate(async () =>
      (await window.corvaneAPI.userMedia.list()).map(({ filename, duration_formatted }) => [
        filename,
        duration_formatted,
      ]),
    );
  await vi.waitFor(async () => expect(await lengths()).toContainEqual(['Choir.mp4', '0:03']), 20_000);
});
