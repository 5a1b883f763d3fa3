import { reasonOf } from '../../../../../../shared/log';
import {
  KEY_OFFSET_MAX,
  KEY_OFFSET_MIN,
  playbackRateOf,
  TEMPO_PERCENT_MAX,
  TEMPO_PERCENT_MIN,
} from '../../../../../../shared/timing/key-tempo';
import { numberOrNull } from '../../../../../../shared/values/json';
import { collectRuns } from '../../../../window/tools/collect-runs';
import type { StoreContext } from '../context';
import { isLibraryItem } from '../selectors';
import type { OwnMoves } from './own-moves';

/** The volume, and the key and tempo of what plays on its own. */
export interface LevelActions {
  /** Whole per cent; `hud` shows it large for a moment. */
  setVolumePercent(percent: number, options?: { readonly hud?: boolean }): void;
  adjustVolume(deltaPercent: number): void;
  toggleMute(): void;
  dismissHud(): void;
  /** How loud the vocals of a film or a sound are that has them on a channel of their own. */
  setVocalPercent(percent: number): void;
  setLiveKeyOffset(keyOffset: number): void;
  setLiveTempoPercent(percent: number): void;
}

export interface Levels extends LevelActions {
  /** The level of all pads was moved while one is on air. */
  padTurned(volume: number): void;
  /** Reads what the operator left library items at; answers what turns the next one to it. */
  readMaster(): Promise<() => void>;
}

/** The level of library items played on their own. */
const MASTER_VOLUME_KEY = 'audio.masterVolume';
const LOUDEST = 100;

export function createLevels({ api, get, set, log }: StoreContext, moves: OwnMoves): Levels {
  let shown = 0;
  let master = LOUDEST;
  // A drag moves on while its last place is still being written.
  const storeMaster = collectRuns(async () => {
    await api.store
      .set(MASTER_VOLUME_KEY, master)
      .catch((failure) => log.warn('playback.master-volume.persist-failed', { reason: reasonOf(failure) }));
  });

  function move(percent: number, { hud = false } = {}): void {
    if (hud) shown += 1;
    set({ volumePercent: percent, ...(hud && { hud: { percent, nonce: shown } }) });
    void moves.send('volume', () => api.playback.setVolume(percent / 100));
  }

  function setVolumePercent(asked: number, options?: { readonly hud?: boolean }): void {
    const percent = clamp(Math.round(asked), 0, LOUDEST);
    if (percent > 0) set({ premuteVolume: null });
    move(percent, options);
    if (!isLibraryItem(get())) return;
    master = percent;
    void storeMaster();
  }

  /** The main process takes both together. */
  function sendKeyTempo(): void {
    const { keyOffset, tempoPercent } = get();
    const playbackRate = playbackRateOf(tempoPercent);
    void moves.send('keyTempo', () => api.playback.setKeyTempo({ keyOffset, playbackRate }));
  }

  return {
    setVolumePercent,
    adjustVolume: (deltaPercent) => setVolumePercent(get().volumePercent + deltaPercent, { hud: true }),
    // A mute is for now: it is stored nowhere.
    toggleMute() {
      const { volumePercent, premuteVolume } = get();
      if (volumePercent > 0) {
        set({ premuteVolume: volumePercent });
        move(0, { hud: true });
      } else {
        set({ premuteVolume: null });
        move(premuteVolume ?? LOUDEST, { hud: true });
      }
    },
    dismissHud: () => set({ hud: null }),
    setVocalPercent(asked) {
      const vocalPercent = clamp(Math.round(asked), 0, LOUDEST);
      const level = vocalPercent / 100;
      set({ vocalPercent });
      void moves.send('vocals', () =>
        api.playback.setVocalLevel({ level }).catch((failure) => {
          log.warn('playback.vocal-level.set-failed', { level, reason: reasonOf(failure) });
          throw failure;
        }),
      );
    },
    setLiveKeyOffset(keyOffset) {
      set({ keyOffset: clamp(Math.trunc(keyOffset) || 0, KEY_OFFSET_MIN, KEY_OFFSET_MAX) });
      sendKeyTempo();
    },
    setLiveTempoPercent(percent) {
      set({ tempoPercent: clamp(Math.round(percent) || 0, TEMPO_PERCENT_MIN, TEMPO_PERCENT_MAX) });
      sendKeyTempo();
    },
    padTurned(volume) {
      const percent = Math.round(volume * 100);
      if (get().premuteVolume === null) setVolumePercent(percent);
      else set({ premuteVolume: percent });
    },
    async readMaster() {
      const stored = numberOrNull(await api.store.get(MASTER_VOLUME_KEY).catch(() => null));
      const percent = clamp(Math.round(stored ?? LOUDEST), 0, LOUDEST);
      // It opens as recorded.
      return () => percent < LOUDEST && move(percent);
    },
  };
}

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));
