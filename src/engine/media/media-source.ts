import { toFileUrl } from '../../shared/files/file-url';

/**
 * Points an element whose sound enters the audio graph at a local path or an address. The graph passes only silence of
 * media from another origin, unless the element asked for it in the right mode before it had the address.
 */
export function setMediaSource(
  element: Pick<HTMLMediaElement, 'crossOrigin' | 'src'>,
  pathOrUrl: string | null | undefined,
): void {
  const address = toFileUrl(pathOrUrl);
  element.crossOrigin = mediaCorsValue(address) ?? null;
  element.src = address;
}

/** The value of an element's `crossorigin` attribute; an empty one would mean "anonymous" too, so it is left out. */
export function mediaCorsValue(address: string | null | undefined): 'anonymous' | undefined {
  return /^(qxmedia|https?):/.test(address ?? '') ? 'anonymous' : undefined;
}

/** Whether waiting for the address is worth telling: a file on disk answers at once. */
export function isStreamingUrl(pathOrUrl: string | null | undefined): boolean {
  const address = toFileUrl(pathOrUrl);
  return address !== '' && !/^(qxmedia:\/\/|file:\/\/|blob:)/.test(address);
}
