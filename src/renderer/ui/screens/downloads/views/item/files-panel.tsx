/*
 * Lays out the panel of an item that isn't a song package: access banner, header, upgrade offer,
 * file cards, specification and delete button. Comparing the faces with the files decides between
 * a plain, compact header and one with the variant's title. The item comes in as a prop, while the
 * upgrade and the seller's text are read from the open item, so the two have to be the same item.
 */
import { DownloadedLabel } from '../../../../kit/file-card/file-card';
import { AccessBanner, accessBannerCopy } from '../../../../kit/item/access-banner';
import { ItemHeader } from '../../../../kit/item/item-header';
import { ItemSpecs } from '../../../../kit/item/item-specs';
import { DownloadedBanner } from '../../../../kit/item/primary-action';
import { PanelSection } from '../../../../kit/panel/panel';
import { facesOf, isHere } from '../../facts/file-card';
import { allFilesOf, type HeldItem, hasReplacement } from '../../facts/held-item';
import { useDownloads, useOpenItem } from '../../state/context';
import { DeleteItem } from './delete-item';
import { FileCards } from './file-cards';
import { UpgradeOffer } from './upgrade-offer';

/** A film, a sound, a picture, or several files of one product. */
export function FilesPanel({ item }: { readonly item: HeldItem }) {
  const { panel } = useDownloads();
  const ribbon = accessBannerCopy(item.origin);
  const files = allFilesOf(item);
  // One that has nothing to say is to the operator what it shows, and no file.
  const isPlain = facesOf(item).size === files.length;
  const isOffered = useOpenItem(({ upgrade }) => upgrade?.kind === 'available');
  // A single file with an upgrade on offer doesn't count as alone, so its section gets the
  // 'qx-steps-back' class just as several files do.
  const isAlone = files.length === 1 && !isOffered;
  // Two files with two faces make a plain panel: compact header, no variant title, no downloaded
  // banner. Two files with one face don't, and there the banner appears once both files are here;
  // a single one still missing holds it back.
  return (
    <>
      {ribbon && <AccessBanner {...ribbon} />}
      <ItemHeader
        thumbnail={item.origin === 'stock' ? null : item.picture}
        title={item.productTitle}
        variantTitle={isPlain ? null : item.variantTitle}
        compact={isPlain}
        onClose={panel.close}
      >
        {isPlain && (
          // Songs come in versions; any other film is what it is.
          <DownloadedLabel videoFormat={item.origin === 'store' && item.variantTitle !== null} />
        )}
      </ItemHeader>
      <div className="qx-panel-body qx-scroll">
        <UpgradeOffer item={item} />
        {files.length > 1 && !isPlain && files.every(isHere) && <DownloadedBanner update={hasReplacement(item)} />}
        <PanelSection
          title={files.length > 1 ? `${files.length} files included:` : undefined}
          className={isAlone ? '' : 'qx-steps-back'}
        >
          <FileCards item={item} files={files} />
        </PanelSection>
        <Details heading="Specification:" />
        <footer className="qx-panel-foot">
          <DeleteItem item={item} />
        </footer>
      </div>
    </>
  );
}

/** What the seller says of the open item. */
export function Details({ heading }: { readonly heading: string }) {
  // Only the heading is the caller's choice. The text follows whichever item is open, so this has
  // to stand inside that item's panel.
  const specifications = useOpenItem((state) => state.specifications);
  const description = useOpenItem((state) => state.description);
  return (
    <ItemSpecs
      specificationHeading={heading}
      specifications={specifications}
      description={description}
      showDescription
    />
  );
}
