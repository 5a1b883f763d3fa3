/*
 * Shows one of the operator's own files: a header with its warnings, a card with preview and play
 * row, and one button that takes it away. The `media` record supplies nearly everything; only
 * whether the original is gone is looked up in the shared list, by file id. That record is spread
 * into the preview and the badges, with the fields they need differently set after it.
 */
import { MY_MEDIA_REMOVE_COPY } from '../../../../../../shared/customer-copy/files';
import { toFileUrl } from '../../../../../../shared/files/file-url';
import type { MyMediaHeldItem } from '../../../../../../shared/ipc/user-media';
import { Icon } from '../../../../kit/controls/icon';
import { fileBadges } from '../../../../kit/file-card/file-badges';
import { FileCard, FilePlayRow } from '../../../../kit/file-card/file-card';
import { ItemHeader } from '../../../../kit/item/item-header';
import { PanelActionButton } from '../../../../kit/panel/panel';
import { PreviewPoster } from '../../../../kit/preview/preview-poster';
import { useLocalMediaPreview } from '../../../../kit/preview/use-local-media-preview';
import { Spell } from '../../../../window/spelling/spelling';
import { MY_MEDIA_COPY } from '../../copy';
import { mediaGlyph, mediaNameOf, mediaWarnings, savedInAppLine } from '../../facts/my-media';
import { useAction, useDownloads, useMyMedia } from '../../state/context';

/** One of the operator's own files. */
export function MediaPanel({ media }: { readonly media: MyMediaHeldItem }) {
  const { media: myMedia, orders, panel } = useDownloads();
  const isOriginalGone = useMyMedia(({ originalsGone }) => originalsGone.includes(media.fileId));
  // One button does one of two things: with a kept copy it deletes that copy, without one it
  // removes the entry. The button's label tests the same field, so a change to one choice has to
  // be made in the other.
  const { isRunning, run } = useAction(`media:${media.fileId}`, () =>
    media.keptCopy ? myMedia.deleteCopy(media) : myMedia.remove(media),
  );
  const title = mediaNameOf(media);
  // A file of unknown type is treated as video by the preview and the badges. The header's glyph
  // and the label of the play row look at the type as it was given, null included.
  const mediaType = media.mediaType ?? 'video';
  // The order matters: the fields after the spread replace those of the record, so the title is
  // the worked-out name and not whatever `media` may carry.
  const preview = useLocalMediaPreview({
    ...media,
    title,
    mediaType,
    posterPath: media.thumbnailPath,
    durationFormatted: null,
  });
  // The warning lines serve as their own keys, so no two may read the same. The play row depends
  // on a local path: without one the card is still drawn but can't be played.
  return (
    <>
      <ItemHeader
        thumbnail={toFileUrl(media.thumbnailPath)}
        placeholderGlyph={mediaGlyph(media.mediaType)}
        title={title}
        onClose={panel.close}
      >
        <div>
          <Spell>{savedInAppLine(media)}</Spell>
        </div>
        {mediaWarnings(media, isOriginalGone).map((line) => (
          <div key={line} className="qx-note qx-tone-warning">
            <Spell>{line}</Spell>
          </div>
        ))}
      </ItemHeader>
      <div className="qx-panel-body qx-scroll">
        <FileCard
          fileId={media.fileId}
          title={title}
          extension={media.extension}
          badges={fileBadges({
            ...media,
            mediaType,
            sizeBytes: media.inAppBytes,
            resolution: null,
            durationFormatted: null,
          })}
          poster={<PreviewPoster {...preview} />}
        >
          {media.localPath && (
            <FilePlayRow
              label={media.mediaType === 'image' ? 'Preview' : 'Play'}
              onPlay={() => void orders.playMedia(media)}
            />
          )}
        </FileCard>
        <footer className="qx-panel-foot">
          <PanelActionButton variant="destructive" disabled={isRunning} onClick={run}>
            <Icon name="trash" />
            <span>
              <Spell>{media.keptCopy ? MY_MEDIA_COPY.deleteCopy : MY_MEDIA_REMOVE_COPY.action}</Spell>
            </span>
          </PanelActionButton>
        </footer>
      </div>
    </>
  );
}
