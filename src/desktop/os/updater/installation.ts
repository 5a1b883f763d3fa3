import { existsSync, readFileSync, readlinkSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { mkdir, readdir, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { run } from '../run';
import { isRecord } from './release';

/**
 * The folder of a packaged application: one folder a version, and the link `current` to the one that starts. An update
 * lays its own beside the others, so a power cut at any moment leaves an application that starts.
 */
export interface Installation {
  readonly version: string;
  /** The publisher's Ed25519 key in PEM form; without one this build takes no updates. */
  readonly updateKey: string | null;
  /** Starts whichever version is current by then. */
  readonly program: string;
  readonly icon: string;
  has(version: string): boolean;
  /** Lays another version beside the running one, from an archive that `fetch` writes to the path it is given. */
  add(version: string, fetch: (archive: string) => Promise<void>): Promise<void>;
  /** The next start is this version's. */
  switchTo(version: string): void;
}

/** Lies in the folder of each packaged version, and nowhere else. */
const DESCRIPTION = 'installation.json';

/** Answers null for an application that runs from its source files. */
export function openInstallation(versionFolder: string, environment: NodeJS.ProcessEnv): Installation | null {
  const description = readDescription(join(versionFolder, DESCRIPTION));
  if (!description) return null;
  const folder = dirname(versionFolder);
  const work = join(folder, '.update');
  const current = join(folder, 'current');
  const has = (version: string) => existsSync(join(folder, version, DESCRIPTION));

  /** The version before this one stays until the next update, for whoever wants it back. */
  async function removeOthers(): Promise<void> {
    const kept = ['current', readlinkSync(current), basename(versionFolder)];
    const others = (await readdir(folder)).filter((name) => !kept.includes(name) && has(name));
    for (const name of others) await rm(join(folder, name), { recursive: true });
  }

  async function unpack(archive: string): Promise<void> {
    const args = [
      '-n',
      '10',
      'tar',
      '--extract',
      '--gzip',
      '--strip-components=1',
      '--directory',
      work,
      '--file',
      archive,
    ];
    const { code, errors } = await run('nice', args, { environment: { ...environment, LC_ALL: 'C.UTF-8' } });
    if (code !== 0) throw new Error(`The update could not be unpacked: ${reasonIn(errors)}`);
    // A file that is only in memory yet would be an empty one after a power cut.
    await run('sync', ['--file-system', work], { environment });
  }

  return {
    ...description,
    program: join(folder, description.start),
    icon: join(current, description.icon),
    has,
    async add(version, fetch) {
      await rm(work, { recursive: true, force: true });
      await mkdir(work).catch((error: NodeJS.ErrnoException) => {
        throw new Error(`The application's folder ${folder} can't be changed (${error.code})`);
      });
      try {
        const archive = join(work, 'archive');
        await fetch(archive);
        await removeOthers();
        await unpack(archive);
        await rename(join(work, version), join(folder, version));
      } finally {
        await rm(work, { recursive: true, force: true });
      }
    },
    switchTo(version) {
      const next = join(folder, '.next');
      rmSync(next, { force: true });
      symlinkSync(version, next);
      renameSync(next, current);
    },
  };
}

/** A full disk is told of anew for each file of the archive. */
const reasonIn = (errors: string) => /No space left on device/.exec(errors)?.[0] ?? errors.split('\n')[0];

function readDescription(path: string) {
  if (!existsSync(path)) return null;
  const value: unknown = JSON.parse(readFileSync(path, 'utf8'));
  const { version, start, icon, updateKey } = isRecord(value) ? value : {};
  if (typeof version !== 'string' || typeof start !== 'string' || typeof icon !== 'string')
    throw new Error(`${path} doesn't describe this installation`);
  return { version, start, icon, updateKey: typeof updateKey === 'string' ? updateKey : null };
}
