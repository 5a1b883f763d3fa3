/*
 * Declares what the playlists' store is given from outside, and the wider context that its parts
 * are handed. Bridge, shell and log are narrowed to what is used, so a part that needs more must
 * widen the Pick here. It is all types, and leaves nothing at run time.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { Log } from '../../../../../shared/log';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import type { startAndPresent } from '../../../window/playback/start-and-present';
import type { ShellActions } from '../../../window/state/shell-store';
import type { Question } from '../../../window/tools/question';
import type { OpenRows } from './open/open-rows';
import type { PendingEdits } from './pending-edits';
import type { PlaylistsData } from './state';

/** The bridge, as far as playlists go. */
export type PlaylistsApi = Pick<
  CorvaneAPI,
  'playlists' | 'playback' | 'cloudSync' | 'downloadManager' | 'catalogue' | 'defaults' | 'store' | 'update' | 'on'
>;

/** What the playlists' store is made over. */
export interface PlaylistsPorts {
  readonly api: PlaylistsApi;
  readonly shell: Pick<
    ShellActions,
    'showOffcanvas' | 'hideOffcanvas' | 'navigateTo' | 'setSingleRequestSource' | 'requestSignIn'
  >;
  readonly log: Pick<Log, 'warn'>;
  /**
   * Only the signature is imported; the function itself is handed in.
   */
  readonly startAndPresent: typeof startAndPresent;
  /** What keeps a slideshow's service music from playing. */
  readonly musicIssue: (slideshow: SlideRow) => string | null;
}

/** What its parts share. */
export interface StoreContext extends PlaylistsPorts {
  /**
   * Read it anew after an await, since the open playlist may have changed.
   */
  readonly data: PlaylistsData;
  readonly rows: OpenRows;
  /**
   * Flush these before anything that works from the stored playlist.
   */
  readonly edits: PendingEdits;
  readonly question: Question;
}
