import type { DownloadedFile } from '../files/file-row';
import type { PlaybackFault, Played } from '../files/playback-fault';
import { invoke, type Namespaces, push, pushTable } from './define';

/** One item of My Media. */
export interface LegacyFileRow extends DownloadedFile {
  readonly file_missing: boolean;
  /** The file that it plays is the application's own copy. */
  readonly saved_in_app: boolean;
}

export interface UserMediaImportReport {
  readonly registered: readonly DownloadedFile[];
  /** The files refused, each with the reason in words. */
  readonly errors: readonly { readonly path: string; readonly error: string }[];
  readonly canceled?: true;
}

export interface UserMediaRemoveReport {
  readonly deleted: true;
  readonly slidesAffected: number;
  readonly affectedPlaylistIds: readonly string[];
}

export type UserMediaRelinkReport =
  | { readonly status: 'refused'; readonly error: string }
  | { readonly status: 'canceled' }
  /** Another file than the item's; it waits for the operator's yes. */
  | { readonly status: 'different'; readonly path: string }
  | { readonly status: 'relinked'; readonly changed: boolean };

export interface UserMediaPoster {
  readonly fileId: string;
  /** A photo's small picture as WebP, a film's as JPEG. */
  readonly dataUrl?: string;
  /** Seconds. */
  readonly duration?: number;
  readonly played?: Played;
}

export interface UserMediaPosterReport {
  readonly posterSaved: boolean;
  readonly durationSaved: boolean;
  readonly posterPath?: string;
  readonly fault: PlaybackFault | null;
  readonly reason?:
    | 'file_not_found'
    | 'file_removed'
    | 'already_has_poster'
    | 'invalid_data_url'
    | 'capture_too_small'
    | 'write_failed';
}

/** Whether the application keeps copies of the operator's own files, and how far it has got. */
export interface KeepCopyState {
  readonly on: boolean;
  readonly copying: { readonly done: number; readonly total: number; readonly paused: boolean } | null;
  readonly stopped: { readonly reason: 'no-room' | 'some-failed'; readonly left: number } | null;
}

export interface TurnOnPlan {
  readonly files: number;
  readonly bytes: number;
  readonly freeBytes: number | null;
  readonly neededBytes: number;
  readonly enoughSpace: boolean;
}

export interface TurnOnReport {
  readonly on: boolean;
  readonly refused?: 'not-enough-space';
}

export interface TurnOffPlan {
  readonly copies: number;
  readonly bytes: number;
  readonly originalsGone: readonly NamedFile[];
}

export interface TurnOffReport {
  readonly restored: number;
  /** Copies that are their item's only file now. */
  readonly keptCopies: readonly NamedFile[];
}

export interface NamedFile {
  readonly fileId: string;
  readonly name: string;
}

export type SaveInAppResult = 'saved' | 'setting-off' | 'item-gone' | 'no-room' | 'failed';
export type DeleteCopyResult = 'service-playing' | 'no-copy' | 'original-missing' | 'restored';

export interface MyMediaHeldItem {
  readonly fileId: string;
  readonly keptCopy: boolean;
  readonly name: string;
  readonly mediaType: string | null;
  /** Unix seconds; 0 when unknown. */
  readonly addedAt: number;
  readonly thumbnailPath: string | null;
  readonly localPath: string | null;
  readonly contentHash: string | null;
  readonly durationSeconds: number | null;
  readonly extension: string | null;
  readonly inAppBytes: number;
  /** Null where all of it plays. */
  readonly playbackFault: PlaybackFault | null;
}

export const userMediaNamespaces = {
  userMedia: {
    import: invoke<[], UserMediaImportReport>()('user-media:import'),
    register: invoke<[filePaths: readonly string[]], UserMediaImportReport>()('user-media:register'),
    list: invoke<[], readonly LegacyFileRow[]>()('user-media:list'),
    remove: invoke<[fileId: string], UserMediaRemoveReport>()('user-media:remove'),
    relocate: invoke<[fileId: string], UserMediaRelinkReport>()('user-media:relocate'),
    relink: invoke<[fileId: string, path: string, useDifferent: boolean], UserMediaRelinkReport>()('user-media:relink'),
    setTitle: invoke<[fileId: string, title: string], LegacyFileRow | null>()('user-media:set-title'),
    allowedExtensions: invoke<[], readonly string[]>()('user-media:allowed-extensions'),
    extensionsByType: invoke<[], Record<'video' | 'audio' | 'image', string[]>>()('user-media:extensions-by-type'),
    savePoster: invoke<[poster: UserMediaPoster], UserMediaPosterReport>()('user-media:save-poster'),
    keepCopyState: invoke<[], KeepCopyState>()('user-media:keep-copy-state'),
    planKeepCopyOn: invoke<[], TurnOnPlan>()('user-media:keep-copy-plan-on'),
    keepCopyOn: invoke<[copyExisting: boolean], TurnOnReport>()('user-media:keep-copy-on'),
    planKeepCopyOff: invoke<[], TurnOffPlan>()('user-media:keep-copy-plan-off'),
    keepCopyOff: invoke<[deleteCopies: boolean], TurnOffReport>()('user-media:keep-copy-off'),
    cancelCopying: invoke()('user-media:keep-copy-cancel'),
    saveInApp: invoke<[fileId: string], SaveInAppResult>()('user-media:save-in-app'),
    unsavedCount: invoke<[], number>()('user-media:unsaved-count'),
    saveAll: invoke<[], TurnOnReport>()('user-media:save-all'),
    held: invoke<[], readonly MyMediaHeldItem[]>()('user-media:held'),
    /** The items whose copy is their only file now; null while a service plays. */
    originalsGone: invoke<[], readonly string[] | null>()('user-media:originals-gone'),
    /** Whether all that is left of an item's file goes with it: its copy, or what was fetched. Also while a service plays. */
    isOnlyCopy: invoke<[fileId: string], boolean>()('user-media:is-only-copy'),
    deleteCopy: invoke<[fileId: string], DeleteCopyResult>()('user-media:delete-copy'),
  },
} as const satisfies Namespaces;

export const userMediaPushes = pushTable({
  'user-media:keep-copy-changed': push<KeepCopyState>()('user-media:keep-copy-changed', 'controller'),
});
