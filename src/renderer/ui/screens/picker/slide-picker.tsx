/*
 * Shows a side panel in which something is chosen, and hands the choice to a host that decides
 * what becomes of it. SlidePicker builds an errand host or an adding host from its request,
 * ChoosingPicker an errand host from its props, and both pass it to PickerPanel. There one picker
 * is made around the host and shared through PickerContext. Its stack of pages decides what is on
 * show: the last page, or the landing view when the stack is empty.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { PanelHead } from '../../kit/panel/panel';
import { SidePanel } from '../../kit/panel/side-panel';
import { useRendererLog } from '../../window/renderer-log';
import { useShellApi } from '../../window/shell-api';
import { Spell } from '../../window/spelling/spelling';
import { takeEscape } from '../../window/top/escape';
import { isTypedInto, parts } from '../../window/top/parts';
import { type PickerErrand, type PickerRequest, usePlaylistsStore } from '../playlists/editor';
import type { Page } from './facts/pages';
import { createAddingHost } from './state/adding-host';
import { createErrandHost } from './state/errand-host';
import type { PickerHost } from './state/host';
import { createPicker } from './state/picker';
import { serviceMusicOf } from './state/service-music';
import { DownloadsPage } from './views/downloads/downloads-page';
import { ProductPage } from './views/downloads/product-page';
import { Landing } from './views/landing';
import { ColourPage } from './views/make/colour-page';
import { MusicPage } from './views/make/music-page';
import { SlideshowPage } from './views/make/slideshow-page';
import { MyMediaPage } from './views/media/my-media-page';
import { PickerContext, usePicker, usePickerState } from './views/picker-context';
import { StockItemPage } from './views/stock/stock-item';
import { StockFolderPage, StockPage } from './views/stock/stock-pages';

/** Beside the running order: what becomes a slide there, or takes the place of something that is there already. */
export function SlidePicker({ request }: { readonly request: PickerRequest }) {
  const api = useShellApi();
  const log = useRendererLog();
  const playlists = usePlaylistsStore();
  // Built once per mount and then kept, so a changed request has no effect without a fresh mount.
  // An errand goes before a place when a request has both.
  const [host] = useState((): PickerHost | null => {
    const music = serviceMusicOf(api);
    const { title = null, errand, place } = request;
    if (errand) {
      const mediaChanged = () => void playlists.refreshEditor();
      return createErrandHost({ api, music, title, errand, mediaChanged, close: playlists.closePicker, log });
    }
    const playlistId = playlists.getState().playlist?.id;
    // Without a place or an open playlist there is nothing to add to, and the component renders
    // nothing. The id is fixed here, so slides still go to this playlist after another one has
    // been opened.
    if (!place || !playlistId) return null;
    return createAddingHost({ api, playlists, music, log, request, playlistId, place });
  });
  return host && <PickerPanel host={host} />;
}

/** For a caller that has no playlist, and closes it by taking it away. */
export function ChoosingPicker({
  title,
  errand,
  onClose,
  header,
}: {
  readonly title: string;
  readonly errand: PickerErrand;
  readonly onClose: () => void;
  /** Above what there is to choose from. */
  readonly header?: ReactNode;
}) {
  const api = useShellApi();
  const log = useRendererLog();
  // The title, errand and onClose of the first render stay in use while this is mounted, so
  // onClose must not rely on values from later renders.
  const [host] = useState(() => {
    const mediaChanged = () => undefined;
    return createErrandHost({ api, music: serviceMusicOf(api), title, errand, mediaChanged, close: onClose, log });
  });
  return <PickerPanel host={host} header={header} />;
}

function PickerPanel({ host, header }: { readonly host: PickerHost; readonly header?: ReactNode }) {
  const api = useShellApi();
  const [picker] = useState(() => createPicker(api, host));
  // The void is needed: React takes what an effect returns for its clean-up, and a promise cannot
  // serve as one.
  useEffect(() => void picker.readStock(), [picker]);
  // One press does one thing: when leaveField returns true, back is not called. What takeEscape
  // returns becomes the clean-up of the effect.
  useEffect(() => takeEscape(() => leaveField() || picker.back()), [picker]);
  return (
    <PickerContext value={picker}>
      <SidePanel label="Slide picker">
        <PanelHead title={<Spell>{host.title ?? 'Add new slide'}</Spell>} onClose={host.close} />
        <CurrentPage header={header} />
      </SidePanel>
    </PickerContext>
  );
}

/** Out of a field first, into the panel round it: a press too many would lose what was typed there. */
function leaveField(): boolean {
  const { activeElement } = document;
  if (!isTypedInto(activeElement)) return false;
  // The panel has to be focusable, or the field would keep the focus. With preventScroll the
  // content does not jump when the focus moves.
  activeElement.closest<HTMLElement>(parts('panel'))?.focus({ preventScroll: true });
  return true;
}

function CurrentPage({ header }: { readonly header: ReactNode }) {
  const current = usePickerState(({ pages }) => pages.at(-1));
  // Keyed by the page and not by its kind, so going from one stock folder to another mounts a new
  // view instead of carrying over the state of the first.
  return current ? <PageView key={current.id} page={current.page} /> : <Landing header={header} />;
}

function PageView({ page }: { readonly page: Page }) {
  const { takeMusic, takeSlideshow } = usePicker().host;
  switch (page.kind) {
    case 'downloads':
      return <DownloadsPage />;
    case 'product':
      return <ProductPage product={page.product} />;
    case 'stock':
      return <StockPage />;
    case 'stockFolder':
      return <StockFolderPage folder={page.folder} parent={page.parent} />;
    case 'stockItem':
      return <StockItemPage item={page.item} folder={page.folder} />;
    case 'myMedia':
      return <MyMediaPage />;
    case 'colour':
      return <ColourPage withText={page.withText} />;
    case 'music':
      // A host may leave out takeMusic or takeSlideshow, as the adding host does inside a
      // slideshow; the page then stays blank.
      return takeMusic && <MusicPage takeMusic={takeMusic} />;
    case 'slideshow':
      return takeSlideshow && <SlideshowPage takeSlideshow={takeSlideshow} />;
  }
}
