import { isUserMedia } from '../../../shared/files/access-type';
import { sourcesOf } from '../../../shared/files/file-sources';
import { isAway } from '../../../shared/files/file-status';
import type { Columns } from '../../../shared/ipc/playlists';
import { type FilePlace, filePlaces } from '../../../shared/playlists/file-places';
import type { AwaitedSlot } from '../../../shared/slides/awaited-files';
import type { FileToCheck } from '../../db/files/reads/files-to-check';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideFileReference } from '../channels/ports';
import type { FileReferences } from '../clipboard/slide-clipboard';
import type { PlaylistsGround } from '../ports';
import { lackingFile } from './availability';
import { checkFiles, type DiskCheckPorts } from './disk-check';
import type { OpenSongs } from './validate-playlist';

/** What a playlist lacks and can get, by how each is asked for. */
export interface LackingFiles {
  /** Files of the store and its library that have a row here. */
  readonly known: readonly string[];
  /** Items of My Media whose bytes have gone, but not from the operator's account. */
  readonly lost: readonly string[];
  /** What has no file here, by the references that tell of it. */
  readonly referenced: readonly SlideFileReference[];
  /** Of these places, only the account's copy of the playlist can tell. */
  readonly untold: readonly FilePlace[];
}

export interface LackingFilePorts extends DiskCheckPorts, Pick<PlaylistsGround, 'transact'> {
  readonly playlists: Pick<PlaylistRepository, 'getSlides' | 'getTransitionsByPlaylist'>;
  readonly openSongs: OpenSongs;
  readonly refs: Pick<FileReferences, 'referenceFor'>;
}

export function findLackingFiles(ports: LackingFilePorts, playlistId: string): LackingFiles {
  const { playlists, openSongs, refs, transact } = ports;
  const songFor = openSongs();
  const connectors = playlists.getTransitionsByPlaylist(playlistId);
  const places = filePlaces(playlists.getSlides(playlistId), connectors, (song) => songFor(song) !== null);
  const { fileOf, isOnDisk } = transact(() =>
    checkFiles(
      ports,
      places.map(({ fileId }) => fileId),
    ),
  );
  const known = new Set<string>();
  const lost = new Set<string>();
  const referenced: SlideFileReference[] = [];
  const untold: FilePlace[] = [];

  for (const place of places) {
    const file = fileOf(place.fileId);
    const isOwn = isUserMedia(file?.accessType);
    const isInAccount = sourcesOf(lackingFile(file, place.awaited)).includes('account');
    if (file && !isOwn) {
      if (canBeQueued(file)) known.add(file.fileId);
    } else if (file && file.status !== 'removed') {
      if (isInAccount && !isOnDisk(file)) lost.add(file.fileId);
    } else {
      const fileRef = place.awaited ?? (file && isInAccount ? refs.referenceFor(file.fileId) : null);
      if (fileRef) referenced.push(referenceAt(place, place.slot, fileRef));
      else if (!file) untold.push(place);
    }
  }
  return { known: [...known], lost: [...lost], referenced, untold };
}

export const referenceAt = (
  { slideId, fileId }: Pick<FilePlace, 'slideId' | 'fileId'>,
  slot: AwaitedSlot,
  fileRef: Columns,
): SlideFileReference => ({
  slideId,
  slot,
  fileRef,
  ...(slot.startsWith('document:') && fileId !== null && { documentFileId: fileId }),
});

/** A broken-off pull may have left a file in the queue without a place, which is mended by asking for it again. */
const canBeQueued = (file: FileToCheck) => isAway(file) || file.status === 'pending' || file.status === null;
