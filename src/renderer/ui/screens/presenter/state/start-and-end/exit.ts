import { reasonOf } from '../../../../../../shared/log';
import type { ShellState, ShellStore } from '../../../../window/state/shell-store';
import { latest } from '../../../../window/tools/latest';
import type { StoreContext } from '../context';
import { playlistPayload } from '../selectors';
import type { PlaybackState } from '../state';
import type { SlideSession } from './slide-session';

export interface ExitOptions {
  /** Picture and sound fade to black first. */
  readonly fade?: boolean;
  /** Only so that something else can play: the operator stays where they are. */
  readonly skipNavigation?: boolean;
}

export interface ExitActions {
  exitPlayback(options?: ExitOptions): Promise<void>;
}

/** Does what would click in the room once the stage that it hears is silent. */
export type InSilence = <Answer>(act: () => Promise<Answer>) => Promise<Answer>;

export interface ExitParts {
  readonly slideSession: SlideSession;
  readonly inSilence: InSilence;
  readonly leavePresentation: () => void;
  readonly sessionEnded: () => void;
}

/**
 * Takes the service off the air. However many exits overlap, there is one fade, one stop and one landing, and an older exit
 * never stops what has been started since.
 */
export function createExit(context: StoreContext, parts: ExitParts): ExitActions {
  const { api, shell, get, call, log } = context;
  const { slideSession, inSilence, leavePresentation, sessionEnded } = parts;
  const begin = latest();
  let fading: Promise<void> | null = null;

  async function exit({ fade = false, skipNavigation = false }: ExitOptions): Promise<void> {
    const isLatest = begin();
    const leftId = get().snapshot?.sessionId;
    const land = landingOf(get(), shell);

    function givesWay(reason: string): boolean {
      const nowId = get().snapshot?.sessionId;
      if (isLatest() && (!nowId || nowId === leftId)) return false;
      log.event('playback.exit.superseded', { reason: isLatest() ? reason : `${reason}:later-exit` });
      return true;
    }

    slideSession.report();
    if (fade) {
      await api.playback.fadeOut().catch((failure) => {
        log.warn('playback.exit.fade-failed', { reason: reasonOf(failure) });
      });
      if (givesWay('session-adopted-during-fade')) return;
    }
    const hasStopped = await inSilence(async () => {
      if (givesWay('session-adopted-during-mute')) return false;
      leavePresentation();
      await call(api.playback.stop);
      return !givesWay('session-adopted-during-stop');
    });
    if (!hasStopped) return;
    sessionEnded();
    if (!skipNavigation) land();
  }

  return {
    exitPlayback(options = {}) {
      if (!options.fade) return exit(options);
      // A second press during the fade means the same exit.
      fading ??= exit(options).finally(() => {
        fading = null;
      });
      return fading;
    },
  };
}

/**
 * Where the operator comes out: on the screen that an item was played from, or on the playlist that was. It is read before
 * the stop, since nothing tells it afterwards. Who has gone elsewhere meanwhile stays there.
 */
export function landingOf(state: PlaybackState | null, shell: ShellStore): () => void {
  const goThere = wayOutOf(state, shell);
  return () => {
    if (shell.getState().view === 'playback') goThere();
    // Only now: until then it keeps the screen that is gone back to as it was.
    shell.getState().setSingleRequestSource(null);
  };
}

/** Without an end: the service plays on in the mini player. */
export function wayOutOf(state: PlaybackState | null, shell: ShellStore): () => void {
  const { singleRequestSource: source } = shell.getState();
  const origin: ShellState['singleRequestSource'] = state?.snapshot?.sessionTag === 'playlist' ? null : source;
  const payload = state ? playlistPayload(state) : undefined;
  return () => shell.getState().navigateTo(origin ?? 'playlists', origin ? undefined : payload);
}
