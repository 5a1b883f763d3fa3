import { BLANKED_PATH, type Log } from '../../shared/log';
import { isObject, nonEmptyString, parseJson } from '../../shared/values/json';

export interface AppVersionDeps {
  readonly app: { readonly isPackaged: boolean; readonly version: string };
  readonly packageJsonPath: string;
  /** A file's text, or null. */
  readonly readFile: (path: string) => string | null;
  readonly log?: Log;
}

/**
 * Answers this application's version. Run from its source files, the shell only knows a version of its own, which is ahead of
 * every required one; the manifest says ours.
 */
export function createAppVersion({ app, packageJsonPath, readFile, log }: AppVersionDeps): () => string {
  let fromSource: string | null = null;

  function readManifest(): string {
    const manifest = parseJson(readFile(packageJsonPath) ?? '');
    if (isObject(manifest) && nonEmptyString(manifest.version)) return manifest.version;
    log?.warn('app.version.package-json-unreadable', { path: BLANKED_PATH });
    return app.version;
  }

  return () => {
    if (app.isPackaged) return app.version;
    fromSource ??= readManifest();
    return fromSource;
  };
}
