/*
 * Shows the details of the product picked in the list, beside that list. The product id in the
 * panel state decides whether the panel is there at all; the selection, which may arrive later,
 * decides between the waiting text and the content. A song is drawn as one card plus those of its
 * files with something to report, any other product as a list of files. While the panel is open on
 * the visible screen, it also claims the window's way back and the Escape key.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { multitrackHolding, multitrackNotice } from '../../../../../../shared/songs/upgrade/multitrack-notice';
import { ConfirmDialog } from '../../../../kit/dialogs/confirm-dialog';
import { AccessBanner, accessBadgeFor } from '../../../../kit/item/access-banner';
import { ItemHeader } from '../../../../kit/item/item-header';
import { ItemSpecs } from '../../../../kit/item/item-specs';
import { MultitrackNoticeLine } from '../../../../kit/item/multitrack-banner';
import { VariantChoices } from '../../../../kit/item/variant-choices';
import { PanelSection, PanelSectionTitle } from '../../../../kit/panel/panel';
import { SidePanel } from '../../../../kit/panel/side-panel';
import { useShellActions } from '../../../../window/shell-store';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { takeEscape } from '../../../../window/top/escape';
import type { Selection } from '../../facts/selection';
import { useItemPanel, useStoreModel } from '../../state/store-context';
import { FileList, SpeakingFiles } from './file-list';
import { ItemAction } from './item-action';
import { SongCard } from './song-card';
import './item-panel.css';

/** The panel of the product that was pressed in the list. */
export function ItemPanelView({ isOnShow }: { readonly isOnShow: boolean }) {
  // The id is set before the selection has to be, so the panel can open at once and show that it
  // is loading.
  const productId = useItemPanel((state) => state.productId);
  const isOpen = productId !== null;
  const { showOffcanvas, hideOffcanvas } = useShellActions();
  const { panel, question } = useStoreModel();
  const prompt = useStore(question.state);

  // The window's way back is there as long as the panel is.
  useEffect(() => {
    // A screen that isn't on show leaves the window's state alone, so it can't undo what another
    // screen has set.
    if (!isOnShow) return;
    (isOpen ? showOffcanvas : hideOffcanvas)();
    // Also runs before the effect is repeated and when the view goes away, so the way back doesn't
    // outlast the panel.
    return hideOffcanvas;
  }, [isOnShow, isOpen, showOffcanvas, hideOffcanvas]);
  // What `takeEscape` returns is handed to React as the cleanup, so the key is held just while the
  // panel is open and on show.
  useEffect(() => (isOnShow && isOpen ? takeEscape(panel.close) : undefined), [isOnShow, isOpen, panel]);

  // Must stay below the hooks, which React needs in the same order on each render. The key on the
  // panel makes another product start with a fresh one, so no scroll position or local state
  // carries over.
  if (!isOpen) return null;
  return (
    <SidePanel key={productId} label="Details">
      <PanelContent />
      <ConfirmDialog prompt={prompt} onAnswer={question.answer} />
    </SidePanel>
  );
}

function PanelContent() {
  const selection = useItemPanel((state) => state.selection);
  const hasFailed = useItemPanel((state) => state.hasFailed);
  // A selection wins over a failure: once there is something to show, the error text doesn't
  // replace it.
  if (selection) return <Item selection={selection} />;
  return (
    <div className="qx-panel-body">
      <p role="status">
        <Spell>{hasFailed ? 'Unable to load this item. Please check your connection.' : 'Loading…'}</Spell>
      </p>
    </div>
  );
}

function Item({ selection }: { readonly selection: Selection }) {
  // `look` may be empty, in which case the section below is headed by the title. `variant` is
  // missing for a product without choices, and `song` decides which kind of file display is used.
  const { product, title, variant, look, song, specifications } = selection;
  const { accessType, lapses } = useItemPanel((state) => state.access);
  // Taken off the model and passed on as plain functions, so they must work without `this`.
  const { close, selectVariant } = useStoreModel().panel;
  const ribbon = accessBadgeFor(accessType, lapses);
  const options = useSpell()('Options');
  return (
    <>
      {ribbon && <AccessBanner {...ribbon} />}
      <ItemHeader thumbnail={product.thumbnail} title={title} onClose={close}>
        <HeaderLine selection={selection} />
      </ItemHeader>
      <div className="qx-panel-body qx-scroll">
        {variant && (
          <VariantChoices
            name="variant"
            label={options}
            choices={product.variants.map((choice) => ({ id: choice.id, title: choice.title ?? '' }))}
            chosenId={variant.id}
            onChoose={selectVariant}
          />
        )}
        <PanelSection>
          <PanelSectionTitle>{look || title}</PanelSectionTitle>
          <ItemAction selection={selection} />
        </PanelSection>
        {song ? (
          <>
            <SongCard selection={selection} song={song} />
            <SpeakingFiles files={selection.files} />
          </>
        ) : (
          <FileList files={selection.files} />
        )}
        <ItemSpecs specifications={specifications} description={product.description} showDescription />
      </div>
    </>
  );
}

/** What is new about a song, else how many versions there are. */
function HeaderLine({ selection: { product, files } }: { readonly selection: Selection }) {
  const statuses = useItemPanel((state) => state.statuses);
  // A file without a status counts as not withdrawn; just an explicit `true` marks it as removed.
  const isWithdrawn = ({ id }: { readonly id: string }) => statuses?.[id]?.contentRemoved === true;
  // Until the statuses are in there is no notice, and the line falls back to the number of
  // options.
  const notice = statuses && multitrackNotice(multitrackHolding(files, { heldAsVideo: false, withdrawn: isWithdrawn }));
  const count = product.variants.length;
  if (notice) return <MultitrackNoticeLine notice={notice} />;
  // The comparison matters: `count && …` would draw a bare 0 for a product without variants, while
  // false draws nothing.
  return count > 0 && <Spell>{count === 1 ? '1 option available' : `${count} options available`}</Spell>;
}
