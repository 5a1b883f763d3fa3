/*
 * Builds the parts behind the slide panels around one playlists store and keeps them together for
 * as long as that store lives. The song doors are shared by the levels and the slide doors, and
 * the slide doors also work on the same forms that the panel types into. The hook hands each
 * caller the store already made for its editor.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import { createRendererLog } from '../../../log/renderer-log';
import { useShellApi } from '../../../window/shell-api';
import { useShellStoreApi } from '../../../window/shell-store';
import type { ShellStore } from '../../../window/state/shell-store';
import { type PlaylistsStore, usePlaylistsStore } from '../../playlists/editor';
import { type ConnectorForms, createConnectorForms } from './connector-forms';
import { createSlideDoors, type SlideDoors } from './slide-doors';
import { createSlideForms, type SlideForms } from './slide-forms';
import { createSlideshows, type Slideshows } from './slideshows';
import { createSongDoors, type SongDoors } from './song-doors';
import { createSongLevels, type SongLevels } from './song-levels';
import type { TypedFields } from './typed-fields';

/** All that the panels beside the running order do. */
export interface SlideStore {
  readonly forms: SlideForms;
  readonly levels: TypedFields<SongLevels>;
  readonly doors: SlideDoors;
  readonly songs: SongDoors;
  readonly connectors: ConnectorForms;
  readonly slideshows: Slideshows;
}

export function createSlideStore(playlists: PlaylistsStore, api: CorvaneAPI, shell: ShellStore): SlideStore {
  const forms = createSlideForms(playlists, api);
  const songs = createSongDoors({ api, playlists });
  // Who leaves a song that asked to be looked at has looked at it.
  playlists.subscribe(({ selection }, { selection: left, slides }) => {
    // Compares with the state before the change. The same slide selected again doesn't count as
    // left, and its row is looked up among the earlier slides, since opening another playlist may
    // have replaced them.
    if (left?.kind !== 'slide' || left.id === selection?.id) return;
    if (runningOrder(slides).row(left.id)?.song?.needsReview) void songs.reviewed(left.id);
  });
  return {
    forms,
    levels: createSongLevels(playlists, songs),
    doors: createSlideDoors({ api, shell, playlists, forms, songs }),
    songs,
    connectors: createConnectorForms(playlists),
    slideshows: createSlideshows({ api, playlists, log: createRendererLog(api) }),
  };
}

/** One for each editor: what was typed is stored also after its panel has gone. */
const made = new WeakMap<PlaylistsStore, SlideStore>();

export function useSlideStore(): SlideStore {
  const playlists = usePlaylistsStore();
  const api = useShellApi();
  const shell = useShellStoreApi();
  // Made at the first call and reused after that, so a panel that comes back finds its typed
  // values. The API and shell of that first call stay in use.
  const store = made.get(playlists) ?? createSlideStore(playlists, api, shell);
  made.set(playlists, store);
  return store;
}
