import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { Columns } from '../../../../../shared/ipc/playlists';
import { type SlideRow, withColumns } from '../../../../../shared/playlists/editor/slide-row';
import { type PlaylistsStore, tellNotSaved } from '../../playlists/editor';

/** Stores columns of a slide and answers it as it is then; null when that was refused, and the operator has been told. */
export const columnWriter =
  (playlists: PlaylistsStore, api: Pick<CorvaneAPI, 'playlists'>) =>
  async (row: SlideRow, columns: Columns): Promise<SlideRow | null> => {
    if (Object.keys(columns).length === 0) return row;
    const answer = await api.playlists.updateSlide({ slideId: row.id, data: columns }).catch(() => null);
    if (!answer) {
      tellNotSaved();
      return null;
    }
    playlists.slideColumnsWritten(row.id, columns);
    return withColumns(row, columns);
  };
