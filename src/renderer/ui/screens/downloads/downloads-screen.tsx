/*
 * Builds the downloads state once and hands it through context to the head, the list and the item
 * panel. The shell store says whether this view is on show; the view stays mounted and is merely
 * hidden otherwise, so an open folder or item is still there on return. The effects tie that state
 * to the window: ways back, Escape, and the loading of media follow what is open and on show.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { playArrangement } from '../../window/playback/one-slide-doors';
import { playSingleTrip } from '../../window/playback/single-play-trip';
import { addToPlaylistPort } from '../../window/ports/add-to-playlist-port';
import { useRendererLog } from '../../window/renderer-log';
import { useShellApi } from '../../window/shell-api';
import { useShellStore, useShellStoreApi } from '../../window/shell-store';
import { takeEscape } from '../../window/top/escape';
import { DownloadsContext } from './state/context';
import { createDownloads } from './state/downloads';
import './views/downloads.css';
import { DownloadsHead } from './views/head/downloads-head';
import { ItemPanel } from './views/item/item-panel';
import { DownloadsList } from './views/list/downloads-list';

/** What is on this computer, on its way to it, or broken. */
export function DownloadsScreen() {
  const api = useShellApi();
  const shell = useShellStoreApi();
  const log = useRendererLog();
  // The initialiser runs on the first render and not on later ones, so the functions taken from
  // this object keep their identity. Were it built anew on each render, the effects that depend on
  // them would stop and start again every time.
  const [downloads] = useState(() =>
    createDownloads({
      api,
      log,
      playSingle: (item) => playSingleTrip(shell, 'downloads', item),
      playArrangement: (arrangementId, ask) => playArrangement(arrangementId, { api, shell, ask }),
      openChooser: addToPlaylistPort.request,
    }),
  );
  const { back, backToRoot, browsing, media, panel, question, start } = downloads;
  // A file that plays from here takes the operator away, and back to all that was open.
  const isOnShow = useShellStore(({ view }) => view === 'downloads');
  const isInFolder = useStore(browsing.state, ({ folder }) => folder !== null);
  const isItemOpen = useStore(panel.state, ({ key }) => key !== null);
  const prompt = useStore(question.state);

  // Whatever start returns becomes the cleanup, which React runs on unmount.
  useEffect(() => start(), [start]);
  useEffect(() => {
    const { registerPanelCloser, registerViewReset } = shell.getState();
    // Registered for as long as the screen is mounted, also while it is hidden, so the shell can
    // step back or reset it from elsewhere.
    const leaves = [registerPanelCloser('downloads', back), registerViewReset('downloads', backToRoot)];
    return () => {
      for (const leave of leaves) leave();
    };
  }, [shell, back, backToRoot]);
  useEffect(() => {
    // Loads again each time the view comes on show, not just on the first.
    if (isOnShow) void media.load();
  }, [isOnShow, media]);

  // The window's way back is there as long as there is a way to go.
  useEffect(() => {
    // A folder alone doesn't bring up the offcanvas; an open item does. The returned function
    // hides it again when the item closes or another view takes over.
    if (!isOnShow || !isItemOpen) return;
    const { showOffcanvas, hideOffcanvas } = shell.getState();
    showOffcanvas();
    return hideOffcanvas;
  }, [shell, isOnShow, isItemOpen]);
  const isAtRoot = !isItemOpen && !isInFolder;
  // Depends on being at the root, not on which level is open: going from a folder into one of its
  // items keeps the same hold on Escape.
  useEffect(() => (isOnShow && !isAtRoot ? takeEscape(back) : undefined), [isOnShow, isAtRoot, back]);
  useEffect(() => {
    if (isOnShow && isInFolder) {
      return shell.getState().registerBackReason('downloads-category', 'downloads-in-category');
    }
  }, [shell, isOnShow, isInFolder]);

  return (
    <DownloadsContext value={downloads}>
      <div className="content-view" id="downloadsView" hidden={!isOnShow}>
        <DownloadsHead />
        <DownloadsList />
        {isItemOpen && <ItemPanel />}
      </div>
      <ConfirmDialog prompt={prompt} onAnswer={question.answer} />
    </DownloadsContext>
  );
}
