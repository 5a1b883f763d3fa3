/** Where the windows play a downloaded file from. */
export function mediaUrlFor(fileId: string): string {
  return `qxmedia://play/${fileId}`;
}

/** The address of a song package's members: each one's own is this followed by its id. */
export function songMembersUrl(packageFileId: string): string {
  return `qxmedia://song/${encodeURIComponent(packageFileId)}/`;
}
