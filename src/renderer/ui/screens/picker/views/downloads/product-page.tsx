/*
 * Shows one held product: a song goes to its arrangements if the host takes songs, and anything
 * else to a page of its files. The files come with the product and show at once, while the
 * specifications are fetched apart from them and appear below when they arrive. The file cards
 * share one preview player, and each works out its own clip for it. A card can be taken only if
 * the host's types admit its kind.
 */
import { useEffect, useState } from 'react';
import { toFileUrl } from '../../../../../../shared/files/file-url';
import { type Specification, toSpecifications } from '../../../../../../shared/store/specifications';
import { recordOf } from '../../../../../../shared/values/json';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { fileBadges, fileFactsFromRow } from '../../../../kit/file-card/file-badges';
import { FileCard } from '../../../../kit/file-card/file-card';
import { ItemHeader } from '../../../../kit/item/item-header';
import { ItemSpecs } from '../../../../kit/item/item-specs';
import { PanelSection } from '../../../../kit/panel/panel';
import { PreviewPoster } from '../../../../kit/preview/preview-poster';
import { useCardPreviews, usePosterPreview } from '../../../../kit/preview/use-card-previews';
import type { CardPreview, PreviewSource } from '../../../../window/previews/card-preview';
import { useShellApi } from '../../../../window/shell-api';
import { Spell } from '../../../../window/spelling/spelling';
import type { HeldMedia, HeldProduct } from '../../facts/held-products';
import { DOWNLOADS_TITLE } from '../../facts/landing';
import { isSuitable } from '../../facts/stock/suitable';
import { usePicker } from '../picker-context';
import { Nothing, PickerPage, TakeButton } from '../picker-page';
import { SongPage } from './song-page';

/** A song with its arrangements, where a song can be chosen; else the files of it that a slide can show. */
export function ProductPage({ product }: { readonly product: HeldProduct }) {
  const { takeSong } = usePicker().host;
  // Both are needed. In a host without takeSong a song falls through to its files, like other
  // products.
  if (product.songFileId && takeSong) return <SongPage fileId={product.songFileId} takeSong={takeSong} />;
  return <FilesPage product={product} />;
}

function FilesPage({ product }: { readonly product: HeldProduct }) {
  const { title, variantTitle, pictureUrl, media } = product;
  // Made once here and passed to the cards, so that they play through one and the same player
  // rather than one for each card.
  const previews = useCardPreviews('playlists');
  const specifications = useSpecifications(product);
  return (
    <PickerPage back={`Back to ${DOWNLOADS_TITLE}`}>
      <ItemHeader thumbnail={pictureUrl} title={title} variantTitle={variantTitle} compact />
      {media.length === 0 ? (
        <Nothing words="No media files found" />
      ) : (
        <PanelSection title="Files:">
          {media.map((one) => (
            <MediaCard key={one.file.file_id} media={one} previews={previews} />
          ))}
        </PanelSection>
      )}
      <ItemSpecs specifications={specifications} showDescription={false} />
    </PickerPage>
  );
}

function MediaCard({ media, previews }: { readonly media: HeldMedia; readonly previews: CardPreview }) {
  const { host } = usePicker();
  const { file, kind, title } = media;
  // The source says what would play and the poster hook ties it to the shared player. An image has
  // no source, but it still gets its poster.
  const source = previewSource(media);
  const preview = usePosterPreview(previews, source);
  // An unsuitable file stays in the list with a disabled button, so the operator sees that it is
  // here and why it can't be taken.
  const fits = isSuitable(host.types, kind);
  return (
    <FileCard
      fileId={file.file_id}
      title={title}
      extension={file.extension}
      badges={fileBadges({ ...fileFactsFromRow(file), mediaType: kind })}
      poster={
        <PreviewPoster
          {...preview}
          fileId={file.file_id}
          title={title}
          mediaType={kind === 'audio' ? 'audio' : 'video'}
          posterUrl={toFileUrl(file.preview_image_path) || (kind === 'image' ? toFileUrl(file.local_path) : null)}
          posterFallback={kind === 'image' ? 'image' : 'video'}
          durationSeconds={file.duration_seconds}
          durationFormatted={file.duration_formatted}
          previewLabel={file.preview_local_path || file.preview_endpoint ? 'Preview' : null}
        />
      }
    >
      {fits ? (
        <TakeButton choose={() => host.takeFiles([{ fileId: file.file_id, title, type: kind }])} />
      ) : (
        <Button variant="ghost" className="qx-w-100" disabled>
          <Icon name="ban" />
          <Spell>Unsuitable</Spell>
        </Button>
      )}
    </FileCard>
  );
}

/** The store's clip of it where there is one, else the file itself. */
function previewSource({ file, kind }: HeldMedia): PreviewSource | null {
  // Nothing to play in a picture: its poster is the whole of it.
  if (kind === 'image') return null;
  const { file_id: fileId, preview_local_path, preview_endpoint: endpoint, local_path } = file;
  // The file itself stands in only when there is neither a local clip nor an endpoint. With a
  // local clip that is used; with just an endpoint local is null and the clip comes from there;
  // with neither it is local_path. Falling back to local_path beside an endpoint would play the
  // whole file instead of the clip.
  const local = toFileUrl(preview_local_path ?? (endpoint ? null : local_path)) || null;
  // Null when there is nothing to play from at all, so a source that exists has a local address,
  // an endpoint or both.
  return local || endpoint ? { fileId, local, endpoint } : null;
}

/** As they are kept; one without a key is asked for again, and its row has the key the next time. */
function useSpecifications({ productId, variantId, isOfStore }: HeldProduct): readonly Specification[] {
  const { librarySync } = useShellApi();
  const [read, setRead] = useState<readonly Specification[]>([]);
  useEffect(() => {
    // What isn't of the store has no item to ask about, so no request goes out.
    if (!isOfStore) return;
    let isWanted = true;
    // The variant is asked for where there is one, as it is the variant that is held; otherwise
    // the product's own id serves.
    librarySync
      .fetchItemDetails({ itemId: variantId ?? productId, refreshWhenSpecificationMissing: 'Key' })
      .then((answer) => {
        // An answer without success leaves the specifications as they were. The data goes through
        // recordOf first because its shape isn't known here.
        if (isWanted && answer.success) setRead(toSpecifications(recordOf(answer.data).specifications));
      })
      // The files are there all the same.
      .catch(() => undefined);
    // Runs when the page closes or the product changes. The request itself goes on, but its late
    // answer is dropped and can't put one product's specifications under another.
    return () => {
      isWanted = false;
    };
  }, [librarySync, productId, variantId, isOfStore]);
  return read;
}
