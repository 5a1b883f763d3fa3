import { resolveAliasId } from '../../../shared/files/file-aliases';
import type { Log } from '../../../shared/log';
import { isObject, nonEmptyString } from '../../../shared/values/json';
import type { FileRepository } from '../../db/files/file-repository';
import type { Push } from '../../utils/push-service';
import type { AliasSteps, FileAliasService } from '../parts';

export interface FileAliasPorts {
  readonly files: Pick<FileRepository, 'getByIds' | 'updateStatus'>;
  /** Moves rows and slides to the new files. It never fails. */
  applyToLibrary(aliases: Readonly<Record<string, string>>): AppliedAliases;
  isServiceActive(): boolean;
  readonly push: Push;
  readonly log: Log;
}

interface AppliedAliases {
  readonly applied: number;
  readonly merged: number;
  readonly slidesTouched: number;
  readonly playlistIds: readonly string[];
  readonly orphanedPaths: readonly string[];
}

/** The seller's replacements, as they reach the queue and everything that names a replaced file. */
export function createFileAliases(ports: FileAliasPorts, steps: AliasSteps): FileAliasService {
  const { files, applyToLibrary, isServiceActive, push, log } = ports;
  const { active, isKept, deleteIfExists } = steps;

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
    return entries.filter(([oldId]) => !here.has(oldId) && !isKept(oldId));
  }

  /** Whatever is being fetched under its old id is fetched under the new one. Answers the new ids. */
  function stopFetching(oldIds: readonly string[], aliases: unknown): readonly string[] {
    return oldIds.flatMap((oldId) => {
      const newId = resolveAliasId(aliases, oldId);
      active.moveWaiter(oldId, newId);
      if (!active.has(oldId)) return [];
      active.cancel(oldId);
      return newId;
    });
  }

  function fetchAgain(fileIds: readonly string[]): void {
    const waiting = files.getByIds(fileIds).filter(({ status }) => status !== 'completed');
    for (const { fileId } of waiting) files.updateStatus(fileId, 'pending');
    if (waiting.length > 0) active.processQueue();
  }

  return {
    resolveId: resolveAliasId,
    apply(aliases, { source, skipActive }) {
      const entries = applicable(aliases);
      if (entries.length === 0) return null;
      const record = Object.fromEntries(entries);
      const oldIds = entries.map(([oldId]) => oldId).filter((oldId) => oldId !== skipActive);
      const stopped = stopFetching(oldIds, record);
      const summary = applyToLibrary(record);
      fetchAgain(stopped);
      const { applied, merged, slidesTouched, playlistIds, orphanedPaths } = summary;
      if (applied === 0 && merged === 0) return summary;
      orphanedPaths.forEach(deleteIfExists);
      push('files:aliases-applied', { aliases: record, playlistIds, source });
      const counts = { rewrote: applied, merged, slides: slidesTouched, playlists: playlistIds.length };
      log.event('downloads.alias.applied', { source, aliases: entries.length, ...counts });
      return summary;
    },
  };
}
