import type { PlaybackFault, Played } from '../../../shared/files/playback-fault';
import type { FileRow } from '../../db/schema';
import { type FilmParts, readFilmParts } from './film-parts';
import type { MediaDisk } from './inspect-file';

/**
 * What of a file stayed away when a window tried it. The browser plays what it can of a film, and says nothing of the
 * rest: only the file tells whether there is more. Rejects when that can't be read.
 */
export async function findPlaybackFault(
  disk: Pick<MediaDisk, 'withBytes'>,
  { localPath, mediaType }: Pick<FileRow, 'localPath' | 'mediaType'>,
  played: Played,
): Promise<PlaybackFault | null> {
  if (mediaType === 'image') return played.picture ? null : 'cut';
  const holds = localPath === null ? null : await disk.withBytes(localPath, readFilmParts);
  return faultOf(played, mediaType === 'audio' && holds ? { ...holds, picture: false } : holds);
}

function faultOf(played: Played, holds: FilmParts | null): PlaybackFault | null {
  if (holds && !holds.isWhole) return 'cut';
  if (!played.picture && !played.sound) return 'all';
  if (holds?.picture && !played.picture) return 'picture';
  return holds?.sound && !played.sound ? 'sound' : null;
}
