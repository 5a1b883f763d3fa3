/*
 * Draws the card of one offered file, with its preview, its actions and the rows that tell of its
 * state. What is stored here and what the customer may do come from the panel state, a running
 * transfer comes from the download queue, and presses go to the store model. A streamable file can
 * be played and put on a playlist without being here; any other file must be downloaded first. The
 * parts read the state by file id themselves, so the parent passes down just the file and its
 * place in the list.
 */
import { isImageFile, isStreamable } from '../../../../../../shared/files/media-kinds';
import { fileGrantOf, findStreamEndpoint, grantAllowsDownload } from '../../../../../../shared/store/item-access';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { fileBadges } from '../../../../kit/file-card/file-badges';
import { FileActions, FileCard, FileStatusRow, FileUpdateBanner } from '../../../../kit/file-card/file-card';
import { fileCardName } from '../../../../kit/file-card/file-card-name';
import { FileProgressRow } from '../../../../kit/file-card/file-progress';
import { PreviewPoster } from '../../../../kit/preview/preview-poster';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { byFile } from '../../../../window/downloads/queue/selectors';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { isHere, isReplaced } from '../../facts/file-state';
import { fileName, type OfferedFile } from '../../facts/offered-files';
import { useItemPanel, useOpenPreview, useStoreModel } from '../../state/store-context';

interface Row {
  readonly file: OfferedFile;
  readonly title: string;
}

export function FileRow({
  file,
  isAlone,
  hasFullPreview,
}: {
  readonly file: OfferedFile;
  /**
   * A lone streamable file gets no download button of its own, since the panel's main action
   * already covers the whole selection.
   */
  readonly isAlone: boolean;
  /**
   * True for at most one card in a list; the other previews start collapsed.
   */
  readonly hasFullPreview: boolean;
}) {
  // There may be no statuses yet, or none for this file. Both give undefined, which the checks
  // below have to accept.
  const status = useItemPanel(({ statuses }) => statuses?.[file.id]);
  const entry = useDownloadQueue((queue) => byFile(queue, file.id));
  const { deleteFile, updateFile } = useStoreModel().orders;
  const { title, extension } = fileCardName({ ...file, name: fileName(file) });
  // A running transfer takes the place of the stored state: the progress row is shown and the row
  // with delete is held back, even if an older copy is here. A file that is merely queued keeps
  // its delete row.
  const isTransferring = entry?.status === 'downloading';
  // Stands in for an unknown type in the badges alone. `StreamableActions` looks at the file's own
  // type, so a file without one gets no play action.
  const mediaType = file.mediaType ?? 'video';
  return (
    <FileCard
      fileId={file.id}
      title={title}
      extension={extension}
      badges={fileBadges({ ...file, mediaType, sizeBytes: file.bytes })}
      poster={file.previewEndpoint !== null && <FilePreview file={file} title={title} collapsed={!hasFullPreview} />}
      actions={
        isStreamable(file) ? (
          <StreamableActions file={file} title={title} isAlone={isAlone} />
        ) : (
          <OtherActions file={file} />
        )
      }
    >
      {isTransferring && <FileProgressRow percent={entry.percent} title={title} />}
      {isHere(status) && !isTransferring && <FileStatusRow onDelete={() => deleteFile(file.id)} />}
      {isReplaced(status) && <FileUpdateBanner onDownloadReplacement={() => updateFile(file)} />}
    </FileCard>
  );
}

function FilePreview({ file, title, collapsed }: Row & { readonly collapsed: boolean }) {
  // Three states in one value: null means this preview isn't open, an object with a null `url`
  // means the address is still awaited, and a `url` is what gets played.
  const open = useOpenPreview(file.previewEndpoint);
  const { plays, cards } = useStoreModel();
  return (
    <PreviewPoster
      fileId={file.id}
      posterUrl={file.previewPoster}
      posterFallback="video"
      title={title}
      mediaType={file.mediaType === 'audio' ? 'audio' : 'video'}
      durationSeconds={file.durationSeconds}
      collapsed={collapsed}
      expandedSrc={open?.url}
      loading={open !== null && open.url === null}
      onPlay={() => plays.preview(file)}
      onExpandedEnded={cards.stop}
      onExpandedError={cards.fail}
    />
  );
}

/** A film or a sound needn't be here to be played. */
function StreamableActions({ file, title, isAlone }: Row & { readonly isAlone: boolean }) {
  // Needs a film or a sound, and then one of three things: a copy here, a stream address, or an
  // access answer that was lost. The strict `=== false` matters, since any other value leaves the
  // decision to the first two.
  const isPlayable = useItemPanel(
    ({ statuses, access, isAccessTold }) =>
      (file.mediaType === 'video' || file.mediaType === 'audio') &&
      // Where the answer was lost, a press asks for it again.
      (isHere(statuses?.[file.id]) || findStreamEndpoint(access, file.id) !== null || isAccessTold === false),
  );
  const { orders, plays } = useStoreModel();
  return (
    <FileActions
      onAddToPlaylist={() => orders.addToPlaylist(file)}
      onPlay={isPlayable ? () => plays.play(file) : undefined}
    >
      {!isAlone && <FileDownloadButton file={file} title={title} />}
    </FileActions>
  );
}

/**
 * Follows the queue and not the stored statuses, so the button changes as soon as the file is
 * queued.
 */
function FileDownloadButton({ file, title }: Row) {
  const status = useDownloadQueue((queue) => byFile(queue, file.id)?.status);
  const { download } = useStoreModel().orders;
  const spell = useSpell();
  // Both states disable the button, so a second press can't order the same file twice.
  const isOnItsWay = status === 'downloading' || status === 'queued';
  // Serves as the tooltip and, with the file's title after it, as the spoken label. Without the
  // title, the buttons in a list would all sound alike.
  const word = spell(status === 'downloading' ? 'Downloading…' : status === 'queued' ? 'Queued…' : 'Download');
  return (
    <Button
      variant="icon"
      size="sm"
      title={word}
      aria-label={`${word} ${title}`}
      busy={status === 'downloading'}
      disabled={isOnItsWay}
      onClick={() => download(file.id)}
    >
      <Icon name={status === 'queued' ? 'clock' : 'download'} />
    </Button>
  );
}

/** A picture or a document is of use only on this computer. */
function OtherActions({ file }: Pick<Row, 'file'>) {
  // Reduced to a boolean in the selector, so this part depends on whether the file is here and not
  // on the details of its status.
  const isHeld = useItemPanel(({ statuses }) => isHere(statuses?.[file.id]));
  // Until the service has told, nothing is known to be denied.
  const isDenied = useItemPanel(
    ({ isAccessTold, access }) => isAccessTold && access.lapses && !grantAllowsDownload(fileGrantOf(access, file.id)),
  );
  const { addToPlaylist, download } = useStoreModel().orders;
  // Comes before the check for a held copy: once access lapses and the grant allows no download,
  // the notice is shown even if the file is here.
  if (isDenied) {
    return (
      <div className="qx-actions qx-detail">
        <Spell>Unsuitable for streaming</Spell>
      </div>
    );
  }
  // Of the held files, an image can go on a playlist. For anything else this returns false, which
  // React draws as nothing.
  if (isHeld) {
    return isImageFile(file) && <FileActions addToPlaylistVariant="icon" onAddToPlaylist={() => addToPlaylist(file)} />;
  }
  return (
    <div className="qx-actions">
      <Button variant="tinted" size="sm" onClick={() => download(file.id)}>
        <Icon name="download" />
        <span>
          <Spell>Download</Spell>
        </span>
      </Button>
    </div>
  );
}
