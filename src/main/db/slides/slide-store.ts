import type { RepositoryPorts } from '../repository-ports';
import type { PlayedFile } from './document/document-cells';
import { createPositions, type Positions } from './order/positions';
import { createPlaylistStamps, type PlaylistStamps } from './playlist-stamps';
import { createSlideReads, type SlideReads } from './slide-reads';

/** What every group of the slide operations stands on. */
export interface SlideStore extends RepositoryPorts {
  readonly reads: SlideReads;
  readonly positions: Positions;
  readonly stamps: PlaylistStamps;
  /** Null for a file that has no row on this computer. */
  fileOf(fileId: string): PlayedFile | null;
}

export function createSlideStore(ports: RepositoryPorts): SlideStore {
  const { db } = ports;
  return {
    ...ports,
    reads: createSlideReads(db),
    positions: createPositions(db),
    stamps: createPlaylistStamps(ports),
    fileOf: (fileId) =>
      db
        .statement<[string], PlayedFile>(
          'SELECT media_type AS mediaType, duration_seconds AS durationSeconds FROM files WHERE file_id = ?',
        )
        .get(fileId),
  };
}
