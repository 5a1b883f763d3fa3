import type { MediaKey } from '../../../shared/ipc/playback-reports';
import { attempt } from '../../../shared/values/attempt';

const MEDIA_KEY_ACTIONS = [
  ['play', 'play'],
  ['pause', 'pause'],
  ['nexttrack', 'next'],
  ['previoustrack', 'previous'],
] as const satisfies [MediaSessionAction, MediaKey][];

/**
 * Takes the keyboard's media keys to the session. The system gives them to the window that sounded last, and would
 * otherwise stop only this window's media. What is playing is the controller's to tell the system.
 */
export function installOutputMediaKeys(
  session: Pick<MediaSession, 'setActionHandler'>,
  dispatch: (key: MediaKey) => void,
): void {
  for (const [action, key] of MEDIA_KEY_ACTIONS) {
    // A system without one of the keys refuses it.
    attempt(() => session.setActionHandler(action, () => dispatch(key)), undefined);
  }
}
