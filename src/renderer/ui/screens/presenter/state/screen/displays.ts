/*
 * Keeps the list of displays and the output's choice in the state, and moves a running playlist to
 * other windows when the choice changes how it is shown. Each action that changes something first
 * has it stored or accepted by the main process, then goes through followMode, which reads the
 * displays anew and compares the mode in use with the next one. Only a difference between the two
 * restarts the playlist, in silence and at its present place.
 */
import { OUTPUT_NOT_SET, PLAY_AGAIN_TO_PRESENT } from '../../../../../../shared/customer-copy/playback';
import { PLAYBACK_REFUSAL_COPY } from '../../../../../../shared/customer-copy/playlists';
import type { DisplayInfo } from '../../../../../../shared/ipc/shell';
import { showToast } from '../../../../window/toasts/toasts';
import { latest } from '../../../../window/tools/latest';
import type { StoreContext } from '../context';
import { isSingleSession, playlistIdOf } from '../selectors';
import type { InSilence } from '../start-and-end/exit';

/** Where the service is shown. */
export interface DisplayActions {
  refreshDisplays(): Promise<void>;
  setOutputDisplay(id: number): Promise<void>;
  /** The output's display doesn't come back. */
  carryOnWithoutOutput(): Promise<void>;
  toggleForceDualOutput(): Promise<void>;
  /** The settings have changed by which displays are chosen. */
  reapplyDisplayMode(): Promise<void>;
}

export interface DisplayParts {
  readonly inSilence: InSilence;
}

const FORCE_DUAL_KEY = 'playback.forceDualOutput';

export function createDisplays(context: StoreContext, { inSilence }: DisplayParts): DisplayActions {
  const { api, get, set, call, log } = context;
  const ask = latest();

  async function refreshDisplays(): Promise<void> {
    // Asked before the read and checked after it, so that an answer which is no longer wanted
    // can't overwrite the state. A failed read leaves the displays as they were.
    const isOpen = ask();
    const read = await Promise.all([api.displays.getAll(), api.displays.getConflict()]).catch(() => null);
    if (!read || !isOpen()) return;
    const [displays, displayConflict] = read;
    set({ displays, displayConflict, outputDisplayId: selectedDisplayId(displays, displayConflict.selectedId) });
  }

  /**
   * A running playlist begins again on other windows, where it stands: the sound can't move from one window to another in the
   * middle of a song. A start that is refused leaves it as it is.
   */
  async function followMode(only?: 'dual' | 'single'): Promise<void> {
    // The next mode has to be read after the change that led here; the conflict held until now may
    // still tell the old one.
    await refreshDisplays();
    const { snapshot, currentSlide, displayConflict, output } = get();
    const playlistId = playlistIdOf(get());
    // An output that isn't known yet counts as dual; only one that is known to be closed means
    // single.
    const from = output?.open === false ? 'single' : 'dual';
    const to = displayConflict?.nextPlayMode ?? from;
    // `only` lets a change through in one direction: choosing an output while the playlist runs on
    // a single window may restart it as dual, but never takes a dual one back to single.
    if (!snapshot || to === from || (only && to !== only)) return;
    // A single item isn't restarted. It has no playlist id, so the next line ends the matter after
    // the toast.
    if (to === 'dual' && isSingleSession(get())) showToast('info', PLAY_AGAIN_TO_PRESENT);
    if (!playlistId) return;
    // Taken before the restart, since the snapshot may have changed by the time isPlaying is
    // needed below: a service that was paused isn't set playing.
    const { currentIndex: index, isPlaying, mediaCurrentTimeSec } = snapshot;
    log.event('playback.display.mode-restart', { from, to, index });
    const resumeAt = {
      index,
      seconds: mediaCurrentTimeSec ?? 0,
      ...(currentSlide && { slideId: currentSlide.id }),
    };
    const answer = await inSilence(() => call(() => api.playback.start({ playlistId, confirmed: true, resumeAt })));
    if (!answer) return;
    if (!('success' in answer) || !answer.success) {
      set({ error: 'error' in answer ? answer.error : PLAYBACK_REFUSAL_COPY.cannotPlay });
    } else if (isPlaying) await call(api.playback.play);
  }

  return {
    refreshDisplays,
    async setOutputDisplay(id) {
      // A call that fails is treated as a refusal without a reason, and gets the general message.
      const answer = await api.displays.setOutput(id).catch(() => ({ success: false }));
      if (!answer.success) {
        set({ error: ('error' in answer && answer.error) || OUTPUT_NOT_SET });
        return;
      }
      set({ outputDisplayId: id, error: null });
      await followMode('dual');
    },
    carryOnWithoutOutput: () => followMode('single'),
    async toggleForceDualOutput() {
      // With no conflict read yet, it counts as not forced, so the first press forces it.
      const forced = get().displayConflict?.forceDualOutput ?? false;
      const isStored = await api.store.set(FORCE_DUAL_KEY, !forced).then(
        () => true,
        () => false,
      );
      if (isStored) await followMode();
    },
    reapplyDisplayMode: () => followMode(),
  };
}

/** A display that has just gone must not leave the picker blank. */
function selectedDisplayId(displays: readonly DisplayInfo[], chosen: number | null): number | null {
  // With displays 1 and 2 and a chosen 3, the picker shows 1; with no displays at all, null.
  return (displays.find(({ id }) => id === chosen) ?? displays[0])?.id ?? null;
}
