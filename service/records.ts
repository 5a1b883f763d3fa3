import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/** JSON documents in a folder, by names such as `accounts/maren`. */
export interface Records {
  /** `undefined` when there is none. */
  read(name: string): Promise<unknown>;
  write(name: string, value: unknown): Promise<void>;
  remove(name: string): Promise<void>;
  /** The names of a folder's documents, without the folder's. */
  list(folder: string): Promise<string[]>;
}

export function createRecords(root: string): Records {
  const pathOf = (name: string) => join(root, `${name}.json`);
  let written = 0;
  return {
    async read(name) {
      const text = await orNothing(readFile(pathOf(name), 'utf8'));
      return text === undefined ? undefined : JSON.parse(text);
    },
    async write(name, value) {
      const path = pathOf(name);
      written += 1;
      const part = `${path}.${written}`;
      await mkdir(dirname(path), { recursive: true });
      await writeFile(part, JSON.stringify(value, null, 1));
      await rename(part, path);
    },
    remove: (name) => rm(pathOf(name), { force: true }),
    async list(folder) {
      const files = (await orNothing(readdir(join(root, folder)))) ?? [];
      return files.filter((file) => file.endsWith('.json')).map((file) => file.slice(0, -'.json'.length));
    },
  };
}

/** What isn't there answers `undefined`; every other failure stays one. */
export async function orNothing<Value>(reading: Promise<Value>): Promise<Value | undefined> {
  try {
    return await reading;
  } catch (failure) {
    if (failure instanceof Error && 'code' in failure && failure.code === 'ENOENT') return undefined;
    throw failure;
  }
}
