import type { Screens } from '../frame/views/content-views';
import { Later, later } from '../frame/views/later';
import { songEditorPort } from '../window/ports/song-editor-port';
import { LoginScreen } from './sign-in/login-screen';
import { StoreScreen } from './store/store-screen';

const playlists = later(async () => (await import('./playlists/playlists-screen')).PlaylistsScreen);
const presenter = later(async () => (await import('./presenter/presenter')).Presenter);
const songEditor = later(async () => (await import('./song-editor/song-editor')).SongEditor);
const downloads = later(async () => (await import('./downloads/downloads-screen')).DownloadsScreen);
const settings = later(async () => (await import('./settings/settings-screen')).SettingsScreen);

/** Every screen by the view that shows it: the one place that knows them all. The two that a start ends in come with the page. */
export const screens: Screens = {
  login: LoginScreen,
  store: StoreScreen,
  playlists: () => <Later view={playlists} props={{}} />,
  playback: () => <Later view={presenter} props={{}} />,
  downloads: () => <Later view={downloads} props={{}} />,
  settings: () => <Later view={settings} props={{}} />,
};

songEditorPort.fill((props) => <Later view={songEditor} props={props} />);

/** Those of a service come first. One that fails is asked for again when it is opened. */
export async function loadOtherScreens(): Promise<void> {
  for (const view of [playlists, presenter, songEditor, downloads, settings]) await view.load().catch(() => undefined);
}
