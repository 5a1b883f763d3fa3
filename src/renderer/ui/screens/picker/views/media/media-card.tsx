/*
 * Draws one of the operator's files as a large card with a preview, badges, its actions and a
 * button to take it. What the card offers follows from three facts worked out first: whether the
 * file is missing, whether its kind suits the picker's host, and whether it is unsaved. Taking
 * goes through TakeButton to host.takeFiles, while saving goes to the copies store and naming and
 * removing to the media store.
 */
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { type Badge, fileBadges, fileFactsFromRow } from '../../../../kit/file-card/file-badges';
import { FileCard } from '../../../../kit/file-card/file-card';
import { PreviewPoster } from '../../../../kit/preview/preview-poster';
import { useLocalMediaPreview } from '../../../../kit/preview/use-local-media-preview';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { mediaIssue, mediaKind, mediaName, mediaPicture } from '../../facts/media/my-media';
import { isSuitable } from '../../facts/stock/suitable';
import { usePicker } from '../picker-context';
import { TakeButton, UnsuitableMark } from '../picker-page';
import { useOpenMedia } from './media-context';
import { FindFileButton, MediaActions, type MediaProps, TitleField, useIsNaming, useUnsaved } from './media-parts';

/** An own file as large as the panel, seen and heard before it is chosen. */
export function MediaCard({ item }: MediaProps) {
  const { host } = usePicker();
  const { copies } = useOpenMedia();
  const spell = useSpell();
  // Null, 'unsaved' or 'saving'. The last two are both truthy, so the save button stays in place
  // during saving and only turns busy.
  const unsaved = useUnsaved(item);
  const isNaming = useIsNaming(item);
  const kind = mediaKind(item);
  const fits = isSuitable(host.types, kind);
  const issue = mediaIssue(item);
  // A missing file keeps its title and picture but can't be played, and a kind that doesn't suit
  // gets its mark over the picture.
  const preview = useLocalMediaPreview({
    fileId: item.file_id,
    title: mediaName(item),
    mediaType: kind,
    localPath: item.local_path,
    contentHash: item.content_hash,
    posterPath: mediaPicture(item),
    durationSeconds: item.duration_seconds,
    durationFormatted: item.duration_formatted,
    playable: !item.file_missing,
    overlay: !fits && <UnsuitableMark />,
  });
  // No badge is a case of its own: useUnsaved gives null for a missing file, or when copies aren't
  // kept, and then "Not saved in the app" would be no useful warning. With copies on, a present
  // file without a copy gets the exclamation badge.
  const saved: readonly Badge[] = item.saved_in_app
    ? [{ icon: 'circle-check', value: spell('Saved in the app') }]
    : unsaved
      ? [{ icon: 'circle-exclamation', value: spell('Not saved in the app') }]
      : [];
  // A missing file comes first in the choice of the main button: it must be found before it can be
  // taken, so it offers "Find file" even if its kind is unsuitable. Otherwise a suitable file can
  // be taken, and the rest get a disabled button.
  return (
    <FileCard
      fileId={item.file_id}
      title={mediaName(item)}
      extension={item.extension}
      badges={[...fileBadges({ ...fileFactsFromRow(item), mediaType: kind }), ...saved]}
      reason={issue && spell(issue)}
      poster={<PreviewPoster {...preview} missing={item.file_missing} />}
      actions={<MediaActions item={item} />}
    >
      {isNaming && <TitleField item={item} />}
      {item.file_missing ? (
        <FindFileButton item={item} />
      ) : fits ? (
        <TakeButton choose={() => host.takeFiles([{ fileId: item.file_id, title: mediaName(item), type: kind }])} />
      ) : (
        <Button variant="ghost" className="qx-w-100" disabled>
          <Icon name="ban" />
          <Spell>Unsuitable</Spell>
        </Button>
      )}
      {unsaved && (
        <Button
          variant="ghost"
          size="sm"
          pill
          busy={unsaved === 'saving'}
          onClick={() => void copies.save(item.file_id)}
        >
          <Icon name="floppy-disk" />
          <Spell>Save in the app</Spell>
        </Button>
      )}
    </FileCard>
  );
}
