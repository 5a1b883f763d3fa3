/*
 * Declares how a page asks about application updates and hears of them. Checking now and reading
 * the state both answer with a whole `UpdateState`, and the push on `update:state-changed` carries
 * the same type, so a receiver can replace what it holds instead of merging parts.
 */
import { invoke, type Namespaces, push, pushTable } from './define';

export interface UpdateState {
  readonly state: 'unknown' | 'up-to-date' | 'update-available' | 'downloaded' | 'update-required';
  readonly currentVersion: string;
  readonly latestVersion: string | null;
  readonly minimumVersion: string | null;
  readonly releaseNotes: string | null;
  readonly releaseDate: string | null;
  readonly downloadUrl: string | null;
  /** Whole per cent. */
  readonly downloadProgress: number | null;
  readonly updateDownloaded: boolean;
  /**
   * One object or null, so message, detail and timestamp are present together or not at all.
   */
  readonly lastError: { readonly message: string; readonly detail: string; readonly timestamp: number } | null;
  readonly cannotUpdateInPlace: boolean;
  /** The system version that the latest build needs, when this computer is below it. */
  readonly osFloor: { readonly platform: string; readonly required: string; readonly running: string } | null;
  /** Sent once. */
  readonly whatsNew: { readonly version: string; readonly releaseNotes: string | null } | null;
}

export const updateNamespaces = {
  update: {
    checkNow: invoke<[], UpdateState>()('update:check-now'),
    getState: invoke<[], UpdateState>()('update:get-state'),
    restartAndUpdate: invoke()('update:restart-and-update'),
  },
} as const satisfies Namespaces;

/**
 * The channel name stands both as the key and as the first argument; change them together.
 */
export const updatePushes = pushTable({
  'update:state-changed': push<UpdateState>()('update:state-changed', 'controller'),
});
