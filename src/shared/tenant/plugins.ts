/** Features that exist only where the brand's `plugins` list names them. */
export const CCLI_PLUGIN_ID = 'ccli-license';
export const SPLIT_TRACK_MIXER_PLUGIN_ID = 'split-track-mixer';
export const KEY_TEMPO_PLUGIN_ID = 'key-tempo-control';
