import { resolveAliasId } from '../../../shared/files/file-aliases';
import { isObject, nonEmptyString } from '../../../shared/values/json';
import type { StopDoors } from '../doors/stop';
import type { HeldDisk } from '../held/held-disk';
import type { KeptCopies } from '../held/kept-copies';
import type { DownloadPorts, MovedFiles } from '../ports';
import type { Attempts } from '../queue/attempt/attempts';
import type { QueuePass } from '../queue/queue-pass';
import type { Waits } from '../queue/waits';

/** The seller's replacements, as they reach the queue and everything that names a replaced file. */
export interface FileAliasService {
  resolveId(aliases: unknown, fileId: string): string;
  /** Moves rows and slides to the new files. Null when the map holds no replacement. */
  apply(aliases: unknown, options: { readonly source: string; readonly skipActive?: string }): MovedFiles | null;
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
  function applicable(aliases: unknown): readonly (readonly [oldId: string, newId: string])[] {
    const entries = isObject(aliases)
      ? Object.entries(aliases).flatMap(([oldId, newId]) =>
          oldId !== '' && nonEmptyString(newId) && newId !== oldId ? [[oldId, newId] as const] : [],
        )
      : [];
    if (entries.length === 0 || !isServiceActive()) return entries;
    const rows = files.getByIds(entries.map(([oldId]) => oldId));
    const here = new Set(rows.filter(({ status }) => status === 'completed').map(({ fileId }) => fileId));
    return entries.filter(([oldId]) => !here.has(oldId) && kept.pathOf(oldId) === null);
  }

  /** Whatever is being fetched under its old id is fetched under the new one. Answers the new ids. */
  function stopFetching(oldIds: readonly string[], aliases: unknown): readonly string[] {
    return oldIds.flatMap((oldId) => {
      const newId = resolveAliasId(aliases, oldId);
      waits.move(oldId, newId);
      if (attempts.of(oldId) === null) return [];
      stop.cancelDownload(oldId);
      return newId;
    });
  }

  function fetchAgain(fileIds: readonly string[]): void {
    const waiting = files.getByIds(fileIds).filter(({ status }) => status !== 'completed');
    for (const { fileId } of waiting) files.updateStatus(fileId, 'pending');
    if (waiting.length > 0) pass.processQueue();
  }

  return {
    resolveId: resolveAliasId,
    apply(aliases, { source, skipActive }) {
      const entries = applicable(aliases);
      if (entries.length === 0) return null;
      const record = Object.fromEntries(entries);
      const oldIds = entries.map(([oldId]) => oldId).filter((oldId) => oldId !== skipActive);
      const stopped = stopFetching(oldIds, record);
      const summary = ports.moveToNewFiles(record);
      fetchAgain(stopped);
      const { applied, merged, slidesTouched, playlistIds, orphanedPaths } = summary;
      if (applied === 0 && merged === 0) return summary;
      orphanedPaths.forEach(held.deleteIfExists);
      push('files:aliases-applied', { aliases: record, playlistIds, source });
      const counts = { rewrote: applied, merged, slides: slidesTouched, playlists: playlistIds.length };
      log.event('downloads.alias.applied', { source, aliases: entries.length, ...counts });
      return summary;
    },
  };
}
