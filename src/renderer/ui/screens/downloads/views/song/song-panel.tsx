/*
 * Lays out the panel of one multitrack song: its header, the notices, the arrangements, the files
 * that have something to say, and the foot. The arrangements read, the update and the state of the
 * full mix come together in one `control`, which the notice draws as 'offer' or 'progress' and the
 * foot as 'remove'. While the update is a number, that control is null and the update's progress
 * stands alone.
 */
import type { DownloadedFile } from '../../../../../../shared/files/file-row';
import { SONG_STEMS_MEDIA_TYPE } from '../../../../../../shared/files/song-packs';
import { useSongArrangements } from '../../../../kit/arrangements/use-song-arrangements';
import { DownloadedLabel } from '../../../../kit/file-card/file-card';
import { ItemHeader } from '../../../../kit/item/item-header';
import { allFilesOf, type HeldItem } from '../../facts/held-item';
import { fullMixControl, voiceOf } from '../../facts/song-voices';
import { useDownloads } from '../../state/context';
import { DeleteItem } from '../item/delete-item';
import { FileCards } from '../item/file-cards';
import { Details } from '../item/files-panel';
import { Arrangements } from './arrangements';
import { FullMixNotice, RemoveFullMix, useFullMix } from './full-mix';
import { SongUpdateNotice, useSongUpdate } from './song-update';
import { UpgradedBadge } from './upgraded-badge';

/** A multitrack song is its arrangements; a file of it is shown only while it has something to say. */
export function SongPanel({ item, song }: { readonly item: HeldItem; readonly song: DownloadedFile }) {
  const { panel } = useDownloads();
  const packageFileId = song.file_id;
  const read = useSongArrangements(packageFileId);
  const files = allFilesOf(item);
  // Until the arrangements are read no full mixer is offered, so `control` stays null and the
  // Arrangements part is left out.
  const offersFullMix = read?.offersFullMixer ?? false;
  const speaking = files.filter((file) => voiceOf(file, offersFullMix) === 'card');
  const update = useSongUpdate(files);
  const hasStems = item.files.some(({ media_type }) => media_type === SONG_STEMS_MEDIA_TYPE);
  // `hasStems` is the first answer to whether the mix is here, drawn from the item's own files.
  const fullMix = useFullMix(packageFileId, hasStems);
  // One progress speaks for the whole song.
  const control = offersFullMix && typeof update !== 'number' ? fullMixControl(files, fullMix.mix) : null;
  // The header leaves its downloaded label out when the package has a card below. `includes`
  // compares by identity, so `song` has to be the very object that `allFilesOf` gives, not a copy
  // of it.
  return (
    <>
      <ItemHeader thumbnail={item.picture} title={item.productTitle} compact onClose={panel.close}>
        {speaking.includes(song) ? (
          <UpgradedBadge item={item} />
        ) : (
          <DownloadedLabel>
            <UpgradedBadge item={item} />
          </DownloadedLabel>
        )}
      </ItemHeader>
      <div className="qx-panel-body qx-scroll">
        <SongUpdateNotice item={item} update={update} />
        <FullMixNotice control={control} fullMix={fullMix} />
        {read && <Arrangements item={item} song={read} packageFile={song} />}
        {speaking.length > 0 && (
          <div>
            <FileCards item={item} files={speaking} />
          </div>
        )}
        <Details heading="Original specification:" />
        <footer className="qx-panel-foot">
          {control === 'remove' && <RemoveFullMix packageFileId={packageFileId} />}
          <DeleteItem item={item} />
        </footer>
      </div>
    </>
  );
}
