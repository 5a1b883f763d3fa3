import type { CloudFailure } from '../../../../../../shared/ipc/cloud-sync';
import type { StoreContext } from '../context';
import type { CloudData } from './cloud-state';

/** What each part of the account's playlists stands on. */
export interface CloudContext extends StoreContext {
  readonly cloud: CloudData;
  /** Whether the sign-in lacks a permission. The operator is then offered to sign in again, and told nothing else. */
  readonly lacksPermission: (answer: CloudFailure) => boolean;
}
