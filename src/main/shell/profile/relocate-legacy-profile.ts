import { join } from 'node:path';
import { codeOf } from '../../../shared/log';
import { attempt } from '../../../shared/values/attempt';
import { isSquirrelHookLaunch } from '../boot/squirrel-hooks';
import { createMoveLock, type LockFiles, type MoveLockDeps } from './move-lock';

/** How the one-time move of the previous release's profile ended. */
export type ProfileMove =
  | {
      readonly kind: 'moved';
      /** Where a folder that was in the way lies now. */
      readonly setAside: string | null;
      readonly markerError: string | null;
      readonly linkError: string | null;
    }
  | { readonly kind: 'skipped'; readonly reason: SkipReason }
  /** This launch runs in the previous release's folder, `userData`; the next one tries again. */
  | { readonly kind: 'deferred'; readonly code: string; readonly userData: string };

export type SkipReason =
  | 'no-predecessor'
  | 'not-packaged'
  | 'override'
  | 'squirrel-hook'
  | 'same-folder'
  | 'no-legacy'
  | 'legacy-is-link'
  | 'no-legacy-profile'
  | 'fresh-populated'
  | 'raced';

export interface MovingApp {
  readonly isPackaged: boolean;
  readonly name: string;
  getPath(path: 'appData'): string;
  setPath(path: 'userData' | 'logs', folder: string): void;
}

/** Synchronous; what can't be done throws. */
export interface ProfileFiles extends LockFiles {
  /** Looks at a path without following a link; null when it can't. */
  lstat(path: string): { isDirectory(): boolean; isSymbolicLink(): boolean; readonly mtimeMs: number } | null;
  exists(path: string): boolean;
  readdir(path: string): readonly string[];
  rename(from: string, to: string): void;
  /** Removes an empty folder only. */
  rmdir(path: string): void;
  /** Makes `at` a link to the folder `target`. */
  link(target: string, at: string): void;
  writeFile(path: string, text: string): void;
}

export interface RelocationDeps extends MoveLockDeps {
  readonly app: MovingApp;
  readonly argv: readonly string[];
  readonly appVersion: string;
  /** Null when this edition has no predecessor. */
  readonly legacyName: string | null;
  /** One of these makes a folder a profile of the previous release. */
  readonly legacyFiles: readonly string[];
  /** One of these makes a folder a profile of this release. */
  readonly freshFiles: readonly string[];
  /** The profile folder was chosen from outside. */
  readonly hasOverride: boolean;
  readonly isInUse: (folder: string) => boolean;
  readonly files: ProfileFiles;
}

/** Its presence alone makes a folder a profile of this release. */
const PROFILE_MOVE_MARKER = 'profile-moved.json';
const RENAME_ATTEMPTS = 3;
const RENAME_RETRY_MS = 100;
/** On Windows, a virus scanner or an indexer refuses a rename for a moment. */
const TRANSIENT_CODES = ['EPERM', 'EBUSY', 'EACCES'];

/**
 * Renames the previous release's profile folder to this release's name, so that the operator finds everything as it was.
 * It deletes nothing, never throws, and may run in two launches at once.
 */
export function relocateLegacyProfile(deps: RelocationDeps): ProfileMove {
  const { app, argv, appVersion, legacyName, legacyFiles, freshFiles, hasOverride, isInUse, files, now, sleep } = deps;
  if (legacyName === null) return skipped('no-predecessor');
  if (!app.isPackaged) return skipped('not-packaged');
  if (hasOverride) return skipped('override');
  if (isSquirrelHookLaunch(argv)) return skipped('squirrel-hook');

  const legacy = join(app.getPath('appData'), legacyName);
  const fresh = join(app.getPath('appData'), app.name);
  if (legacy === fresh) return skipped('same-folder');

  const holdsOneOf = (folder: string, names: readonly string[]) =>
    names.some((name) => files.exists(join(folder, name)));
  const isFreshProfile = () => holdsOneOf(fresh, [...freshFiles, PROFILE_MOVE_MARKER]);
  const isLegacyFolder = () => {
    const found = files.lstat(legacy);
    return found !== null && !found.isSymbolicLink() && found.isDirectory();
  };

  /** Why there is nothing to move; null when there is. */
  function reasonToSkip(): SkipReason | null {
    if (files.lstat(legacy)?.isSymbolicLink()) return 'legacy-is-link';
    if (!isLegacyFolder()) return 'no-legacy';
    if (!holdsOneOf(legacy, legacyFiles)) return 'no-legacy-profile';
    return isFreshProfile() ? 'fresh-populated' : null;
  }

  function defer(code: string): ProfileMove {
    app.setPath('userData', legacy);
    return { kind: 'deferred', code, userData: legacy };
  }

  /** Frees the new path; answers where what lay there is now, or why the move ends here. */
  function clearTheWay(): { setAside: string | null } | ProfileMove {
    const inTheWay = files.lstat(fresh);
    if (!inTheWay) return { setAside: null };
    if (inTheWay.isSymbolicLink() || !inTheWay.isDirectory()) return defer('fresh-unexpected');
    if (files.readdir(fresh).length === 0) {
      files.rmdir(fresh);
      return { setAside: null };
    }
    if (isFreshProfile()) return skipped('raced');
    const setAside = `${fresh}.pre-move-${now()}`;
    files.rename(fresh, setAside);
    return { setAside };
  }

  /** Answers null, or the code of the last failure. */
  function renameLegacy(): string | null {
    for (let tries = 1; ; tries += 1) {
      const code = codeOfFailure(() => files.rename(legacy, fresh));
      if (code === null || tries === RENAME_ATTEMPTS || !TRANSIENT_CODES.includes(code)) return code;
      sleep(RENAME_RETRY_MS);
    }
  }

  function move(): ProfileMove {
    const cleared = clearTheWay();
    if ('kind' in cleared) return cleared;
    const { setAside } = cleared;
    const putBack = () => {
      if (setAside !== null && !files.lstat(fresh)) attempt(() => files.rename(setAside, fresh), undefined);
    };

    if (!isLegacyFolder()) {
      putBack();
      return skipped('raced');
    }
    const code = renameLegacy();
    if (code !== null) {
      putBack();
      return !isLegacyFolder() && isFreshProfile() ? skipped('raced') : defer(code);
    }
    const marker = { from: legacy, to: fresh, movedAt: now(), appVersion };
    return {
      kind: 'moved',
      setAside,
      markerError: codeOfFailure(() =>
        files.writeFile(join(fresh, PROFILE_MOVE_MARKER), JSON.stringify(marker, null, 2)),
      ),
      // Shortcuts and the previous release, if it is started again, still find the profile.
      linkError: codeOfFailure(() => files.link(fresh, legacy)),
    };
  }

  const nothingToMove = reasonToSkip();
  if (nothingToMove) return skipped(nothingToMove);

  const lock = createMoveLock(join(app.getPath('appData'), `${app.name}.profile-move.lock`), deps);
  try {
    const isLocked = lock.take();
    if (isLocked && isInUse(legacy)) return defer('in-use');
    const meanwhile = reasonToSkip();
    if (meanwhile) return skipped(RACED.includes(meanwhile) ? 'raced' : meanwhile);
    return isLocked ? move() : defer('locked');
  } catch (failure) {
    return defer(codeOf(failure));
  } finally {
    lock.release();
  }
}

/** What a launch sees once another one has moved the folder. */
const RACED: readonly SkipReason[] = ['fresh-populated', 'legacy-is-link'];

function skipped(reason: SkipReason): ProfileMove {
  return { kind: 'skipped', reason };
}

function codeOfFailure(run: () => void): string | null {
  try {
    run();
    return null;
  } catch (failure) {
    return codeOf(failure);
  }
}
