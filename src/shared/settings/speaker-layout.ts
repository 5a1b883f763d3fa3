// The channel labels of a macOS speaker layout. One below `DISCRETE_LABEL` names a speaker's position.

/** Numbered output 1; the next outputs count on from it. */
export const DISCRETE_LABEL = 0x10000;

/** The settings key of the layouts that were replaced, by device. On customers' disks: it never changes. */
export const SAVED_SPEAKER_LAYOUTS_KEY = 'audio.savedSpeakerLayouts';
