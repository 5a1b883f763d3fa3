/*
 * Reads the operator's stored choices into the state, and stores the two that are made on this
 * screen itself. Those two show at once and are written afterwards, without waiting. Each has its
 * own `latest`, so that a choice made during a refresh closes that reading without holding up the
 * other values.
 */
import { readSpaceBar, readUpDownArrows } from '../../../../../../shared/settings/keyboard';
import { SPLIT_TRACK_MIXER_PLUGIN_ID } from '../../../../../../shared/tenant/plugins';
import { latest } from '../../../../window/tools/latest';
import { hasPlugin, type StoreContext } from '../context';

/** What the operator has chosen for this screen. */
export interface PreferenceActions {
  refreshPreferences(): Promise<void>;
  dismissStripTapHint(): void;
  setUpNextCompact(compact: boolean): void;
}

const KEYS = {
  spaceBar: 'keyboard.spaceBarBehavior',
  upDownArrows: 'keyboard.upDownArrowBehavior',
  // Renamed, it would show the hint again to everybody who has closed it.
  tapHint: 'strip.tapHintDismissed',
  upNext: 'presenter.upNextCompact',
  vocals: 'audio.vocalControlsEnabled',
} as const;

export function createPreferences({ api, get, set }: StoreContext): PreferenceActions {
  const askTapHint = latest();
  const askUpNext = latest();
  // A write that fails is passed over: the choice still holds in this window's state.
  const store = (key: string, value: boolean) => void api.store.set(key, value).catch(() => undefined);
  /** What was never stored is a choice, too; null where it can't be read. */
  const read = (key: string) =>
    api.store.get(key).then(
      (value) => ({ value }),
      () => null,
    );

  return {
    async refreshPreferences() {
      const [isHintOpen, isUpNextOpen] = [askTapHint(), askUpNext()];
      // The names follow the order of KEYS; an entry added or moved there has to move here too.
      const [spaceBar, upDownArrows, tapHint, upNext, vocals] = await Promise.all(Object.values(KEYS).map(read));
      // A key never stored reads as false for the hint and the compact list, but leaves vocals on
      // where the plugin is there. If the hint or the list can't be read, its held value stays.
      set({
        spaceBarBehaviour: readSpaceBar(spaceBar?.value),
        upDownArrowBehaviour: readUpDownArrows(upDownArrows?.value),
        vocalControlsEnabled: hasPlugin(api, SPLIT_TRACK_MIXER_PLUGIN_ID) && vocals?.value !== false,
        ...(isHintOpen() && tapHint && { stripTapHintDismissed: tapHint.value === true }),
        ...(isUpNextOpen() && upNext && { upNextCompact: upNext.value === true }),
      });
    },
    dismissStripTapHint() {
      // Closed even where the hint is already dismissed, so that a reading under way can't bring
      // it back.
      askTapHint.close();
      if (get().stripTapHintDismissed) return;
      set({ stripTapHintDismissed: true });
      store(KEYS.tapHint, true);
    },
    setUpNextCompact(upNextCompact) {
      askUpNext.close();
      set({ upNextCompact });
      store(KEYS.upNext, upNextCompact);
    },
  };
}
