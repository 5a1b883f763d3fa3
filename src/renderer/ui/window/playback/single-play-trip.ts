import { type SinglePlayPort, type SinglePlayRequest, singlePlayPort } from '../ports/single-play-port';
import type { ShellState, ShellStore } from '../state/shell-store';

/**
 * Plays one item from a screen. The presenter is on show at once, while it is still deciding; an item that it refuses takes the
 * operator back to where Play was pressed.
 */
export async function playSingleTrip(
  shell: ShellStore,
  source: NonNullable<ShellState['singleRequestSource']>,
  item: SinglePlayRequest,
  port: SinglePlayPort = singlePlayPort,
): Promise<boolean | 'superseded'> {
  const { view: origin, setSingleRequestSource, navigateTo } = shell.getState();
  setSingleRequestSource(source);
  navigateTo('playback');
  const answer = await port.request(item);
  if (answer === false) {
    // Who has gone elsewhere meanwhile stays there, and a view that is on show would start anew.
    if (shell.getState().view === 'playback') navigateTo(origin);
    if (shell.getState().singleRequestSource === source) setSingleRequestSource(null);
  }
  return answer;
}
