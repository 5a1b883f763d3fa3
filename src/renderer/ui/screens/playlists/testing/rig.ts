/*
 * Builds a playlists store for tests over a fake bridge and a shell of mocks, with the real
 * startAndPresent in between. What a test passes in decides what the bridge answers, and what the
 * store does can be read back from the bridge's calls, the shell's mocks and the toasts.
 */
import { vi } from 'vitest';
import { createRecordingLog } from '../../../../../shared/testing/recording-log';
import { type Answers, createTestBridge } from '../../../testing/test-bridge';
import { startAndPresent } from '../../../window/playback/start-and-present';
import { toasts } from '../../../window/toasts/toasts';
import { createPlaylistsStore } from '../state/playlists-store';
import { playlistAnswers, type StoredPlaylists } from './stored-playlists';

export const FLAGS = { keyTempoPillsEnabled: true, splitTrackMixerEnabled: false, vocalControlsEnabled: true };

/** The store over playlists that a test stores, and a shell that notes what it is told. */
export function createRig(stored: StoredPlaylists = {}, answers: Answers = {}) {
  // A test's own answers come last and so win over the stored ones of the same channel.
  const bridge = createTestBridge({ answers: { ...playlistAnswers(stored), ...answers } });
  const shell = {
    showOffcanvas: vi.fn(),
    hideOffcanvas: vi.fn(),
    navigateTo: vi.fn(),
    setSingleRequestSource: vi.fn(),
    requestSignIn: vi.fn(),
  };
  // The toasts are shared by the whole module, so those of an earlier test would show up in
  // told(). The true replaces the list instead of merging into it.
  toasts.setState([], true);
  const log = createRecordingLog();
  return {
    bridge,
    shell,
    log,
    stored,
    store: createPlaylistsStore({ api: bridge.api, shell, log, startAndPresent, musicIssue: () => null }, FLAGS),
    told: () => toasts.getState().map(({ message }) => message),
  };
}
