/** Names on customers' disks: they never change. */

/** The folder in which the product's previous release kept its profile. */
export const LEGACY_PROFILE_NAME = 'Tesk Player';
export const LEGACY_DB_FILENAME = 'vezireraru.db';
export const NEW_DB_FILENAME = 'razudurizeror.db';
/** The same in both releases. */
export const PROFILE_SETTINGS_FILENAME = 'config.json';

/** Stands between a database's name and a schema step's id: the copy from before that step. */
export const SCHEMA_STEP_BACKUP_INFIX = '.before-';
/** Follows a database's name: the count of its failed imports. */
export const STRIKES_SIDECAR_SUFFIX = '.migration-strikes.json';
