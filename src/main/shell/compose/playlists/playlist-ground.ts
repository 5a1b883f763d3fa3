/*
 * Gathers the ports that playlists and song slides share, and builds the order upkeep and the
 * slide reporter on them. Both are given the same object, so they work with one transaction
 * function, one after-commit hook and one log. What reacts to a changed slide is handed in as the
 * single listener, and the repair of slide shapes likewise comes from the caller.
 */
import type { FileRepository } from '../../../db/files/file-repository';
import { systemClock } from '../../../db/repository-ports';
import { createOrderUpkeep, type OrderUpkeep, type OrderUpkeepPorts } from '../../../playlists/order/order-upkeep';
import type { PlaylistsGround } from '../../../playlists/ports';
import {
  createSlideReports,
  type ReportSlidesChanged,
  type SlidesListener,
} from '../../../playlists/reports/slide-changes';
import { createStoredLog } from '../../../playlists/reports/stored-log';
import type { Launch } from '../application/launch';
import type { LibraryGround } from '../library/library-ground';

/** What the playlists and their songs both stand on. */
export interface ComposedPlaylistGround extends PlaylistsGround {
  readonly files: FileRepository;
  readonly order: OrderUpkeep;
  readonly reportSlidesChanged: ReportSlidesChanged;
}

export function composePlaylistGround(
  { log }: Launch,
  { repositories, database, markFileUsed }: LibraryGround,
  repairSlideShapes: OrderUpkeepPorts['repairSlideShapes'],
  listener: SlidesListener,
): ComposedPlaylistGround {
  const { db } = database;
  // `satisfies` checks the object but keeps its own narrower type, so `files` is still the full
  // repository that the returned ground promises.
  const ground = {
    playlists: repositories.playlists,
    files: repositories.files,
    markFileUsed,
    transact: db.transaction,
    afterCommit: db.afterCommit,
    clock: systemClock,
    log: createStoredLog(log, db.afterCommit),
  } satisfies PlaylistsGround;
  return {
    ...ground,
    order: createOrderUpkeep({ ...ground, repairSlideShapes }),
    reportSlidesChanged: createSlideReports([listener], ground),
  };
}
