import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import type { Log } from '../../../../../shared/log';
import type { SlideRow } from '../../../../../shared/playlists/editor/slide-row';
import type { startAndPresent } from '../../../window/playback/start-and-present';
import type { ShellActions } from '../../../window/state/shell-store';

/** The bridge, as far as playlists go. */
export type PlaylistsApi = Pick<
  CorvaneAPI,
  'playlists' | 'playback' | 'cloudSync' | 'downloadManager' | 'catalogue' | 'defaults' | 'store' | 'update' | 'on'
>;

/** What the store stands on. */
export interface PlaylistsPorts {
  readonly api: PlaylistsApi;
  readonly shell: Pick<
    ShellActions,
    'showOffcanvas' | 'hideOffcanvas' | 'navigateTo' | 'setSingleRequestSource' | 'requestSignIn'
  >;
  readonly log: Pick<Log, 'warn'>;
  readonly startAndPresent: typeof startAndPresent;
  /** What keeps a slideshow's service music from playing. */
  readonly musicIssue: (slideshow: SlideRow) => string | null;
}
