import type { CorvaneAPI } from '../../../../preload/corvane-api';
import { MY_MEDIA_REFUSAL } from '../../../../shared/customer-copy/files';
import type { DownloadedFile } from '../../../../shared/files/file-row';
import type { Log } from '../../../../shared/log';
import { counted } from '../../../../shared/words/counted';

export interface DropPorts {
  readonly userMedia: Pick<CorvaneAPI['userMedia'], 'pathForFile' | 'register'>;
  readonly log: Pick<Log, 'warn'>;
}

/** What becomes of dropped files: the paths that are taken, and for each of the others why it isn't. */
export interface DropPlan {
  readonly paths: readonly string[];
  readonly skips: readonly string[];
}

export interface Dropped {
  readonly files: readonly DownloadedFile[];
  readonly skips: readonly string[];
}

/** Takes files from the computer's desktop into My Media; fails when they can't be asked about. */
export async function registerDrop(
  { userMedia, log }: DropPorts,
  dropped: readonly File[],
  {
    plan,
    refused,
  }: {
    readonly plan: (paths: readonly string[]) => DropPlan;
    /** What is said of a file that can't be used. */
    readonly refused: string;
  },
): Promise<Dropped> {
  const paths = dropped.flatMap((file) => userMedia.pathForFile(file) ?? []);
  if (paths.length === 0) {
    return { files: [], skips: dropped.map(() => "the files couldn't be read from your computer") };
  }
  const planned = plan(paths);
  if (planned.paths.length === 0) return { files: [], skips: planned.skips };
  const { registered, errors } = await userMedia.register(planned.paths);
  for (const { path, error } of errors) {
    log.warn('playlists.drop.refused', { extension: extensionOf(path), reason: toldReason(error) });
  }
  return { files: registered, skips: [...planned.skips, ...errors.map(() => refused)] };
}

export const extensionOf = (path: string): string => /[^/\\]\.([a-z0-9]+)$/i.exec(path)?.[1]?.toLowerCase() ?? '';

/** Any other reason may be the system's own, with a name of the customer's in it. */
function toldReason(error: string): string {
  const { format, notAFile, contents } = MY_MEDIA_REFUSAL;
  if (error.startsWith(format)) return format;
  return [notAFile, contents].find((known) => known === error) ?? 'unreadable';
}

/** One sentence for a whole drop; null when all was taken. */
export function dropNotice(skips: readonly string[], verb: 'added' | 'imported'): string | null {
  const [reason, ...others] = new Set(skips);
  if (reason === undefined) return null;
  const notice = `${counted(skips.length, 'file')} couldn't be ${verb}`;
  return others.length > 0 ? notice : `${notice} — ${reason}`;
}
