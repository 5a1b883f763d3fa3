import {
  closeSync,
  fstatSync,
  ftruncateSync,
  mkdirSync,
  openSync,
  readdirSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';

/** The disk that the field log is written to: when `append` returns, a line is whole on it, and when it throws, absent. */
export function createLogFiles() {
  return {
    mkdir: (path: string) => void mkdirSync(path, { recursive: true }),
    append(path: string, text: string): void {
      const file = openSync(path, 'a');
      try {
        const { size } = fstatSync(file);
        try {
          writeFileSync(file, text);
        } catch (failure) {
          // A disk that fills up has taken the line's beginning, which the next line would continue.
          ftruncateSync(file, size);
          throw failure;
        }
      } finally {
        closeSync(file);
      }
    },
    sizeOf: (path: string) => statSync(path, { throwIfNoEntry: false })?.size ?? null,
    list: (dir: string) => readdirSync(dir),
    remove: (path: string) => rmSync(path),
  };
}
