import { LiveSongMixer } from './live-song-mixer';
import { SongDisplayRows } from './song-display-rows';
import { useSongControls } from './use-song-controls';

/** The same controls where a song plays on its own, without a sidebar. */
export function SongMixerTab() {
  const view = useSongControls();
  return view && <LiveSongMixer view={view} />;
}

export function SongDisplayTab() {
  const view = useSongControls();
  return view && <SongDisplayRows view={view} />;
}
