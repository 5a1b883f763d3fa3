import { useEffect } from 'react';
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import type { MenuAction } from '../../../../shared/ipc/shell';
import { createRendererLog } from '../../log/renderer-log';
import { sessionState } from '../../window/playback/session-state';
import { useShellApi } from '../../window/shell-api';
import { useShellStoreApi } from '../../window/shell-store';
import type { ShellStore, ViewName } from '../../window/state/shell-store';
import { readThenFollow } from '../../window/tools/read-then-follow';
import { keepKeyboardPlace } from '../../window/top/keyboard-place';
import { leaveDialogs } from '../../window/top/open-dialogs';
import { createAudioWarmup } from './audio-warmup';
import { guardDoublePresses } from './double-press-guard';

/** Starts what the whole window needs, and tells the frame's store what the main process tells. */
export function useShellApiBridge(): void {
  const api = useShellApi();
  const store = useShellStoreApi();
  useEffect(() => {
    const warmup = createAudioWarmup({ log: createRendererLog(api) });
    // The first frame doesn't wait for it.
    const arming = requestIdleCallback(warmup.arm);
    const stopFollowing = followMain(api, store);
    const stopGuarding = guardDoublePresses(store);
    const stopKeeping = keepKeyboardPlace();
    return () => {
      stopFollowing();
      stopGuarding();
      stopKeeping();
      cancelIdleCallback(arming);
      warmup.disarm();
    };
  }, [api, store]);
}

function followMain({ on, update, playback }: CorvaneAPI, store: ShellStore): () => void {
  const shell = store.getState();

  function act(action: MenuAction): void {
    // The menu's keys reach the page under a dialog, too. A question gives way; whatever else is open stays.
    if (!leaveDialogs()) return;
    if (action.action === 'navigate' && action.section) shell.navigateTo(action.section as ViewName);
    if (action.action === 'new-playlist') shell.navigateTo('playlists', { newPlaylist: true });
    if (action.action === 'sign-out') shell.requestSignOut();
  }

  const stops = [
    on('auth:session-expired', shell.requestReauth),
    on('auth:refresh-exhausted', shell.requestReauth),
    on('auth:tokens-updated', () => {
      shell.clearSessionExpired();
      shell.closeReauthModal();
    }),
    readThenFollow({
      read: update.getState,
      follow: (listener) => on('update:state-changed', listener),
      take: shell.setUpdateState,
    }),
    on('menu:action', act),
    on('deep-link', shell.dispatchDeepLink),
    // A window that was reloaded meets a service that may stand still, and then nothing is pushed.
    readThenFollow({
      read: async () => (await playback.getState())?.isActive === true,
      follow: (listener) =>
        on('playback:state-update', (last) => {
          sessionState.setState({ last });
          listener(last !== null);
        }),
      take: shell.setServiceRunning,
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
