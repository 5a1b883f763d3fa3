/*
 * Plays files from the command line in the real application, through a playlist made for this run.
 * readFiles checks the names and reads each file, or refuses with a sentence to show. playFiles
 * takes what it has read, launches the application signed in, stores the playlist in that
 * application's profile and starts it by its id. It then waits until the application has ended,
 * and stops it whatever happened.
 */
import { statSync } from 'node:fs';
import { basename, resolve } from 'node:path';
import { launchSignedIn } from '../../e2e/support/application/signed-in';
import { addOwnMedia, type OwnMedia, readOwnMedia } from '../../e2e/support/content/own-media';
import { storeRows } from '../../e2e/support/content/stored-rows';
import { documentForFile } from '../../src/main/db/slides/document/new-document';
import type { Repositories } from '../../src/main/shell/compose/application/repositories';

const PICTURE_SECONDS = 5;

/** The named files; or, in one sentence, why they can't be played. */
export async function readFiles(
  names: readonly string[],
): Promise<{ readonly files: readonly OwnMedia[] } | { readonly refused: string }> {
  if (names.length === 0) return { refused: 'Name the files to play: npm run try -- FILE…' };
  const files: OwnMedia[] = [];
  // The first name that can't be played refuses the whole list, so a caller never gets only a part
  // of it.
  for (const name of names) {
    const path = resolve(name);
    const stat = statSync(path, { throwIfNoEntry: false });
    if (!stat) return { refused: `There is no file ${name}.` };
    if (stat.isDirectory()) return { refused: `${name} is a folder: name the files in it.` };
    const file = await readOwnMedia(path);
    if (!file) return { refused: `${name} is no picture, sound or video that the application plays.` };
    files.push(file);
  }
  return { files };
}

/** Opens the application, signed in, and presents the files in their order, each picture for a few seconds, until it is closed. */
export async function playFiles(files: readonly OwnMedia[], { headless }: { headless: boolean }): Promise<void> {
  const { HOME = '', XDG_RUNTIME_DIR = '' } = process.env;
  // The sound server and the display know their users by these.
  const application = await launchSignedIn({ headless, environment: headless ? {} : { HOME, XDG_RUNTIME_DIR } });
  // With a listener, Node no longer ends on these signals by itself. The application is killed
  // instead, and the `finally` below isn't skipped.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => application.process.kill());
  try {
    const { controller } = application;
    // The rows have to be stored before the start, which is told nothing but the playlist's id.
    const start = { playlistId: storeRows(application.profile, (repositories) => storePlaylist(files, repositories)) };
    await controller.evaluate((asked) => window.playbackApi.start(asked), start);
    await controller.getByRole('button', { name: 'Return to full playback view' }).first().click();
    await controller.evaluate(() => window.playbackApi.play());
    console.log(`Playing ${files.map(({ path }) => basename(path)).join(', ')}. Close the window to end.`);
    await application.ended();
  } finally {
    await application.stop();
  }
}

function storePlaylist(files: readonly OwnMedia[], repositories: Repositories): string {
  const { playlists } = repositories;
  const { id: playlistId } = playlists.create({ title: 'Trial' });
  for (const file of files) {
    const document = documentForFile(addOwnMedia(repositories, file), file.mediaType);
    // Only a picture gets a fixed time, 5 seconds here; sounds and videos keep the document as
    // documentForFile made it.
    const isPicture = file.mediaType === 'image';
    const timing = { policy: 'fixed', seconds: PICTURE_SECONDS };
    playlists.addSlide({ playlistId, layers: isPicture ? { ...document, timing } : document });
  }
  return playlistId;
}
