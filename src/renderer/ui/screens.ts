/*
 * Joins the views of the window to the components that draw them, and hands the Song Editor to its
 * port as a side effect of being imported.
 */
import { DownloadsScreen } from './downloads/downloads-screen';
import type { Screens } from './frame/views/content-views';
import { PlaylistsScreen } from './playlists/playlists-screen';
import { Presenter } from './presenter/presenter';
import { SettingsScreen } from './settings/settings-screen';
import { songEditorPort } from './shell/ports/song-editor-port';
import { LoginScreen } from './sign-in/login-screen';
import { SongEditor } from './song-editor/song-editor';
import { StoreScreen } from './store/store-screen';

/** Every screen by the view that shows it: the one place that knows them all. */
export const screens: Screens = {
  downloads: DownloadsScreen,
  login: LoginScreen,
  playback: Presenter,
  settings: SettingsScreen,
  store: StoreScreen,
  playlists: PlaylistsScreen,
};

// The release function that `fill` returns is dropped, so the editor stays.
songEditorPort.fill(SongEditor);
