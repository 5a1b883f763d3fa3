import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { MY_MEDIA_REFUSAL } from '../../../../shared/customer-copy/files';
import type { DownloadedFile } from '../../../../shared/files/file-row';
import { extensionOf } from '../../../../shared/files/names/path-names';
import type { Log } from '../../../../shared/log';
import { type RefusedFiles, tellRefused } from './tell-refused';

export interface DropPorts {
  readonly userMedia: Pick<CorvaneAPI['userMedia'], 'pathForFile' | 'register'>;
  readonly log: Pick<Log, 'warn'>;
}

/** What becomes of dropped files where not all are wanted. */
export interface DropPlan {
  readonly paths: readonly string[];
  readonly refused: RefusedFiles;
}

/**
 * Takes files from the computer's desktop into My Media, and tells the operator which aren't taken, and why; fails when
 * nobody can be asked about them.
 */
export async function registerDrop(
  { userMedia, log }: DropPorts,
  dropped: readonly File[],
  plan: (paths: readonly string[]) => DropPlan = (paths) => ({ paths, refused: [] }),
): Promise<readonly DownloadedFile[]> {
  const found = dropped.map((file) => ({ name: file.name, path: userMedia.pathForFile(file) }));
  const unreadable = found.flatMap(({ name, path }) =>
    path ? [] : [{ path: name, error: "it couldn't be read from your computer" }],
  );
  const planned = plan(found.flatMap(({ path }) => path || []));
  const { registered, errors } =
    planned.paths.length > 0 ? await userMedia.register(planned.paths) : { registered: [], errors: [] };
  for (const { path, error } of errors) {
    log.warn('playlists.drop.refused', { extension: toldExtension(path), reason: toldReason(error) });
  }
  tellRefused([...unreadable, ...planned.refused, ...errors]);
  return registered;
}

/** What looks like none may be words of the customer's. */
const toldExtension = (path: string) => /^[a-z0-9]+$/.exec(extensionOf(path))?.[0] ?? '';

/** Any other reason may be the system's own, with a name of the customer's in it. */
function toldReason(error: string): string {
  return Object.values(MY_MEDIA_REFUSAL).find((known) => error.startsWith(known)) ?? 'unreadable';
}
