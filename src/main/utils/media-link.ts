/** Where the brand keeps the pictures of the playlists that it includes. */
export const MEDIA_LINK_HOST = 'media.lumaret.example';

/** Whether a link of an included playlist may be fetched, whatever its document says. */
export function isFollowableMediaLink(link: unknown): link is string {
  if (typeof link !== 'string' || !URL.canParse(link)) return false;
  const { protocol, host, username, password } = new URL(link);
  return protocol === 'https:' && host === MEDIA_LINK_HOST && username === '' && password === '';
}
