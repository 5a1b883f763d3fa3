import { join } from 'node:path';

/** Beside the manifest lies what this computer has found out about the package itself. */
export const LOCAL_RECORD = 'package-local.json';
/** The stems of the Full mix, a folder of their own with a local record of their own. */
const STEMS_FOLDER = 'full';

export const stemsFolderIn = (packageFolder: string): string => join(packageFolder, STEMS_FOLDER);

/** A sound of the manifest's, by its id there. */
export const soundFileOf = (id: string): string => `${id}.m4a`;

/** Names that no delivered file may take. */
export const RESERVED_NAMES: readonly string[] = [LOCAL_RECORD, STEMS_FOLDER];

/** A manifest of this size takes a second to check, and none comes near it: one that is larger isn't read at all. */
export const MAX_MANIFEST_BYTES = 1024 * 1024;
