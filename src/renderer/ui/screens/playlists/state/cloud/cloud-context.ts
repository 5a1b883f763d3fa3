import type { CloudFailure } from '../../../../../../shared/ipc/cloud-sync';
import type { OpenRows } from '../open/open-rows';
import type { PlaylistsPorts } from '../ports';
import type { PlaylistsActions, PlaylistsData } from '../state';
import type { CloudData } from './cloud-state';

export interface CloudPorts
  extends Pick<PlaylistsPorts, 'api' | 'shell'>,
    Pick<
      PlaylistsActions,
      'question' | 'load' | 'openEditor' | 'showEmptyState' | 'openDialog' | 'flushSlideEdits' | 'startDownloadBatch'
    > {
  readonly data: PlaylistsData;
  readonly rows: OpenRows;
}

/** What each part of the account's playlists stands on. */
export interface CloudContext extends CloudPorts {
  readonly cloud: CloudData;
  /** Whether the sign-in lacks a permission. The operator is then offered to sign in again, and told nothing else. */
  readonly lacksPermission: (answer: CloudFailure) => boolean;
}
