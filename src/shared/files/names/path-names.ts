/** With slashes alone between its folders. Only Windows parts them by backslashes: elsewhere one is a letter of a name. */
export const slashed = (path: string): string => (path.startsWith('/') ? path : path.replaceAll('\\', '/'));

/** The name that a path ends with, whichever system wrote it. */
export const basenameOf = (path: string): string => slashed(path).split('/').at(-1) ?? '';

/** As it is written, without the dot; a name that only begins with one has none. */
export const endingOf = (path: string): string => /.\.([^.]*)$/s.exec(basenameOf(path))?.[1] ?? '';

/** The same in lower case. */
export const extensionOf = (path: string): string => endingOf(path).toLowerCase();
