import { expect, it } from 'vitest';
import { openDownloads } from '../testing/open-downloads';
import { createFileAliases } from './file-aliases';

function openAliases() {
  const state = { isServiceActive: false };
  const applied: unknown[] = [];
  const downloads = openDownloads({ isServiceActive: () => state.isServiceActive }, (ports) => ({
    aliases: (steps) =>
      createFileAliases(
        {
          ...ports,
          applyToLibrary(aliases) {
            applied.push(aliases);
            const moved = Object.entries(aliases).filter(([oldId]) => ports.files.exists(oldId));
            downloads.database.db.transaction(() => {
              downloads.database.sqlite.pragma('defer_foreign_keys = ON');
              for (const [oldId, newId] of moved) {
                ports.files.relinkVariantsForAlias(oldId, newId);
                ports.files.renameForAlias(oldId, newId);
              }
            });
            return { applied: moved.length, merged: 0, slidesTouched: 0, playlistIds: ['list'], orphanedPaths: [] };
          },
        },
        steps,
      ),
  }));
  return {
    ...downloads,
    state,
    applied,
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
  expect([downloads.statuses(), downloads.applied]).toEqual([{ b: 'completed' }, [{ a: 'b' }]]);
  expect(downloads.apply([])).toBeNull();
});

it('a service keeps the files that it plays, and takes over only what is not here', async () => {
  const downloads = openAliases();
  await downloads.queue('a');
  downloads.state.isServiceActive = true;
  expect(downloads.apply({ a: 'b' })).toBeNull();
  expect(downloads.apply({ a: 'b', x: 'y' })).toMatchObject({ applied: 0 });
  expect(downloads.applied).toEqual([{ x: 'y' }]);
  downloads.state.isServiceActive = false;
  expect(downloads.apply({ a: 'b' })).toMatchObject({ applied: 1 });
  expect(downloads.row('b')).toMatchObject({ status: 'completed', needsRefresh: 1 });
});
