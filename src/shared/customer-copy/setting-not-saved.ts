/** What the operator reads when a setting can't be stored, by the system's word for the failure. */
export function notSavedSentence(code: string): string {
  return code === 'ENOSPC' || code === 'EDQUOT'
    ? 'The setting could not be saved because the disk is full.'
    : 'The setting could not be saved. Try again.';
}
