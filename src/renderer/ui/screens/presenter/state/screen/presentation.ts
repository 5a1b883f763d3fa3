import type { StoreContext } from '../context';
import { isSessionActive, isSingleSession, isSongEditPreviewSession, selectEndAsks } from '../selectors';
import { type ExitActions, landingOf, wayOutOf } from '../start-and-end/exit';

/** How much of the window the service has, and the ways out of it. */
export interface PresentationActions {
  enterPresentation(): void;
  exitPresentation(): void;
  togglePresentation(): void;
  /** The window's own full screen, where the picture is shown elsewhere. */
  toggleWindowFullscreen(): Promise<void>;
  /** Another screen is on show, or the presenter again. */
  setMini(mini: boolean): void;
  returnToFull(): void;
  /** The cross of the mini player: a playlist is never ended by it. */
  miniClose(): void;
  /** Back to where Play was pressed; the service plays on. */
  minimise(): void;
  /** Ends the service, or asks first. */
  requestExit(): void;
  answerEndPlaylist(yes: boolean): void;
}

export function createPresentation(context: StoreContext, { exitPlayback }: ExitActions): PresentationActions {
  const { api, shell, get, set, call } = context;
  const endWithFade = () => void exitPlayback({ fade: true });

  function present(on: boolean): void {
    set({ mode: on ? 'presentation' : 'controller' });
    shell.getState().setPlaybackMode(on);
    void call(() => api.window.setFullscreen(on));
  }

  function returnToFull(): void {
    if (shell.getState().view !== 'playback') shell.getState().navigateTo('playback');
  }

  return {
    enterPresentation: () => present(true),
    exitPresentation: () => present(false),
    togglePresentation: () => present(get().mode !== 'presentation'),
    async toggleWindowFullscreen() {
      const on = !(await api.window.isFullscreen());
      await api.window.setFullscreen(on);
      shell.getState().setPlaybackMode(on);
    },
    setMini(mini) {
      if (mini && get().mode === 'presentation') present(false);
      set({ mini });
      shell.getState().setHasMiniPlayback(mini && isSessionActive(get()));
    },
    returnToFull,
    miniClose() {
      if (isSingleSession(get())) endWithFade();
      else if (isSessionActive(get())) returnToFull();
    },
    minimise() {
      if (isSongEditPreviewSession(get())) endWithFade();
      else if (isSessionActive(get())) wayOutOf(get(), shell)();
      // Nothing has come to play.
      else landingOf(get(), shell)();
    },
    requestExit() {
      if (selectEndAsks(get())) set({ endPlaylistAsked: true });
      else endWithFade();
    },
    answerEndPlaylist(yes) {
      if (!get().endPlaylistAsked) return;
      set({ endPlaylistAsked: false });
      if (yes) endWithFade();
    },
  };
}
