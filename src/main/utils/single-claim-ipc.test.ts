/*
 * Puts the single-claim registry in front of a pretend shell and looks at what gets through to it,
 * what is refused and what is logged.
 */
import { expect, it } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { createSingleClaimIpc } from './single-claim-ipc';

/** Message channels that, like the desktop shell's, take one answer each. */
function desktopChannels() {
  const claims = new Map<string, { answer: () => unknown; roles: readonly string[] }>();
  const claim = (channel: string, answer: () => unknown, roles: readonly string[]) => {
    // A second claim that got past the registry would throw here and fail the test.
    if (claims.has(channel)) throw new Error(`${channel} has an answer already`);
    claims.set(channel, { answer, roles });
  };
  return { claims, handle: claim, on: claim, handleSync: claim };
}

it('keeps the first claim of a channel, whatever kind the later ones are, and lists those', () => {
  const desktop = desktopChannels();
  const log = createRecordingLog();
  const { ipc, refused } = createSingleClaimIpc(desktop, log);
  ipc.handle('pl:get', () => 'first');
  ipc.handle('pl:get', () => 'second');
  ipc.on('pl:get', () => undefined);

  expect(desktop.claims.get('pl:get')?.answer()).toBe('first');
  // `refused` hands out a copy, so this pop leaves the registry's own record at two entries.
  refused().pop();
  expect(refused()).toEqual(['pl:get', 'pl:get']);
  const warning = { level: 'warn', name: 'composition.ipc.duplicate-claim', payload: { channel: 'pl:get' } };
  expect(log.lines).toEqual([warning, warning]);
});

// A channel that no surface holds gets an empty list, so it opens to no window.
it.each([
  ['store:get', ['controller']],
  ['playback:start-single', ['controller']],
  ['playback:play', ['controller', 'output']],
  ['diag:log', ['controller', 'output']],
  ['output:media-error', ['output']],
  ['no:row', []],
])('opens %s to the windows that hold it: %j', (channel, roles) => {
  const desktop = desktopChannels();
  // `handle` serves for every row here, since the roles depend on the channel alone.
  createSingleClaimIpc(desktop, createRecordingLog()).ipc.handle(channel, () => null);
  expect(desktop.claims.get(channel)?.roles).toEqual(roles);
});
