import { expect, it, vi } from 'vitest';
import { openDownloads } from '../testing/open-downloads';

function openAliases() {
  const state = { isServiceActive: false };
  const downloads = openDownloads({ isServiceActive: () => state.isServiceActive });
  const moved = vi.spyOn(downloads.ports, 'moveToNewFiles');
  return {
    ...downloads,
    state,
    applied: () => moved.mock.calls.map(([aliases]) => aliases),
    apply: (map: unknown) => downloads.manager.aliases.apply(map, { source: 'test' }),
  };
}

it('what is being fetched is fetched in its new version, and whoever waits for the one gets the other', async () => {
  const downloads = openAliases();
  downloads.hold('a');
  await downloads.queue('a');
  const waiting = downloads.manager.waitForDownload('a');
  expect(downloads.apply({ a: 'b', '': 'x', d: 7, e: 'e' })).toMatchObject({ applied: 1 });
  expect(await waiting).toEqual({ success: true, fileId: 'b' });
  expect(downloads.text(downloads.row('b').localPath)).toBe('b');
  expect([downloads.statuses(), downloads.applied()]).toEqual([{ b: 'completed' }, [{ a: 'b' }]]);
  expect(downloads.apply([])).toBeNull();
});

it('a service keeps the files that it plays, and takes over only what is not here', async () => {
  const downloads = openAliases();
  await downloads.queue('a');
  downloads.state.isServiceActive = true;
  expect(downloads.apply({ a: 'b' })).toBeNull();
  expect(downloads.apply({ a: 'b', x: 'y' })).toMatchObject({ applied: 0 });
  expect(downloads.applied()).toEqual([{ x: 'y' }]);
  downloads.state.isServiceActive = false;
  expect(downloads.apply({ a: 'b' })).toMatchObject({ applied: 1 });
  expect(downloads.row('b')).toMatchObject({ status: 'completed', needsRefresh: 1 });
});
