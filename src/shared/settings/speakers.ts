import { choiceOf } from '../values/choice';

/** What the room's sound is made for, on this computer and for every device. */
export interface SpeakersSetting {
  /** The main speakers are one channel. */
  readonly mono: boolean;
  /** An earlier release's output switch was set to Stereo here: split-track media may use the two channels apart. */
  readonly oldAppStereo: boolean;
}

export const DEFAULT_SPEAKERS: SpeakersSetting = { mono: false, oldAppStereo: false };

export const SPEAKERS_KEY = 'audio.speakers';
/** The earlier release's switch: read, never written. */
export const OLD_APP_MONO_KEY = 'audio.monoOutput';

export const readSpeakers = choiceOf(['stereo', 'mono'], 'stereo');

/** A stored true says no more than nothing stored: it was the switch's default. */
export function readOldAppStereo(stored: unknown): boolean {
  return stored === false;
}

export function readSpeakersSetting(speakers: unknown, oldAppMono: unknown): SpeakersSetting {
  return { mono: readSpeakers(speakers) === 'mono', oldAppStereo: readOldAppStereo(oldAppMono) };
}
