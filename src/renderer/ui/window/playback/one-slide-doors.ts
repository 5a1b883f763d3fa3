import type { OneSlideStartAnswer } from '../../../../shared/ipc/playback';
import { previewGate } from '../previews/preview-gate';
import type { ShellApi } from '../shell-api';
import type { ShellState, ShellStore } from '../state/shell-store';
import { type OneSlideStart, type StartResult, startAndPresent, startOneSlide } from './start-and-present';

type Source = NonNullable<ShellState['singleRequestSource']>;

export interface OneSlidePorts {
  readonly api: Pick<ShellApi, 'playback'>;
  readonly shell: ShellStore;
  /** Whether the playlist that plays may stop. */
  readonly ask: () => Promise<boolean>;
}

/** Plays a slide of a playlist on its own, as it is stored. */
export const playSlide = (slideId: string, { api, shell, ask }: OneSlidePorts): Promise<StartResult<OneSlideStart>> =>
  playFrom(shell, 'playlists', {
    start: (confirmed) => api.playback.startPreview({ slideId, ...(confirmed && { confirmed }) }),
    ask,
  });

/** Plays a saved arrangement on its own. */
export const playArrangement = (
  arrangementId: string,
  { api, shell, ask }: OneSlidePorts,
): Promise<StartResult<OneSlideStart>> =>
  playFrom(shell, 'downloads', {
    start: (confirmed) => api.playback.startArrangement({ arrangementId, ...(confirmed && { confirmed }) }),
    ask,
  });

/** Plays what the Song Editor holds. Null where it may not play now, or can't come back to where it was opened. */
export async function playSongEdit(
  start: () => Promise<OneSlideStartAnswer>,
  {
    shell,
    presenting,
  }: Pick<OneSlidePorts, 'shell'> & { /** The editor makes way. */ readonly presenting: () => void },
): Promise<StartResult<OneSlideStart> | null> {
  const { view } = shell.getState();
  if (view !== 'store' && view !== 'downloads' && view !== 'playlists') return null;
  if (!(await previewGate.request())) return null;
  return playFrom(shell, view, { start, confirmed: true, presenting });
}

/** The screen that Play was pressed on stays mounted meanwhile: the operator comes back to it. */
async function playFrom(
  shell: ShellStore,
  source: Source,
  {
    start,
    presenting,
    ...door
  }: {
    readonly start: (confirmed: boolean) => Promise<OneSlideStartAnswer>;
    readonly ask?: () => Promise<boolean>;
    readonly confirmed?: boolean;
    readonly presenting?: () => void;
  },
): Promise<StartResult<OneSlideStart>> {
  const { setSingleRequestSource, navigateTo } = shell.getState();
  setSingleRequestSource(source);
  const result = await startAndPresent({
    ...door,
    start: (confirmed) => startOneSlide(() => start(confirmed)),
    present() {
      presenting?.();
      navigateTo('playback');
    },
  });
  // A later play may have taken it over.
  if (result.outcome !== 'started' && shell.getState().singleRequestSource === source) setSingleRequestSource(null);
  return result;
}
