/*
 * Lists the log names for installing the playlists that come with the account, with the facts of
 * each. Some lines concern the whole run and carry counts or a message; others concern one entry
 * and mostly carry its `defaultId`.
 */
import type { NoFacts } from '../facts';

/** The playlists that come with the account. */
export interface IncludedPlaylistEvents {
  'defaults.install.completed': { installed: number; offered: number };
  'defaults.install.ended': { written: number; filledIn: number };
  'defaults.install.entry-failed': {
    /**
     * Optional, for a failure that can be put down to one column.
     */
    column?: string;
    name: string;
    message: string;
    defaultId: string;
  };
  'defaults.install.entry-installed': { defaultId: string; playlistId: string };
  'defaults.install.entry-skipped': {
    defaultId: string;
    reason:
      | 'app-too-new'
      | 'app-too-old'
      | 'invalid-max-version'
      | 'invalid-min-version'
      | 'missing-slides'
      | 'user-file-refs';
  };
  'defaults.install.entry-skipped-id': NoFacts;
  'defaults.install.entry-skipped-malformed': NoFacts;
  'defaults.install.fetch-failed': { message: string };
  'defaults.install.hydrate-failed': {
    /**
     * The same four facts as `defaults.install.entry-failed`; only the name tells the two apart.
     */
    column?: string;
    name: string;
    message: string;
    defaultId: string;
  };
  'defaults.install.invalid-wrapper': { version: number | null; expected: number };
  'defaults.install.request-failed': { message: string };
}
