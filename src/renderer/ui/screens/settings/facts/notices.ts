/** What is said in passing. */

export const CACHE_NOT_CLEARED = 'Could not clear the download cache.';
export const REDOWNLOAD_NOT_STARTED = 'Could not start downloading again. Please try again.';
export const LOGS_FOLDER_NOT_OPENED = 'Could not open logs folder';
