import { isUserMedia } from '../../../shared/files/access-type';
import { resolveAliasId } from '../../../shared/files/file-aliases';
import { codeOf, type Log, reasonOf } from '../../../shared/log';
import { isObject, nonEmptyString } from '../../../shared/values/json';
import type { CatalogueCacheRepository } from '../../db/caches/catalogue-cache-repository';
import type { Db } from '../../db/db';
import type { FileRow } from '../../db/schema';
import { inTurns } from '../../utils/in-turns';
import type { MovedReferences, MoveReferences } from './move-references';
import type { FileMove, MoveFileRow } from './move-row';

/**
 * Brings all that this computer holds of replaced files over to those in their place. `aliases` leads from old ids to new
 * ones, as the store sends it. Each file is moved whole in its turn, or stays as it is; it never fails.
 */
export type ApplyFileAliases = (aliases: unknown, inItsTurn?: MoveInTurn) => Promise<AppliedAliases>;

/** Does what goes with the move of one file. Null leaves the file where it is. */
export type MoveInTurn = <Moved>(oldId: string, newId: string, move: () => Moved) => Moved | null;

export interface AppliedAliases {
  /** How many files changed anything. */
  readonly applied: number;
  /** Of how many both were held. */
  readonly merged: number;
  readonly slidesTouched: number;
  readonly playlistIds: readonly string[];
  /** What lies there belongs to no file any more. */
  readonly orphanedPaths: readonly string[];
  /** The old ids of those that couldn't be moved. */
  readonly failed: readonly string[];
}

export interface AliasApplierPorts {
  readonly files: { getById(fileId: string): FileRow | null; isPathHeld(path: string): boolean };
  readonly catalogueCache: Pick<CatalogueCacheRepository, 'clearItemDetail'>;
  readonly moveRow: MoveFileRow;
  readonly moveReferences: MoveReferences;
  readonly transact: Db['transaction'];
  /** Has the transaction that runs check foreign keys at its end: a renamed file is named by its old id until all is moved. */
  readonly deferForeignKeys: () => void;
  readonly log: Log;
}

type Moved = FileMove & MovedReferences;

export function createSlideAliasApplier(ports: AliasApplierPorts): ApplyFileAliases {
  const { files, transact, log } = ports;

  /** The operator's own files are nobody's to replace, whatever the map names. */
  const isOwnFile = (fileId: string) => isUserMedia(files.getById(fileId)?.accessType);

  function move(oldId: string, newId: string): Moved | null {
    try {
      return transact(() => {
        ports.deferForeignKeys();
        const row = ports.moveRow(oldId, newId);
        const references = ports.moveReferences(oldId, newId);
        row.finish();
        return { ...row, ...references };
      });
    } catch (failure) {
      log.warn('playlists.aliases.entry-failed', { oldFileId: oldId, newFileId: newId, ...described(failure) });
      return null;
    }
  }

  /** The details kept of an item list the old file. */
  function forgetDetails(rows: readonly FileRow[]): void {
    const items = new Map(
      rows.map(({ productId, variantId }) => [JSON.stringify([productId, variantId]), { productId, variantId }]),
    );
    try {
      transact(() => {
        for (const { productId, variantId } of items.values())
          ports.catalogueCache.clearItemDetail(productId, variantId);
      });
    } catch (failure) {
      log.warn('playlists.aliases.cache-clear-failed', { pairs: items.size, ...described(failure) });
    }
  }

  return async (aliases, inItsTurn = (_oldId, _newId, move) => move()) => {
    const outcomes = await inTurns(aliasEntries(aliases), ([oldId, newId]) => {
      if (isOwnFile(oldId) || isOwnFile(newId)) return null;
      const held = files.getById(oldId) ?? files.getById(newId);
      return inItsTurn(oldId, newId, () => ({ oldId, held, moved: move(oldId, newId) }));
    });
    const entries = outcomes.filter((outcome) => outcome !== null);
    if (entries.length === 0) return NOTHING;

    const moves = entries.flatMap(({ moved }) => moved ?? []);
    forgetDetails(entries.flatMap(({ held }) => held ?? []));

    const left = new Set(moves.flatMap(({ leftPath }) => leftPath ?? []));
    const summary: AppliedAliases = {
      applied: moves.filter(({ isRowMoved, isAnyMoved }) => isRowMoved || isAnyMoved).length,
      merged: moves.filter(({ isMerged }) => isMerged).length,
      slidesTouched: moves.reduce((count, { slides }) => count + slides, 0),
      playlistIds: [...new Set(moves.flatMap(({ playlistIds }) => playlistIds))],
      orphanedPaths: [...left].filter((path) => !files.isPathHeld(path)),
      failed: entries.filter(({ moved }) => !moved).map(({ oldId }) => oldId),
    };
    log.event('playlists.aliases.applied', {
      aliases: entries.length,
      rewrote: summary.applied,
      merged: summary.merged,
      slides: summary.slidesTouched,
      playlists: summary.playlistIds.length,
      failed: summary.failed.length,
    });
    return summary;
  };
}

const NOTHING: AppliedAliases = {
  applied: 0,
  merged: 0,
  slidesTouched: 0,
  playlistIds: [],
  orphanedPaths: [],
  failed: [],
};

/** Each replaced file with the one that stands in its place at last. */
function aliasEntries(aliases: unknown): [oldId: string, newId: string][] {
  if (!isObject(aliases)) return [];
  return Object.entries(aliases)
    .filter(([oldId, newId]) => oldId !== '' && nonEmptyString(newId) && newId !== oldId)
    .map(([oldId]): [string, string] => [oldId, resolveAliasId(aliases, oldId)])
    .filter(([oldId, newId]) => newId !== oldId);
}

function described(failure: unknown): { error: string; code: string; reason: string } {
  const error = failure instanceof Error ? failure.name : 'unknown';
  return { error, code: codeOf(failure), reason: reasonOf(failure).slice(0, 200) };
}
