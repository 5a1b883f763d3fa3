/*
 * Shows a song as a single card, whichever files it consists of, with the clip of the chosen
 * version as its poster. The one file picked as the song gives the card its id and length and is
 * what goes on a playlist. There is no download button here, because the panel's main action
 * handles that.
 */
import type { PreviewVideo } from '../../../../../../shared/ipc/catalogue';
import { keyAndLengthBadges } from '../../../../kit/file-card/file-badges';
import { FileActions, FileCard } from '../../../../kit/file-card/file-card';
import { PreviewPoster } from '../../../../kit/preview/preview-poster';
import type { OfferedFile } from '../../facts/offered-files';
import type { Selection } from '../../facts/selection';
import { useOpenPreview, useStoreModel } from '../../state/store-context';

/** A multitrack song is one thing to the operator, whatever files it comes in. */
export function SongCard({
  selection: { title, look, clip },
  song,
}: {
  readonly selection: Selection;
  readonly song: OfferedFile;
}) {
  const { addToPlaylist } = useStoreModel().orders;
  return (
    <FileCard
      fileId={song.id}
      title={title}
      badges={[...(look ? [{ value: look }] : []), ...keyAndLengthBadges(null, 0, song.durationSeconds)]}
      poster={clip && <SelectionClip clip={clip} title={title} />}
      actions={<FileActions onAddToPlaylist={() => addToPlaylist(song)} />}
    />
  );
}

function SelectionClip({ clip, title }: { readonly clip: PreviewVideo; readonly title: string }) {
  // Null while the clip is closed; an object with a null `url` while its address is awaited, which
  // shows as loading.
  const open = useOpenPreview(clip.endpoint);
  // `previewClip` is passed on without the clip, unlike `plays.preview(file)` in a file's row, so
  // the model has to know the current clip itself.
  const { plays, cards } = useStoreModel();
  return (
    <PreviewPoster
      posterUrl={clip.posterUrl}
      posterFallback="video"
      title={title}
      expandedSrc={open?.url}
      loading={open !== null && open.url === null}
      onPlay={plays.previewClip}
      onExpandedEnded={cards.stop}
      onExpandedError={cards.fail}
    />
  );
}
