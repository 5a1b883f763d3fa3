import { createUserMediaRepository } from '../../db/files/my-media/user-media-repository';
import { editedDocument } from '../../playlists/save/edited-document';
import { createPlaylistRig } from '../../playlists/testing/playlist-rig';
import { createFileLinks } from '../link/link-file';
import { createShapeRepair } from '../link/repair-shapes';
import { writePlaylist } from '../payload/write-playlist';
import { createPlaylistApply } from '../pull/apply-payload';
import { createFileLookup, createLookupOnDisk } from '../references/file-lookup';

/** A computer that pulls playlists: the profile's real database, in memory, where every file with a path is on the disk. */
export function createPullRig() {
  const rig = createPlaylistRig();
  const userMedia = createUserMediaRepository(rig.ports);
  const files = { ...rig, userMedia };
  const ports = { ...rig, editDocument: editedDocument };
  const lookup = createLookupOnDisk(files, () => true);
  const songs = new Set<string>();
  return {
    ...rig,
    userMedia,
    /** The songs that are here. */
    songs,
    apply: createPlaylistApply({ ...rig, userMedia, lookup, songsHere: () => (songId) => songs.has(songId) }),
    ...createFileLinks(ports),
    ...createShapeRepair(ports),
    /** What a push would send. */
    push(playlistId: string) {
      const { playlists } = rig;
      const playlist = playlists.getById(playlistId);
      if (!playlist) throw new Error('Playlist not found');
      const slides = playlists.getSlides(playlistId);
      const transitions = playlists.getTransitionsByPlaylist(playlistId);
      return writePlaylist({ playlist, slides, transitions }, createFileLookup(files));
    },
  };
}
