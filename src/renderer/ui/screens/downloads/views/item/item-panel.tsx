import { SidePanel } from '../../../../kit/panel/side-panel';
import { songPackageOf } from '../../facts/held-item';
import { mediaKeyOf } from '../../facts/my-media';
import { useLibrary, useMyMedia, useOpenItem } from '../../state/context';
import { SongPanel } from '../song/song-panel';
import { FilesPanel } from './files-panel';
import { MediaPanel } from './media-panel';

/** The item that was pressed in the list. Each has a panel of its own: nothing of one plays on in another's. */
export function ItemPanel() {
  const open = useOpenItem(({ key }) => key);
  const item = useLibrary(({ items }) => items.get(open ?? ''));
  const media = useMyMedia((state) => state.media.find((own) => mediaKeyOf(own) === open));
  const song = item && songPackageOf(item);
  return (
    <SidePanel key={open} label="Details">
      {item && song && <SongPanel key={song.file_id} item={item} song={song} />}
      {item && !song && <FilesPanel key={item.key} item={item} />}
      {media && <MediaPanel key={media.fileId} media={media} />}
    </SidePanel>
  );
}
