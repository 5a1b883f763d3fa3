import { appendFileSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';

/** The disk that the field log is written to: a line is whole on it when `append` returns. */
export function createLogFiles() {
  return {
    mkdir: (path: string) => void mkdirSync(path, { recursive: true }),
    append: (path: string, text: string) => appendFileSync(path, text),
    sizeOf: (path: string) => statSync(path, { throwIfNoEntry: false })?.size ?? null,
    list: (dir: string) => readdirSync(dir),
    remove: (path: string) => rmSync(path),
  };
}
