/*
 * Runs the whole main process in a temporary profile and checks that a slide stored while its song
 * was still downloading becomes the song later, whether it is pasted, duplicated or reverted. The
 * test speaks to the process through the controller's channels, but changes the file's row and
 * lands the pack by itself, so the process has to find the song without being told of it.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import type { LegacyPlaylistRow, LegacySlideRow } from '../../../../shared/playlists/playlist-rows';
import { NEW_DB_FILENAME } from '../../../../shared/profile-names';
import { createLandingDisk } from '../../../host/disk/package-disk';
import { createPackLanding } from '../../../song-packages/landing/land-packs';
import { standardEntries, zipOf } from '../../../song-packages/testing/pack';
import { launchSignedIn } from '../testing/launch-with';

test('slides that were stored while their song was on its way are the song, whichever way they come back', async () => {
  const { shell, profile } = await launchSignedIn();
  const ask = <Answer>(channel: string, ...args: unknown[]) =>
    shell.messages.invoke('controller', channel, ...args) as Promise<Answer>;
  // Slides without a song, such as the background slide, drop out. A null that is left is a song
  // slide whose title isn't known yet.
  const titles = async (playlistId: string) => {
    const { slides } = await ask<{ slides: LegacySlideRow[] }>('pl:get-with-slides', playlistId);
    return slides.flatMap(({ song }) => (song ? [song.title] : []));
  };
  // Opened only after the launch, which has made the files table in this new profile.
  const database = new Database(join(profile, NEW_DB_FILENAME));
  const folder = join(profile, 'harbour');
  database
    .prepare(`INSERT INTO files (file_id, product_id, filename, media_type, access_type, status, local_path)
      VALUES ('harbour', 'item', 'harbour-standard.zip', 'multitrack', 'store', 'paused', ?)`)
    .run(folder);
  const { id } = await ask<LegacyPlaylistRow>('pl:create', { title: 'Sunday' });
  await ask('pl:add-background-slide', { playlistId: id, data: { color: '#102030' } });
  const slide = await ask<LegacySlideRow>('pl:add-slide', { playlistId: id, fileId: 'harbour' });
  // Copied before the pack lands, so pasting it has to look the song up anew.
  const copied = await ask('pl:get-slide-clipboard-data', slide.id);
  expect(await ask('playback:start', { playlistId: id })).toMatchObject({ success: true });
  expect(await titles(id)).toEqual([null]);

  // As if another computer had it: no landing tells of it here.
  const pack = join(profile, 'harbour-standard.zip');
  writeFileSync(pack, zipOf(standardEntries()));
  await createPackLanding(createLandingDisk()).landStandard(pack, folder);
  // Set once the unpacked song lies in the folder that the row names.
  database.exec("UPDATE files SET status = 'completed'");
  database.close();
  const { id: evening } = await ask<LegacyPlaylistRow>('pl:create', { title: 'Evening' });
  await ask('pl:paste-slide', { targetPlaylistId: evening, clipboardSlide: copied });
  const { id: copy } = await ask<LegacyPlaylistRow>('pl:duplicate', id, {});
  expect(await ask('playback:revert-to-snapshot')).toEqual({ success: true });
  for (const playlistId of [evening, copy, id]) expect(await titles(playlistId)).toEqual(['Morning Harbour']);
});
