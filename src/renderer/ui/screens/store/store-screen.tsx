/*
 * Makes one Store model for as long as the screen is mounted, hands it to the three views through
 * a context, and connects it with the shell. While another view is on show the screen is hidden
 * and not unmounted, which keeps the search, the list and the open item. The model runs from the
 * first effect until unmounting.
 */
import { useEffect, useState } from 'react';
import { networkStatus } from '../../window/network/network-status';
import { playSingleTrip } from '../../window/playback/single-play-trip';
import { addToPlaylistPort } from '../../window/ports/add-to-playlist-port';
import { previewGate } from '../../window/previews/preview-gate';
import { useRendererLog } from '../../window/renderer-log';
import { useShellApi } from '../../window/shell-api';
import { useShellStore, useShellStoreApi } from '../../window/shell-store';
import { StoreContext } from './state/store-context';
import { createStoreModel } from './state/store-model';
import { ItemPanelView } from './views/item/item-panel-view';
import { ProductListView } from './views/list/product-list-view';
import { Sidebar } from './views/sidebar/sidebar';

/** What the brand's store sells: found at the left, chosen in the middle, opened at the right. */
export function StoreScreen() {
  const api = useShellApi();
  const shell = useShellStoreApi();
  const log = useRendererLog();
  // The initialiser runs at mounting only. Building the model in the body would make a new one at
  // each render and lose its state.
  const [model] = useState(() =>
    createStoreModel({
      api,
      network: networkStatus,
      gate: previewGate,
      log,
      playSingle: (item) => playSingleTrip(shell, 'store', item),
      openChooser: addToPlaylistPort.request,
    }),
  );
  // A file that plays from here takes the operator away, and back to all that was open.
  const isOnShow = useShellStore(({ view }) => view === 'store');

  // What `start` returns becomes the cleanup, so the model stops when the screen goes.
  useEffect(() => model.start(), [model]);
  useEffect(() => {
    const { panel, list } = model;
    const { registerPanelCloser, registerViewReset } = shell.getState();
    // The shell calls these for its way back and for a fresh visit. They are given up on cleanup,
    // so that the shell does not keep closing a panel that is gone.
    const leaves = [
      registerPanelCloser('store', panel.close),
      registerViewReset('store', () => {
        panel.close();
        list.resetFilters();
      }),
    ];
    return () => {
      for (const leave of leaves) leave();
    };
  }, [model, shell]);

  return (
    <StoreContext value={model}>
      <div className="content-view" id="storeView" hidden={!isOnShow}>
        <Sidebar />
        <ProductListView />
        <ItemPanelView isOnShow={isOnShow} />
      </div>
    </StoreContext>
  );
}
