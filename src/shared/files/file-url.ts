import { slashed } from './names/path-names';

/** The address that a picture or media element loads a local path by; an address comes back as it is. */
export function toFileUrl(pathOrUrl: string | null | undefined): string {
  if (!pathOrUrl) return '';
  if (/^(https?|file|data|blob|qxmedia):/.test(pathOrUrl)) return pathOrUrl;
  // Half a surrogate pair, as a name on a Windows disk may hold, can't be encoded.
  const path = slashed(pathOrUrl).replaceAll(/\p{Surrogate}/gu, '\ufffd');
  // Both are common in names ("Set #1", "Pad F#"), and left bare they would end the path.
  const encoded = encodeURI(path).replaceAll('#', '%23').replaceAll('?', '%3F');
  return `${path.startsWith('/') ? 'file://' : 'file:///'}${encoded}`;
}

/**
 * The address of one of the operator's own files as it is now. A page goes on drawing and playing what an address held when
 * it was first loaded, so that a file has another one with other bytes.
 */
export function editionUrl(pathOrUrl: string | null | undefined, contentHash: string | null | undefined): string {
  const address = toFileUrl(pathOrUrl);
  return address && contentHash ? `${address}?${contentHash.slice(0, 12)}` : address;
}
