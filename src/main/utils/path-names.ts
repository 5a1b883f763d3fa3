/** The name that a path ends with, whichever system wrote it. */
export const basenameOf = (path: string): string => path.split(/[/\\]/).at(-1) ?? '';

/** As it is written, without the dot; a name that only begins with one has none. */
export const endingOf = (path: string): string => /[^/\\]\.([^./\\]*)$/.exec(path)?.[1] ?? '';

/** The same in lower case. */
export const extensionOf = (path: string): string => endingOf(path).toLowerCase();
