import { createStore, type StoreApi } from 'zustand/vanilla';
import { notSavedSentence } from '../../../../shared/customer-copy/not-saved';
import { FULL_MIXER_COPY } from '../../../../shared/customer-copy/songs';
import type { SongMix } from '../../../../shared/playback/song-on-air';
import type { FullMixerReading } from '../../../../shared/songs/mix/full-mixer';
import type { ShellApi } from '../shell-api';
import { latest } from '../tools/latest';
import type { FullMix, FullMixOnDisk } from './full-mix';

/** The switch between the mixes of a saved arrangement, stored as it is pressed. */
export interface FullMixerSwitch {
  readonly state: StoreApi<SwitchPresses>;
  press(isOn: boolean): Promise<void>;
  /** Told what is stored: a press is shown until that has changed. */
  stored(isOn: boolean): void;
}

export interface SwitchPresses {
  /** Where it was pressed to, until that is stored. */
  readonly pressed: boolean | null;
  /** Somebody has chosen here: the switch says what they chose, whatever this computer can play. */
  readonly hasPressed: boolean;
  /** Why the last press wasn't stored. */
  readonly notSaved: string | null;
}

export function createFullMixerSwitch(
  { songs }: { readonly songs: Pick<ShellApi['songs'], 'setFullMixer'> },
  arrangementId: string,
  fullMix: Pick<FullMix, 'state' | 'download'>,
): FullMixerSwitch {
  const state = createStore<SwitchPresses>(() => ({ pressed: null, hasPressed: false, notSaved: null }));
  const ask = latest();
  let before: boolean | null = null;
  return {
    state,
    async press(isOn) {
      const isOpen = ask();
      state.setState({ pressed: isOn, hasPressed: true, notSaved: null });
      const isWanted = isOn && fullMix.state.getState().mix.kind === 'notHere';
      try {
        await songs.setFullMixer({ arrangementId, on: isOn });
        if (isWanted && isOpen()) fullMix.download();
      } catch (failure) {
        if (isOpen()) state.setState({ pressed: null, notSaved: notSavedSentence(failure, FULL_MIXER_COPY.notSaved) });
      }
    },
    stored(isOn) {
      if (before !== null && before !== isOn) state.setState({ pressed: null });
      before = isOn;
    },
  };
}

export interface SwitchFacts extends SwitchPresses {
  readonly reading: FullMixerReading;
  readonly fullMix: FullMixOnDisk;
  /** The mix that the song on air sounds, where its next Play would open the other one. */
  readonly heardUntilPlay: SongMix | null;
}

export interface SwitchLook {
  readonly isOn: boolean;
  /** The arrangement asks for the Full mix, and can't have it: the switch is held on. */
  readonly playsSimple: boolean;
  readonly note: { readonly text: string; readonly isWarning: boolean } | null;
}

export function fullMixerSwitchLook(facts: SwitchFacts): SwitchLook {
  const { reading, fullMix, pressed, hasPressed, notSaved, heardUntilPlay } = facts;
  // Until it is known, a warning would only flash.
  const isHere = !fullMix.isKnown || fullMix.mix.kind !== 'notHere';
  const stored = isHere || hasPressed ? reading.on : reading.onWithoutFullMix;
  const isOn = pressed ?? stored;
  const playsSimple = !hasPressed && !isHere && stored;
  const quiet = (text: string) => ({ isOn, playsSimple, note: { text, isWarning: false } });

  if (notSaved !== null) return quiet(notSaved);
  if (!playsSimple && isOn && fullMix.refusal !== null) return quiet(fullMix.refusal);
  if (playsSimple || heardUntilPlay === null || (heardUntilPlay === 'full') === isOn) {
    return { isOn, playsSimple, note: null };
  }
  const text = isOn ? FULL_MIXER_COPY.fullNextPlay : FULL_MIXER_COPY.simpleNextPlay;
  return { isOn, playsSimple, note: { text, isWarning: true } };
}
