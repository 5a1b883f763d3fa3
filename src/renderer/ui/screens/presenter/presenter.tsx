import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { type Log, reasonOf } from '../../../../shared/log';
import { ErrorBoundary } from '../../kit/error-boundary';
import { displayModePort } from '../../window/ports/display-mode-port';
import { singlePlayPort } from '../../window/ports/single-play-port';
import { previewGate } from '../../window/previews/preview-gate';
import { useRendererLog } from '../../window/renderer-log';
import { type ShellApi, useShellApi } from '../../window/shell-api';
import { useShellStore, useShellStoreApi } from '../../window/shell-store';
import type { ShellStore } from '../../window/state/shell-store';
import { bindMediaSession } from './state/controls/media-session';
import { PlaybackProvider } from './state/playback-context';
import { createPlaybackStore, type PlaybackStore } from './state/playback-store';
import { keepSeat } from './state/screen/seat';
import {
  isSessionActive,
  isSongEditPreviewSession,
  selectHasMinimise,
  selectOperatorOverlaysHidden,
  selectStageIsAudience,
} from './state/selectors';
import { landingOf } from './state/start-and-end/exit';
import { ControllerView } from './views/controller-view';
import { MiniPlayerSlot } from './views/mini-player/mini-player-slot';
import { PlaybackErrorPanel } from './views/playback-error-panel';
import { Questions } from './views/questions';
import { VolumeHud } from './views/transport/volume-hud';
import { useKeys } from './views/use-keys';

/**
 * The live presenter. It stays as long as a service runs, whatever screen is on show: its stage sounds. So it has one element,
 * which only changes its name; another one would make the browser build the stage anew, and the room hear a gap.
 */
export function Presenter() {
  const api = useShellApi();
  const shell = useShellStoreApi();
  const log = useRendererLog();
  const [store] = useState(() => createPlaybackStore({ api, shell, log }));
  const onView = useShellStore((state) => state.view === 'playback');
  const isPending = useShellStore((state) => state.singleRequestSource !== null);
  const isActive = useStore(store, isSessionActive);
  const stageIsAudience = useStore(store, selectStageIsAudience);

  useEffect(() => keepSeat(store, localStorage), [store]);
  useEffect(() => store.start(), [store]);
  usePorts(store);
  useKeys(store);
  useEffect(
    () => bindMediaSession(store, { brand: api.tenant.config?.brand.displayName ?? '' }),
    [store, api.tenant.config],
  );
  useViewChanges(store, onView, isActive);
  useTitleBarCover(store, onView && isActive, isPending);
  useAudience(store);

  const fallback = (
    <PlaybackErrorPanel
      stageIsAudience={stageIsAudience}
      onStop={() => crashStop(store, { api, shell, log })}
      onReload={() => location.reload()}
    />
  );
  return (
    <PlaybackProvider store={store} pendingSingle={isPending}>
      <ErrorBoundary tag="playback.boundary.caught" log={log} fallback={fallback}>
        <div
          {...(onView ? { id: 'playbackView' } : { inert: true, 'aria-hidden': true })}
          className={onView ? 'content-view qx-playback-view' : 'qx-playback-view qx-presenter-collapsed'}
        >
          <ControllerView />
        </div>
        {isActive && <MiniPlayerSlot onView={onView} />}
      </ErrorBoundary>
      <Questions />
      <VolumeHud />
    </PlaybackProvider>
  );
}

/** How other screens reach a presenter that they don't know. */
function usePorts(store: PlaybackStore): void {
  const shell = useShellStoreApi();
  useEffect(() => {
    const stops = [
      singlePlayPort.register(store.requestSingle),
      previewGate.register(store.requestPreview),
      displayModePort.register(store.reapplyDisplayMode),
      // A press on what is on show already would close it.
      shell.getState().registerViewReset('playback', () => undefined),
      shell.getState().registerPanelCloser('playback', store.minimise),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [store, shell]);
}

/** Off the presenter, a service goes on in the mini player; the Song Editor's preview ends, since its editor waits. */
function useViewChanges(store: PlaybackStore, onView: boolean, isActive: boolean): void {
  const wasOnView = useRef(onView);
  useEffect(() => {
    const hasLeft = wasOnView.current && !onView;
    wasOnView.current = onView;
    if (!isActive) return;
    if (hasLeft && isSongEditPreviewSession(store.getState())) void store.exitPlayback({ fade: true });
    else store.setMini(!onView);
  }, [store, onView, isActive]);
}

/** Only where the presenter has a way back of its own. */
function useTitleBarCover(store: PlaybackStore, isShown: boolean, isPending: boolean): void {
  const shell = useShellStoreApi();
  const hasMinimise = useStore(store, selectHasMinimise(isPending));
  const isLocked = useStore(store, (state) => state.lockedMessage !== null);
  const covers = isShown && hasMinimise && !isLocked;
  useEffect(() => {
    shell.getState().setPresenterCoversTitleBar(covers);
    return () => shell.getState().setPresenterCoversTitleBar(false);
  }, [shell, covers]);
}

/** While the congregation watches this window, the frame keeps quiet. */
function useAudience(store: PlaybackStore): void {
  const shell = useShellStoreApi();
  const isSeen = useStore(store, selectOperatorOverlaysHidden);
  useEffect(() => {
    shell.getState().setSeenByRoom(isSeen);
    return () => shell.getState().setSeenByRoom(false);
  }, [shell, isSeen]);
}

/**
 * Ends the service where the presenter can't be drawn, by nothing of the store's own. Each step is sent before the press has
 * been handled.
 */
function crashStop(
  store: PlaybackStore,
  { api, shell, log }: { readonly api: ShellApi; readonly shell: ShellStore; readonly log: Log },
): void {
  const land = readLanding(store, shell, log);
  if (shell.getState().playbackMode) {
    try {
      shell.getState().setPlaybackMode(false);
      void api.window.setFullscreen(false);
    } catch (failure) {
      log.warn('playback.crash-stop.chrome-refused', { reason: reasonOf(failure) });
    }
  }
  api.playback.stop().catch(() => undefined);
  land();
}

function readLanding(store: PlaybackStore, shell: ShellStore, log: Log): () => void {
  try {
    return landingOf(store.getState(), shell);
  } catch (failure) {
    log.warn('playback.crash-stop.state-unreadable', { reason: reasonOf(failure) });
    return landingOf(null, shell);
  }
}
