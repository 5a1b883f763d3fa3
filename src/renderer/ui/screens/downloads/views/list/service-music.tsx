/*
 * Tells how much of the service music is held and how far its download has come, and draws the
 * folder that stands for the whole set. The line, the size and the folder page take their figures
 * from the download queue through progressOf, so they agree with one another. The folder page
 * removes the set as one and goes back to the root once that is done.
 */
import type { ReactNode } from 'react';
import { formatBytes } from '../../../../../../shared/service-music/package-size';
import { isServiceMusicFileId } from '../../../../../../shared/service-music/package-tracks';
import { FEATURE_NAME } from '../../../../../../shared/service-music/selection';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { useDownloadQueue } from '../../../../window/downloads/download-queue';
import { type DownloadQueueState, isOwedStatus } from '../../../../window/downloads/queue/queue-state';
import { serviceMusicProgress } from '../../../../window/downloads/service-music/progress';
import { wantsServiceMusic } from '../../../../window/downloads/service-music/queue-groups';
import { useShellApi } from '../../../../window/shell-api';
import { Spell } from '../../../../window/spelling/spelling';
import { SERVICE_MUSIC_COPY } from '../../copy';
import { SERVICE_MUSIC } from '../../facts/list-rows';
import { useAction, useDownloads } from '../../state/context';

/** The music before and after a service, as the title bar's queue tells of it: both show the same sizes and per cent. */
function progressOf({ entries, refreshRun }: DownloadQueueState) {
  const tracks = [...entries.values()].filter(({ fileId }) => isServiceMusicFileId(fileId));
  const held = tracks.filter(({ status }) => status === 'completed');
  // An entry that is neither completed nor owed lands in neither list, so it is not handed on to
  // the sums.
  const arriving = tracks.filter(({ status }) => isOwedStatus(status));
  return serviceMusicProgress({ held, arriving, run: refreshRun });
}

/** Whether the open folder is that of a brand that shows the music as one thing. */
export function useIsServiceMusic(folder: string | null): boolean {
  // The shell hook stands first in the condition, so that it runs on every render whatever folder
  // is open; behind the && it would be skipped for some folders.
  return wantsServiceMusic(useShellApi().tenant.config?.plugins) && folder === SERVICE_MUSIC;
}

/** "412 MB · Downloading 64%" */
export function useServiceMusicLine(whenHere = ''): string {
  return useDownloadQueue((queue) => {
    const { bytes, active, percent } = progressOf(queue);
    // `whenHere` follows the size with no separator, so the caller brings its own leading space: '
    // downloaded' gives "412 MB downloaded". As soon as something is active, the download text
    // takes its place.
    return `${formatBytes(bytes)}${active > 0 ? ` · Downloading ${percent}%` : whenHere}`;
  });
}

export function ServiceMusicSize(): ReactNode {
  const size = useDownloadQueue((queue) => formatBytes(progressOf(queue).bytes));
  return <Spell>{`${size} used`}</Spell>;
}

/** Its styles share their tracks, so that only all of it can go. */
export function ServiceMusicFolder() {
  const { orders, backToRoot } = useDownloads();
  const { isRunning, run } = useAction('service-music', async () => {
    // A falsy answer means that the music was not removed, and the user stays in the folder.
    if (await orders.removeServiceMusic()) backToRoot();
  });
  const line = useServiceMusicLine(' downloaded');
  return (
    <div className="qx-empty">
      <Icon name="music" />
      <h2 className="qx-title">
        <Spell>{FEATURE_NAME}</Spell>
      </h2>
      <p>
        <Spell>{line}</Spell>
      </p>
      <p className="qx-detail">
        <Spell>{SERVICE_MUSIC_COPY.asOneSet}</Spell>
      </p>
      <div className="qx-actions">
        <Button variant="destructive" size="sm" disabled={isRunning} onClick={run}>
          <Icon name="trash" />
          <span>
            <Spell>{SERVICE_MUSIC_COPY.removeAll}</Spell>
          </span>
        </Button>
      </div>
    </div>
  );
}
