import { PLAYBACK_REFUSAL_COPY } from '../../../shared/customer-copy/playlists';
import type { Done, OneSlideStartAnswer, Refusal, SessionAnswer } from '../../../shared/ipc/playback';
import type { PlaybackSession } from '../session/session';

export const DONE: Done = { success: true };
export const NO_SESSION: Refusal = refused(PLAYBACK_REFUSAL_COPY.nothingOnAir);

export function refused(error: string): Refusal {
  return { success: false, error };
}

/** Why the session can't start an item. A window acts on `reason`; the words are the operator's. */
const REFUSALS = {
  'file-unavailable': { ...refused(PLAYBACK_REFUSAL_COPY.fileUnavailable), reason: 'file_unavailable' },
} as const satisfies Record<string, OneSlideStartAnswer>;

export function refusalAnswer(refusal: keyof typeof REFUSALS): OneSlideStartAnswer {
  return REFUSALS[refusal];
}

/** Acts only on a running session: without one nothing would happen, and the operator would be told that it had. */
export function onAirOnly(session: Pick<PlaybackSession, 'getState'>) {
  return <Args extends readonly unknown[]>(act: (...args: Args) => void) =>
    (...args: Args): SessionAnswer => {
      if (!session.getState().isActive) return NO_SESSION;
      act(...args);
      return DONE;
    };
}
