/*
 * Shows a single item of the stock library on its own page, with a preview and a button in the
 * footer that takes it through host.takeStock. The folder serves only for the words of the way
 * back; where that leads is up to the picker.
 */
import { FileCard, fileInfoRowShown } from '../../../../kit/file-card/file-card';
import { PreviewPoster } from '../../../../kit/preview/preview-poster';
import { useCardPreviews, usePosterPreview } from '../../../../kit/preview/use-card-previews';
import type { StockFolder, StockItem } from '../../facts/stock/stock-folders';
import { usePicker } from '../picker-context';
import { PickerPage, TakeButton } from '../picker-page';
import { backTo } from './stock-pages';

/** One picture, film or sound of the stock library, seen and heard before it is chosen. */
export function StockItemPage({ item, folder }: { readonly item: StockItem; readonly folder: StockFolder | null }) {
  const { host } = usePicker();
  const { fileId, title, type, extension, pictureUrl, previewUrl, durationSeconds, isPreviewClip } = item;
  const previews = useCardPreviews('playlists');
  // An item without a previewUrl asks for no preview at all, and is left with its poster.
  const preview = usePosterPreview(previews, previewUrl ? { fileId, local: previewUrl, endpoint: null } : null);
  // An image goes to the poster as 'video', since only audio is treated apart there;
  // posterFallback is what still tells the two. The info row likewise depends on there being a
  // picture and the item not being audio.
  return (
    <PickerPage back={backTo(folder)} commit={<TakeButton choose={() => host.takeStock(item)} />}>
      <FileCard
        fileId={fileId}
        title={title}
        extension={extension}
        infoRow={fileInfoRowShown(true, pictureUrl !== null && type !== 'audio')}
        poster={
          <PreviewPoster
            {...preview}
            fileId={fileId}
            title={title}
            mediaType={type === 'audio' ? 'audio' : 'video'}
            posterUrl={pictureUrl}
            posterFallback={type === 'image' ? 'image' : 'video'}
            durationSeconds={durationSeconds}
            previewLabel={isPreviewClip ? 'Preview' : null}
          />
        }
      />
    </PickerPage>
  );
}
