/*
 * Turns the files of one held item into cards, in the order given. What the cards share is worked
 * out once for the whole item: the previews, the faces by file id and the one file whose picture
 * starts open. Each card then chooses its title, badges, poster and actions from its own file and
 * face. Live values are read further down, where they are shown: the download percentage comes
 * from the queue, and the line about a replacement from the open item.
 */
import { CONTENT_REMOVED_COPY } from '../../../../../../shared/customer-copy/files';
import { networkSentence } from '../../../../../../shared/customer-copy/network';
import type { DownloadedFile } from '../../../../../../shared/files/file-row';
import { toFileUrl } from '../../../../../../shared/files/file-url';
import { isImageFile } from '../../../../../../shared/files/media-kinds';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { fileBadges, fileFactsFromRow, keyAndLengthBadges } from '../../../../kit/file-card/file-badges';
import {
  FileActions,
  FileCard,
  FilePlayRow,
  FileStatusRow,
  FileUpdateBanner,
} from '../../../../kit/file-card/file-card';
import { fileCardName } from '../../../../kit/file-card/file-card-name';
import { FileProgressRow } from '../../../../kit/file-card/file-progress';
import { PreviewPoster } from '../../../../kit/preview/preview-poster';
import { useCardPreviews, usePosterPreview } from '../../../../kit/preview/use-card-previews';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import type { CardPreview } from '../../../../window/previews/card-preview';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import {
  canJoinPlaylist,
  type Face,
  type FileWord,
  facesOf,
  isHere,
  isPlayable,
  kindOf,
  percentOf,
  previewOf,
  wordOf,
} from '../../facts/file-card';
import { type HeldItem, isReplaced } from '../../facts/held-item';
import { replacementOf } from '../../facts/item-details';
import { useDownloads, useOpenItem } from '../../state/context';

/** The first that can be previewed shows its picture; each other is a line until it is pressed. */
export function FileCards({ item, files }: { readonly item: HeldItem; readonly files: readonly DownloadedFile[] }) {
  const previews = useCardPreviews('downloads');
  const faces = facesOf(item);
  // Of files A, B and C where B and C can be previewed, B is `first`: A and C are collapsed and B
  // stays open. Where none can be previewed, `first` is undefined and no card is collapsed.
  const first = files.find((file) => previewOf(file, item.origin) !== null);
  return files.map((file) => (
    <Card
      key={file.file_id}
      {...{ item, file, previews }}
      face={faces.get(file.file_id) ?? null}
      isCollapsed={first !== undefined && file !== first}
    />
  ));
}

interface CardProps {
  readonly item: HeldItem;
  readonly file: DownloadedFile;
}

/**
 * A face replaces what the file would say of itself: the title is the face's, the extension goes,
 * and the badges show the item's key and the face's length instead of the file's facts.
 */
function Card({
  item,
  file,
  face,
  previews,
  isCollapsed,
}: CardProps & { readonly face: Face | null; readonly previews: CardPreview; readonly isCollapsed: boolean }) {
  const { orders } = useDownloads();
  // A row without a filename goes by 'File', so the card still has a title.
  const named = fileCardName({ ...kindOf(file), name: file.filename ?? 'File' });
  const word = wordOf(file);
  const title = face?.title ?? named.title;
  // There are two ways to delete a file, and a card has at most one of them. A file that is here
  // and has no face gets the status row; one with a face gets the icon button, and only if the
  // face is marked as deleted alone. The way on (cancel, resume or retry) depends on `word`, not
  // on the face.
  return (
    <FileCard
      fileId={file.file_id}
      title={title}
      extension={face ? null : named.extension}
      badges={face ? keyAndLengthBadges(item.musicKey, 0, face.durationSeconds) : fileBadges(fileFactsFromRow(file))}
      notes={<Notes file={file} title={title} />}
      poster={<Poster {...{ item, file, previews, title, isCollapsed }} />}
      actions={
        <FileActions onAddToPlaylist={canJoinPlaylist(file) ? () => void orders.addToPlaylist(item, file) : undefined}>
          {word && <WayOn file={file} word={word} />}
          {face?.isDeletedAlone && <DeleteFile file={file} />}
        </FileActions>
      }
    >
      {isHere(file) && !face && <FileStatusRow onDelete={() => void orders.deleteFile(file)} />}
      {isReplaced(file) && <SellerNotice file={file} />}
      {isPlayable(file) && (
        <FilePlayRow
          label={isImageFile(kindOf(file)) ? 'Preview' : 'Play'}
          onPlay={() => void orders.play(item, file)}
        />
      )}
    </FileCard>
  );
}

function Notes({ file, title }: { readonly file: DownloadedFile; readonly title: string }) {
  const { status, error_message, content_removed_at } = file;
  // Rounding inside the selector makes 41.2 and 41.4 the same value, 41, so the selected number
  // moves in whole percents. The hook runs for a file in any status, since hooks can't stand
  // behind a condition; only 'downloading' shows the number.
  const percent = useDownloadQueue((queue) => Math.round(percentOf(queue, file)));
  // The notes are independent of each other, so a removed file that also failed shows both. A
  // failure without a message adds no note, and a message that has no network sentence is shown as
  // it stands.
  return (
    <>
      {content_removed_at !== null && (
        <div className="qx-detail qx-note qx-tone-warning">
          <Spell>{CONTENT_REMOVED_COPY.rowNote}</Spell>
        </div>
      )}
      {status === 'downloading' && <FileProgressRow percent={percent} title={title} />}
      {status === 'failed' && error_message && (
        <div className="qx-detail qx-note qx-tone-danger">{networkSentence(error_message) ?? error_message}</div>
      )}
    </>
  );
}

function Poster({
  item,
  file,
  previews,
  title,
  isCollapsed,
}: CardProps & { readonly previews: CardPreview; readonly title: string; readonly isCollapsed: boolean }) {
  const source = previewOf(file, item.origin);
  // This comes before the branch for images because a hook has to run on every render, though an
  // image makes no use of the result.
  const preview = usePosterPreview(previews, source);
  if (isImageFile(kindOf(file))) {
    // An image is its own poster, read from the file itself, so there is nothing to show until it
    // is here.
    return isHere(file) && <PreviewPoster posterUrl={toFileUrl(file.local_path)} title={title} />;
  }
  // `||` rather than `??` turns an empty string into null too, so no picture has one form from
  // here on.
  const posterUrl = toFileUrl(file.preview_image_path) || null;
  // Whatever isn't 'audio' counts as video, a missing type included.
  const mediaType = file.media_type === 'audio' ? 'audio' : 'video';
  // A sound's picture stands beside its player.
  if (!source && (mediaType === 'audio' || !posterUrl)) return null;
  // What gets this far has a source to preview, or is a video with at least a stored picture. The
  // spread comes first, so the props named after it win over any of the same name in `preview`.
  return (
    <PreviewPoster
      {...preview}
      fileId={file.file_id}
      posterUrl={posterUrl}
      posterFallback="video"
      title={title}
      mediaType={mediaType}
      durationSeconds={file.duration_seconds}
      collapsed={isCollapsed}
    />
  );
}

function WayOn({ file: { file_id }, word }: { readonly file: DownloadedFile; readonly word: FileWord }) {
  const { cancel, resume, retry } = useDownloads().orders;
  // `word.action` both picks the order and labels the button. A further action needs an entry
  // here, or pressing the button would call undefined.
  const go = { Cancel: cancel, Resume: resume, Retry: retry }[word.action];
  return (
    <>
      <span className={`qx-note ${word.isFailure ? 'qx-tone-danger' : ''}`.trimEnd()}>
        <Spell>{word.word}</Spell>
      </span>
      <Button variant="text" size="sm" onClick={() => void go(file_id)}>
        <Spell>{word.action}</Spell>
      </Button>
    </>
  );
}

function DeleteFile({ file }: { readonly file: DownloadedFile }) {
  const { deleteFile } = useDownloads().orders;
  // The button holds only an icon, so this name serves as its tooltip and as what a screen reader
  // says.
  const name = useSpell()('Delete downloaded file');
  return (
    <Button variant="icon" size="sm" title={name} aria-label={name} onClick={() => void deleteFile(file)}>
      <Icon name="trash" />
    </Button>
  );
}

function SellerNotice({ file: { file_id } }: { readonly file: DownloadedFile }) {
  const { orders } = useDownloads();
  // The line is looked up by file id in the answer held for the open item, so this notice belongs
  // in that item's panel and nowhere else.
  const details = useOpenItem(({ answer }) => replacementOf(answer, file_id).line);
  return <FileUpdateBanner details={details} onDownloadReplacement={() => void orders.update(file_id)} />;
}
