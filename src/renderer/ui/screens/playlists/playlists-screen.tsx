/*
 * Shows the playlists view and ties its store to the surrounding shell. One store is made per
 * mount, started in an effect and handed to the list, editor, side panel and dialogs through
 * context. Shell events come in through a hook that opens playlists, closes panels, resets the
 * view and refreshes the editor. While another view is shown the same tree stays rendered but
 * hidden, so the store keeps its state.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { playsServiceMusic, slideshowConfig } from '../../../../shared/slides/slideshow/healed-settings';
import { KEY_TEMPO_PLUGIN_ID, SPLIT_TRACK_MIXER_PLUGIN_ID } from '../../../../shared/tenant/plugins';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { createRendererLog } from '../../log/renderer-log';
import { stockFeedOf } from '../../window/network/stock-feed';
import { startAndPresent } from '../../window/playback/start-and-present';
import { slideAddedPort } from '../../window/ports/slide-added-port';
import { type ShellApi, useShellApi } from '../../window/shell-api';
import { useShellStore, useShellStoreApi } from '../../window/shell-store';
import type { ShellStore } from '../../window/state/shell-store';
import { useMusicFacts } from '../picker/music-facts';
import { PlaylistsContext, type PlaylistsStore } from './editor';
import { serviceMusic } from './service-music';
import { createPlaylistsStore } from './state/playlists-store';
import { CloudDialogs } from './views/cloud/cloud-dialogs';
import { DetailsDialog } from './views/details-dialog';
import { Editor } from './views/editor/editor';
import { PlaylistList } from './views/list/playlist-list';
import { SidePanel } from './views/side-panel';
import './views/playlists.css';

/** Thursday evening: a running order takes shape. Sunday morning: it runs, and can still be changed. */
export function PlaylistsScreen() {
  const api = useShellApi();
  const shell = useShellStoreApi();
  // The initializer runs once per mount: a later change of api or shell doesn't build a new store.
  const [store] = useState(() => createStore(api, shell));
  const isOnView = useShellStore(({ view }) => view === 'playlists');
  const question = useStore(store.question.state);
  // What start returns becomes the effect's cleanup. It stands before the shell hook, whose
  // effects run after it in the same component.
  useEffect(() => store.start(), [store]);
  useFollowShell(store, shell);
  useMusicFacts();
  // Read ahead, since each of its folders has a tile in the slide picker: none moves there under the pointer.
  useEffect(() => void stockFeedOf(api).read(), [api]);
  // The dialogs stand outside the hidden element, so they aren't hidden along with the view.
  return (
    <PlaylistsContext value={store}>
      <div {...(isOnView ? { id: 'playlistsView', className: 'content-view qx-playlists' } : { hidden: true })}>
        <PlaylistList />
        <Editor />
        <SidePanel />
      </div>
      <CloudDialogs />
      <DetailsDialog />
      <ConfirmDialog prompt={question} onAnswer={store.question.answer} />
    </PlaylistsContext>
  );
}

/**
 * Plugins are read here once; without a tenant config the two plugin switches are off.
 */
function createStore(api: ShellApi, shell: ShellStore): PlaylistsStore {
  const plugins = api.tenant.config?.plugins ?? [];
  return createPlaylistsStore(
    {
      api,
      shell: shell.getState(),
      log: createRendererLog(api),
      startAndPresent,
      // Null means no fault. Until the music facts are there, a slideshow that plays service music
      // answers 'unknown' instead of passing as faultless.
      musicIssue(slideshow) {
        const { facts } = serviceMusic.getState();
        if (facts) return facts.issueOf(slideshow)?.text ?? null;
        return playsServiceMusic(slideshowConfig(slideshow)) ? 'unknown' : null;
      },
    },
    {
      keyTempoPillsEnabled: plugins.includes(KEY_TEMPO_PLUGIN_ID),
      splitTrackMixerEnabled: plugins.includes(SPLIT_TRACK_MIXER_PLUGIN_ID),
      vocalControlsEnabled: true,
    },
  );
}

/** The frame leads to a playlist, goes a step back, and tells when another screen has added a slide. */
function useFollowShell(store: PlaylistsStore, shell: ShellStore): void {
  const payload = useShellStore((state) => state.navigationPayload);
  useEffect(() => {
    if (payload?.newPlaylist) store.openNewPlaylistDialog();
    if (payload?.playlistId) void store.openEditor(payload.playlistId);
  }, [store, payload]);

  useEffect(() => {
    const { registerPanelCloser, registerViewReset, hideOffcanvas } = shell.getState();
    // The frame still knows of a panel that was open before.
    if (!store.getState().selection && !store.getState().picker) hideOffcanvas();
    // Each entry is a function that undoes its registration; the cleanup calls them all.
    const stops = [
      shell.subscribe(({ customer }, before) => {
        if (customer?.id !== before.customer?.id) store.forgetKeyLookups();
      }),
      registerPanelCloser('playlists', store.closePanel),
      registerViewReset('playlists', () => {
        // Read at the moment of the reset: when the navigation itself asks for a playlist or a new
        // one, showing the empty state would wipe out what it opens.
        const { navigationPayload } = shell.getState();
        if (!navigationPayload?.newPlaylist && !navigationPayload?.playlistId) store.showEmptyState();
      }),
      slideAddedPort.register((playlistId) => {
        // A slide added to a playlist that isn't open needs no refresh here.
        if (store.getState().playlist?.id === playlistId) void store.refreshEditor();
      }),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [store, shell]);
}
