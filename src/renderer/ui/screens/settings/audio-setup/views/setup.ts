import type { OutputDevice } from '../../../../../../engine/bus/output-device';
import type { AudioSetupState, AudioSetupStore } from '../state/audio-setup-store';

/** What every step is drawn from. */
export interface Setup extends AudioSetupState {
  readonly device: OutputDevice;
  readonly store: AudioSetupStore;
  readonly sessionOpen: boolean;
  /** A song plays, and is never laid out anew meanwhile: where sound goes can't be changed. */
  readonly isHeld: boolean;
}
