/*
 * Sweeps old preview clips in two passes and adds up what both removed. The first goes through the
 * rows of removed files and judges age by the row's last change. The second reads the preview
 * folders for clips that no row still needs and judges age by the clip's own modification time. A
 * failure on one clip is logged or passed over, and the sweep goes on.
 */
import { dirname, join } from 'node:path';
import { reasonOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';
import type { HeldDisk } from '../held/held-disk';
import { sanitiseFilename } from '../policy/disk-names';
import { isSweepablePreview, previewCutoffSeconds } from '../policy/row-rules';
import type { DownloadPorts } from '../ports';

/** Removes the clips of what was removed long ago; those of items that stay the customer's, and of files that are here, stay. */
export type PreviewSweep = (maxAgeDays: number) => { readonly deletedCount: number; readonly freedBytes: number };

interface Clip {
  readonly path: string;
  readonly fileId: string;
}

export function createPreviewSweep(
  { files, library, disk, nowMs, log }: Pick<DownloadPorts, 'files' | 'library' | 'disk' | 'nowMs' | 'log'>,
  { previewsRoot, held }: { readonly previewsRoot: string; readonly held: HeldDisk },
): PreviewSweep {
  function clipsIn(folder: string): readonly Clip[] {
    return attempt(() => disk.readDir(folder), []).flatMap((name) => {
      // 'a_preview.mp4' yields 'a'; names of any other form are left alone.
      const fileId = /^(.+)_preview\.\w+$/.exec(name)?.[1];
      return fileId === undefined ? [] : { path: join(folder, name), fileId };
    });
  }

  /** Those of no file that is here or may still come, whoever left them. */
  function strayClips(): readonly Clip[] {
    // Folders bear the sanitised item id, so the kept ids must be sanitised alike before they are
    // compared.
    const kept = new Set(library.getKeptItemIds().map(sanitiseFilename));
    const folders = attempt(() => disk.readDir(previewsRoot), []).filter((name) => !kept.has(name));
    const clips = folders.flatMap((name) => clipsIn(join(previewsRoot, name)));
    const states = files.getByIds(clips.map(({ fileId }) => fileId));
    // Any status but 'removed' protects a clip, so files that are queued or failed keep theirs.
    const needed = new Set(states.filter(({ status }) => status !== 'removed').map(({ fileId }) => fileId));
    return clips.filter(({ fileId }) => !needed.has(fileId));
  }

  return (maxAgeDays) => {
    // In seconds, as the rows count: 30 days put the cutoff 2,592,000 seconds before now.
    const cutoffSec = previewCutoffSeconds(Math.floor(nowMs() / 1000), maxAgeDays);
    let [deletedCount, freedBytes] = [0, 0];

    function remove({ path, fileId }: Clip): void {
      try {
        // Read before the removal, after which there is nothing left to measure; if either step
        // throws, neither total changes.
        const bytes = disk.size(path);
        held.removePath(path);
        deletedCount += 1;
        freedBytes += bytes;
      } catch (failure) {
        log.warn('downloads.preview.sweep-failed', { fileId, reason: reasonOf(failure) });
      }
    }

    for (const row of files.getByStatus('removed')) {
      const { fileId, previewLocalPath, previewImagePath, updatedAt } = row;
      // A row without a time of change counts as old, and one without preview paths needs no
      // write.
      if (!isSweepablePreview(row) || (updatedAt ?? 0) > cutoffSec || !(previewLocalPath || previewImagePath)) continue;
      if (previewLocalPath && disk.exists(previewLocalPath)) remove({ path: previewLocalPath, fileId });
      files.clearPreviewPaths(fileId);
    }
    for (const clip of strayClips()) {
      // A clip whose time can't be read counts as newer than any cutoff and stays.
      const changedMs = attempt(() => disk.mtimeMs(clip.path), Number.POSITIVE_INFINITY);
      if (changedMs > cutoffSec * 1000) continue;
      remove(clip);
      // Only an empty one goes.
      attempt(() => disk.removeDir(dirname(clip.path)), undefined);
    }
    return { deletedCount, freedBytes };
  };
}
