import type { StopDoors } from '../doors/stop';
import type { HeldDisk } from '../held/held-disk';
import type { KeptCopies } from '../held/kept-copies';
import type { DownloadPorts, MovedFiles } from '../ports';
import type { Attempt, Attempts } from '../queue/attempt/attempts';
import type { QueuePass } from '../queue/queue-pass';
import type { Waits } from '../queue/waits';

/** The seller's replacements, as they reach the queue and everything that names a replaced file. */
export interface FileAliasService {
  /** Moves rows and slides to the new files, each in its turn. Null when there was nothing to move. */
  apply(aliases: unknown, options: AliasOptions): Promise<MovedFiles | null>;
}

export interface AliasOptions {
  /** Who has heard of them. */
  readonly source: string;
  /** An attempt that follows its file to the new one, where any other is stopped and begins anew. */
  readonly follower?: { readonly attempt: Attempt; moved(newFileId: string): void };
}

export interface AliasParts {
  readonly attempts: Attempts;
  readonly waits: Waits;
  readonly pass: QueuePass;
  readonly held: HeldDisk;
  readonly kept: KeptCopies;
  readonly stop: StopDoors;
}

export function createFileAliases(
  ports: Pick<DownloadPorts, 'files' | 'moveToNewFiles' | 'isServiceActive' | 'push' | 'log'>,
  { attempts, waits, pass, held, kept, stop }: AliasParts,
): FileAliasService {
  const { files, isServiceActive, push, log } = ports;

  /** What plays keeps its id: a service goes on by those that it began with. The daily check comes back to the others. */
  const isPlayed = (fileId: string) =>
    isServiceActive() && (files.getById(fileId)?.status === 'completed' || kept.pathOf(fileId) !== null);

  /** Whatever is being fetched under its old id is fetched under the new one. */
  function fetchedAnew<Moved>(oldId: string, newId: string, move: () => Moved): Moved {
    waits.move(oldId, newId);
    if (attempts.of(oldId) === null) return move();
    stop.cancelDownload(oldId);
    const moved = move();
    if (files.exists(newId) && !files.isDownloaded(newId)) {
      files.updateStatus(newId, 'pending');
      pass.processQueue();
    }
    return moved;
  }

  return {
    async apply(aliases, { source, follower }) {
      const replaced: Record<string, string> = {};
      const summary = await ports.moveToNewFiles(aliases, (oldId, newId, move) => {
        if (isPlayed(oldId)) return null;
        replaced[oldId] = newId;
        if (!follower || attempts.of(oldId) !== follower.attempt) return fetchedAnew(oldId, newId, move);
        const moved = move();
        follower.moved(newId);
        return moved;
      });
      const entries = Object.keys(replaced).length;
      if (entries === 0) return null;
      const { applied, merged, slidesTouched, playlistIds, orphanedPaths } = summary;
      if (applied === 0 && merged === 0) return summary;
      orphanedPaths.forEach(held.deleteIfExists);
      push('files:aliases-applied', { aliases: replaced, playlistIds, source });
      const counts = { rewrote: applied, merged, slides: slidesTouched, playlists: playlistIds.length };
      log.event('downloads.alias.applied', { source, aliases: entries, ...counts });
      return summary;
    },
  };
}
