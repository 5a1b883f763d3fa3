import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Page } from 'playwright-core';
import { launchApplication } from '../../e2e/support/application/launch-application';
import { addOwnMedia, type OwnMedia, readOwnMedia } from '../../e2e/support/content/own-media';
import { storeRows } from '../../e2e/support/content/stored-rows';
import { makeFilm } from '../../src/engine/testing/media-fixtures';
import type { Repositories } from '../../src/main/shell/compose/application/repositories';

/** The application with a playlist on air, at rest on its first slide. */
export interface OpenedService {
  /** Presses a control of the operator's. */
  press(control: string): Promise<void>;
  readonly output: Page;
  close(): Promise<void>;
}

/** A film of ten seconds in full HD, with sound. */
export async function makeOwnFilm(): Promise<OwnMedia> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-film-'));
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
  const path = join(folder, 'film.mp4');
  await makeFilm(path, { seconds: 10 });
  const film = await readOwnMedia(path);
  if (!film) throw new Error(`${path} is no film`);
  return film;
}

/**
 * Opens it with the slides that `addSlides` stores. The controller is minimised: where no graphics card helps, one thread
 * draws both windows, and its copy of the service would be measured with the output.
 */
export async function openService(
  film: OwnMedia,
  addSlides: (playlists: Repositories['playlists'], playlistId: string, filmId: string) => void,
): Promise<OpenedService> {
  const application = await launchApplication({ entry: resolve('dist/main/entry.cjs') });
  const controller = await application.page('index.html');
  const session = await controller.context().newCDPSession(controller);
  const { windowId } = await session.send('Browser.getWindowForTarget');
  await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });

  const playlistId = storeRows(application.profile, (repositories) => {
    const { playlists } = repositories;
    const { id } = playlists.create({ title: 'Benchmark' });
    addSlides(playlists, id, addOwnMedia(repositories, film));
    return id;
  });
  const press = async (control: string) => {
    const answer = await controller.evaluate(`playbackApi.${control}`);
    if (!Object(answer).success) throw new Error(`${control}: ${JSON.stringify(answer)}`);
  };
  await press(`start({ playlistId: '${playlistId}' })`);
  return { press, output: await application.page('output.html'), close: application.stop };
}
