/*
 * Takes the open playlist from a press to the presenter. It stores pending edits, checks the
 * slides, asks whether to go on despite issues and whether to replace another playlist on air, and
 * only then marks the playlist as played and hands over to startAndPresent with the callbacks for
 * starting, playing and showing. A "no" at either question ends the run before anything is marked
 * or started.
 */
import { reasonOf } from '../../../../../shared/log';
import { showToast } from '../../../window/toasts/toasts';
import { oneAtATime } from '../../../window/tools/one-at-a-time';
import { NOTICES, STOP_AND_START, unavailableSlides } from '../copy';
import { buildIssuesMessage } from '../facts/issues-message';
import type { StoreContext } from './context';

/** Plays the open playlist as it is stored, once the operator has agreed to whatever stands against it. */
export function createStartPlayback({ api, shell, startAndPresent, question, edits, data }: StoreContext) {
  const { playlists, playback } = api;

  async function isAccepted(playlistId: string): Promise<boolean> {
    // A check that fails holds no service back: the session leaves out what can't play.
    const checked = await playlists.validate({ playlistId, force: true }).catch(() => null);
    const issues = checked?.issues ?? [];
    return issues.length === 0 || question.ask(unavailableSlides(buildIssuesMessage(issues)));
  }

  return oneAtATime(async () => {
    // Read once, before the waits below, so that check, mark and start all concern the same
    // playlist even if another is opened meanwhile.
    const playlistId = data.getState().playlist?.id;
    if (!playlistId) return;
    // Comes before the check, which would otherwise judge slides without the latest edits.
    await edits.flush();
    if (!(await isAccepted(playlistId))) return;
    const ask = () => question.ask(STOP_AND_START);
    const { onAir } = data.getState();
    const replaces = onAir !== null && onAir.playlistId !== playlistId;
    if (replaces && !(await ask())) return;
    // A failure to note this must not keep the playlist from starting.
    await playlists.markPlayed(playlistId).catch(() => undefined);

    const { outcome, answer } = await startAndPresent({
      confirmed: replaces,
      ask,
      async start(confirmed) {
        // The key is left out unless confirmed. A rejected call becomes null, which below reads as
        // not started, with no error, and is told as "unknown".
        const started = await playback.start({ playlistId, ...(confirmed && { confirmed }) }).catch(() => null);
        return {
          started: started !== null && 'success' in started && started.success,
          needsConfirmation: started !== null && 'needsConfirmation' in started,
          error: started && 'error' in started ? started.error : null,
        };
      },
      async play() {
        shell.setSingleRequestSource(null);
        try {
          await playback.play();
          return true;
        } catch (failure) {
          // Told here, where the cause is known; the false only reports that playing failed.
          showToast('error', `${NOTICES.playFailed}${reasonOf(failure)}`);
          return false;
        }
      },
      present: () => shell.navigateTo('playback'),
    });
    if (outcome === 'refused') showToast('error', `${NOTICES.startFailed}${answer.error ?? 'unknown'}`);
  });
}
