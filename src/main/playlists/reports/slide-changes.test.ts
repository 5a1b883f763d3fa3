/*
 * Checks that reports and stored log lines both wait for the outermost transaction, and that those
 * of an undone inner one are dropped. The rig's transactions nest, and its log keeps what is
 * written, so the order of the lines can be compared.
 */
import { expect, it } from 'vitest';
import { createPlaylistRig } from '../testing/playlist-rig';
import { createSlideReports, type SlidesChange } from './slide-changes';
import { createStoredLog } from './stored-log';

it('tells of a change once it is stored for good, and never of one that was undone', () => {
  const { transact, afterCommit, log } = createPlaylistRig();
  const heard: SlidesChange[] = [];
  const fails = () => {
    throw new Error('no pads');
  };
  const report = createSlideReports([fails, (change) => heard.push(change)], { afterCommit, log });
  const stored = createStoredLog(log, afterCommit);
  const change = (playlistId: string) => ({ kind: 'slide-added', playlistId }) as const;

  transact(() => {
    transact(() => report(change('kept')));
    stored.event('cloud.delete.ok', { serverId: 'kept' });
    const undone = () =>
      transact(() => {
        report(change('undone'));
        stored.event('cloud.delete.ok', { serverId: 'undone' });
        throw new Error('full');
      });
    expect(undone).toThrow('full');
    // The first inner transaction has ended, yet nothing is heard while the outer one runs.
    expect([heard, log.lines]).toEqual([[], []]);
  });
  expect(heard).toEqual([change('kept')]);
  // The failing listener comes first, so its warning precedes the stored line, which was queued
  // after the report.
  expect(log.lines.map(({ name }) => name)).toEqual(['playlists.slides-changed.listener-failed', 'cloud.delete.ok']);
});
