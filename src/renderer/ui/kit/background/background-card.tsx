/*
 * Puts together the card for a background from two sources: `display`, which says how it looks and
 * whether it is missing, and the file's row, which adds badges, extension and faults. From these
 * it first works out what may be shown, then hands the picture to the poster and the presses to
 * the caller's callbacks. It keeps no state of its own, so a new fit shows once the caller passes
 * a new `display`.
 */
import { FILE_MISSING_COPY, playbackFaultLine } from '../../../../shared/customer-copy/files';
import { isStock } from '../../../../shared/files/access-type';
import type { DownloadedFile } from '../../../../shared/files/file-row';
import { hasFileFacts, wasOnDisk } from '../../../../shared/files/file-status';
import { unseenOf } from '../../../../shared/files/playback-fault';
import { type BackdropDisplay, imageFitIsOffered } from '../../../../shared/playlists/editor/backdrop-display';
import type { ImageFit } from '../../../../shared/slides/look/appearance';
import type { TextOverlay } from '../../../../shared/slides/look/text-overlay';
import { wordsOf } from '../../../../shared/words/wording';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { IconButton } from '../controls/icon-button';
import { fileBadges, fileFactsFromRow } from '../file-card/file-badges';
import { FileCard, fileInfoRowShown } from '../file-card/file-card';
import { PreviewPoster } from '../preview/preview-poster';
import type { PosterPreview } from '../preview/use-card-previews';
import { BackgroundActions } from './background-actions';
import { IMAGE_DISPLAY_LABEL, ImageFitChoice } from './image-fit-choice';

/**
 * Only `display` is required. A callback that is left out takes its button or choice away with it.
 */
export interface BackgroundCardProps {
  readonly display: BackdropDisplay;
  /** Its file, where it has one and it is still there. */
  readonly file?: DownloadedFile | null;
  /** The words that stand before it. */
  readonly overlay?: TextOverlay | null;
  /** They have the whole slide, and not its picture alone. */
  readonly areWordsWide?: boolean;
  /**
   * Spread last onto the poster, so a field in it wins over the same one set by the card.
   */
  readonly preview?: PosterPreview;
  /**
   * Not enough on its own: the fit must also be on offer for this file.
   */
  readonly onFit?: (fit: ImageFit) => void;
  readonly onEdit?: () => void;
  readonly onChange?: () => void;
  readonly onRemove?: () => void;
}

/** What lies behind a slide, a slideshow or a pad: how it looks, what it is, and what can be done with it. */
export function BackgroundCard({
  display,
  file = null,
  overlay = null,
  areWordsWide = false,
  preview,
  onFit,
  onEdit,
  onChange,
  onRemove,
}: BackgroundCardProps) {
  const { title, fill, thumbnailUrl, objectFit, kind, missing } = display;
  const spell = useSpell();
  // Worked out even if nothing is missing, as the poster takes it either way; the card itself
  // shows it only when `missing` is set. An operator's own file that is gone reads "File not found
  // on disk", a store file that failed reads "Content not downloaded".
  const reason = spell(wasOnDisk(file && heldFile(file)) ? FILE_MISSING_COPY.onDisk : FILE_MISSING_COPY.notDownloaded);
  // Gives way to the missing reason when both apply.
  const fault = playbackFaultLine(unseenOf(file?.playback_fault ?? null));
  // A missing file keeps its extension and badges only while its row still holds facts about it.
  // Without a row there are none to show.
  const hasFacts = file !== null && (!missing || hasFileFacts(file.status, file.user_media));
  const isBareStock = !missing && file !== null && isStock(file.access_type, file.product_id);
  // The check for null also narrows `objectFit`, since the fit choice needs a real value. An
  // operator's own picture gets the choice; one from the store does not.
  const isFitOffered = kind === 'image' && objectFit !== null && imageFitIsOffered(file?.access_type);
  // The title is either copy to be translated or words taken as they are. Callbacks are spread in
  // only when given, so they are left out rather than passed on as undefined.
  return (
    <FileCard
      fileId={file?.file_id ?? ''}
      title={'copy' in title ? spell(title.copy) : wordsOf(title)}
      extension={hasFacts ? file.extension : null}
      badges={hasFacts ? fileBadges(fileFactsFromRow(file)) : []}
      reason={missing ? reason : fault && spell(fault)}
      infoRow={fileInfoRowShown(isBareStock, thumbnailUrl !== null)}
      className="qx-steps-back"
      actions={onEdit && <IconButton icon="pen" size="sm" label="Edit Background" onClick={onEdit} />}
      poster={
        <PreviewPoster
          {...(file && { fileId: file.file_id })}
          title={wordsOf(title)}
          posterUrl={thumbnailUrl}
          posterFill={fill ?? 'transparent'}
          posterFit={objectFit}
          missing={missing}
          missingReason={reason}
          words={overlay}
          areWordsWide={areWordsWide}
          {...preview}
        />
      }
    >
      <BackgroundActions {...(onChange && { onChange })} {...(onRemove && { onRemove })} />
      {isFitOffered && onFit && (
        <>
          <span className="qx-field-label">
            <Spell>{IMAGE_DISPLAY_LABEL}</Spell>
          </span>
          <ImageFitChoice value={objectFit} onChange={onFit} />
        </>
      )}
    </FileCard>
  );
}

/**
 * Renames the row's fields to the ones that `wasOnDisk` reads.
 */
const heldFile = ({ status, error_message: errorMessage, user_media: userMedia }: DownloadedFile) => ({
  status,
  errorMessage,
  userMedia,
});
