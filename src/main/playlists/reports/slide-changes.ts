import { type Log, reasonOf } from '../../../shared/log';
import type { Db } from '../../db/db';
import type { TransitionRow } from '../../db/schema';
import type { SlideRecord } from '../../db/slides/slide-reads';

/** What became of a playlist's slides, for those who follow it: the pads that it needs now are fetched, for one. */
export type SlidesChange =
  | { readonly kind: SlidesChangeOfPlaylist; readonly playlistId: string }
  | { readonly kind: 'slide-rewritten'; readonly before: SlideRecord; readonly after: SlideRecord }
  | { readonly kind: 'connector-set'; readonly playlistId: string; readonly type: TransitionRow['type'] };

type SlidesChangeOfPlaylist = 'slide-added' | 'key-offset-saved' | 'audio-added' | 'media-replaced' | 'key-resolved';

export type SlidesListener = (change: SlidesChange) => void;

/** Tells every listener, in their order, once what it tells of is stored for good, and never of what was undone. */
export type ReportSlidesChanged = (change: SlidesChange) => void;

export function createSlideReports(
  listeners: readonly SlidesListener[],
  { afterCommit, log }: { readonly afterCommit: Db['afterCommit']; readonly log: Log },
): ReportSlidesChanged {
  // What is stored stays stored: a listener that fails neither fails its writer nor keeps the next from hearing.
  const tell = (listener: SlidesListener, change: SlidesChange) => {
    try {
      listener(change);
    } catch (failure) {
      log.warn('playlists.slides-changed.listener-failed', { kind: change.kind, reason: reasonOf(failure) });
    }
  };
  return (change) =>
    afterCommit(() => {
      for (const listener of listeners) tell(listener, change);
    });
}
