/** What a media address names: a held file, or one member of a held song package. An empty file id names nothing. */
export interface MediaTarget {
  readonly fileId: string;
  readonly member: string | null;
}

const NOTHING: MediaTarget = { fileId: '', member: null };

export function targetOf(address: string): MediaTarget {
  if (!URL.canParse(address)) return NOTHING;
  const { host, pathname } = new URL(address);
  const path = pathname.replace(/^\/+/, '');
  if (host !== 'song') return { fileId: path, member: null };

  const [fileId, member, ...more] = path.split('/').map(decoded);
  return fileId && member && more.length === 0 ? { fileId, member } : NOTHING;
}

function decoded(part: string): string | null {
  try {
    return decodeURIComponent(part);
  } catch {
    return null;
  }
}
