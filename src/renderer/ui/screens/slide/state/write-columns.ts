import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { PLAYBACK_REFUSAL_COPY } from '../../../../../shared/customer-copy/playlists';
import type { Columns } from '../../../../../shared/ipc/playlists';
import { reasonOf } from '../../../../../shared/log';
import { type SlideRow, withColumns } from '../../../../../shared/playlists/editor/slide-row';
import { type PlaylistsStore, tellNotSaved } from '../../playlists/editor';

/** Stores columns of a slide and answers it as it is then; null for one that has gone. The operator is told of a failure. */
export const columnWriter =
  (playlists: PlaylistsStore, api: Pick<CorvaneAPI, 'playlists'>) =>
  async (row: SlideRow, columns: Columns): Promise<SlideRow | null> => {
    if (Object.keys(columns).length === 0) return row;
    try {
      const answer = await api.playlists.updateSlide({ slideId: row.id, data: columns });
      if (!answer) throw new Error(PLAYBACK_REFUSAL_COPY.slideGone);
    } catch (failure) {
      tellNotSaved();
      if (reasonOf(failure) === PLAYBACK_REFUSAL_COPY.slideGone) return null;
      throw failure;
    }
    playlists.slideColumnsWritten(row.id, columns);
    return withColumns(row, columns);
  };
