/*
 * Works out whether a song has an update and draws the notice for it. useSongUpdate brings the
 * files, the open item's `updating` and the download queue down to one value: null for nothing to
 * tell, 'available' for an offer, or a number for the per cent of an update under way.
 * SongUpdateNotice picks its face by that value.
 */
import { SONG_UPDATE_COPY } from '../../../../../../shared/customer-copy/songs';
import type { DownloadedFile } from '../../../../../../shared/files/file-row';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { ProgressBar } from '../../../../kit/progress-bar';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { percentOf } from '../../facts/file-card';
import type { HeldItem } from '../../facts/held-item';
import { type SongUpdate, songUpdateOf } from '../../facts/song-voices';
import { useAction, useDownloads, useOpenItem } from '../../state/context';

export function useSongUpdate(files: readonly DownloadedFile[]): SongUpdate {
  const begun = useOpenItem(({ updating }) => updating);
  // Binds `percentOf` to the queue of this call, so that songUpdateOf can ask by file alone.
  return useDownloadQueue((queue) => songUpdateOf({ files, begun, percentOf: (file) => percentOf(queue, file) }));
}

/** The seller has replaced the song that is here. */
export function SongUpdateNotice({ item, update }: { readonly item: HeldItem; readonly update: SongUpdate }) {
  const { orders } = useDownloads();
  const { isRunning, run } = useAction(`update:${item.key}`, () => orders.updateSong(item));
  const updating = useSpell()(SONG_UPDATE_COPY.updating);
  // Compares with null on purpose: 0 is an update that has just begun, and a plain falsy check
  // would hide its bar.
  if (update === null) return null;
  return (
    <section className="qx-notice qx-offer qx-tone-warning" data-notice="song-update">
      <Icon name="circle-arrow-up" />
      <div className="qx-row-words">
        <div>
          <Spell>{SONG_UPDATE_COPY.title}</Spell>
        </div>
        <div>
          <Spell>{SONG_UPDATE_COPY.body}</Spell>
        </div>
        {update === 'available' ? (
          <span className="qx-actions">
            <Button variant="warning" size="sm" pill disabled={isRunning} onClick={run}>
              <Icon name="download" />
              <span>
                <Spell>{SONG_UPDATE_COPY.update}</Spell>
              </span>
            </Button>
          </span>
        ) : (
          <div role="status">{updating}</div>
        )}
      </div>
      {update !== 'available' && <ProgressBar percent={update} label={updating} aria-valuenow={Math.round(update)} />}
    </section>
  );
}
