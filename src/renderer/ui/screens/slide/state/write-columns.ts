import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { type Columns, SLIDE_GONE } from '../../../../../shared/ipc/playlists';
import { codeOf } from '../../../../../shared/log';
import { type SlideRow, withColumns } from '../../../../../shared/playlists/editor/slide-row';
import { type PlaylistsStore, tellNotSaved } from '../../playlists/editor';

/** Stores columns of a slide and answers it as it is then; null for one that has gone. The operator is told of a failure. */
export const columnWriter =
  (playlists: PlaylistsStore, api: Pick<CorvaneAPI, 'playlists'>) =>
  async (row: SlideRow, columns: Columns): Promise<SlideRow | null> => {
    if (Object.keys(columns).length === 0) return row;
    const isStored = await api.playlists.updateSlide({ slideId: row.id, data: columns }).then(Boolean, (failure) => {
      if (codeOf(failure) === SLIDE_GONE) return false;
      tellNotSaved(failure);
      throw failure;
    });
    if (!isStored) {
      tellNotSaved();
      return null;
    }
    playlists.slideColumnsWritten(row.id, columns);
    return withColumns(row, columns);
  };
