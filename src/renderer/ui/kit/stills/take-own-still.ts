import { toFileUrl } from '../../../../shared/files/file-url';
import { stills } from './stills';

/**
 * Takes of a file of the operator's own what it came without: a poster, and the length by which its slide ends. To be
 * asked for whatever comes to this computer, and never by a list: scrolling past a hundred films would decode each.
 */
export function takeOwnStill(file: {
  readonly fileId: string;
  readonly mediaType: string | null;
  readonly localPath: string | null;
}): void {
  const url = toFileUrl(file.localPath);
  if (!url.startsWith('file:')) return;
  if (file.mediaType === 'video') stills.request('poster', file.fileId, url);
  if (file.mediaType === 'audio') stills.readLength(file.fileId, url);
}
