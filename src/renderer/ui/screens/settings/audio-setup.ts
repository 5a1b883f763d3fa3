/** The audio setup, for the screens that open it over themselves. */
export { COUNT_IN_TITLE, LAYOUT_SHORT } from './audio-setup/facts/copy';
export { type AudioSetupStore, createAudioSetupStore } from './audio-setup/state/audio-setup-store';
export { AudioSetupPanel } from './audio-setup/views/audio-setup-panel';
export { useRigLayout } from './audio-setup/views/use-rig-layout';
