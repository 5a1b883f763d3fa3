/*
 * Applies replacements of files to downloads from the shared test set-up, with a switch that says
 * whether a service is running. The tests check which rows move and what a waiting caller is told.
 */
import { expect, it } from 'vitest';
import { openDownloads } from '../testing/open-downloads';

function openAliases() {
  const state = { isServiceActive: false };
  const downloads = openDownloads({ isServiceActive: () => state.isServiceActive });
  return {
    ...downloads,
    state,
    apply: (map: unknown) => downloads.manager.aliases.apply(map, { source: 'test' }),
  };
}

it('what is being fetched is fetched in its new version, and whoever waits for the one gets the other', async () => {
  const downloads = openAliases();
  downloads.hold('a');
  await downloads.queue('a');
  const waiting = downloads.manager.waitForDownload('a');
  expect(await downloads.apply({ a: 'b' })).toMatchObject({ applied: 1 });
  expect(await waiting).toEqual({ success: true, fileId: 'b' });
  expect(downloads.text(downloads.row('b').localPath)).toBe('b');
  expect(downloads.statuses()).toEqual({ b: 'completed' });
  expect(await downloads.apply([])).toBeNull();
});

it('a service keeps the files that it plays, and takes over only what is not here', async () => {
  const downloads = openAliases();
  await downloads.queue('a', 'b');
  // Not awaited, so the switch is thrown midway: 'a' has had its turn, while 'b' is judged with
  // the service running and stays.
  const applied = downloads.apply({ a: 'a2', b: 'b2' });
  // It begins while the first file is moved.
  downloads.state.isServiceActive = true;
  expect(await applied).toMatchObject({ applied: 1 });
  expect(await downloads.apply({ b: 'b2' })).toBeNull();
  // 'x' has no download, so nothing is applied, but it isn't played either. The answer is
  // therefore a summary with 0 and not null.
  expect(await downloads.apply({ b: 'b2', x: 'y' })).toMatchObject({ applied: 0 });
  expect(downloads.statuses()).toEqual({ a2: 'completed', b: 'completed' });
  downloads.state.isServiceActive = false;
  expect(await downloads.apply({ b: 'b2' })).toMatchObject({ applied: 1 });
  expect(downloads.row('b2')).toMatchObject({ status: 'completed', needsRefresh: 1 });
});
