import { stampSourceName } from '../../../shared/songs/slide/followed-arrangement';
import { askOnce } from '../../../shared/values/ask-once';
import type { PlaylistRepository } from '../../db/playlists/playlist-repository';
import type { SlideRecord } from '../../db/slides/slide-reads';
import type { FileLookup } from '../references/file-references';
import { type PlaylistPayload, writePlaylist } from './write-playlist';

/** Writes a playlist of this computer as the account would be sent it now. */
export type WriteStored = (playlistId: string, lookup: FileLookup) => PlaylistPayload;

export interface WriteStoredPorts {
  readonly playlists: Pick<PlaylistRepository, 'getById' | 'getSlides' | 'getTransitionsByPlaylist'>;
  /** The name of an arrangement of this computer. */
  arrangementName(arrangementId: string): string | null;
}

export function createStoredWriting({ playlists, arrangementName }: WriteStoredPorts): WriteStored {
  /** Another computer may not have the arrangement, and names it all the same. */
  const withArrangementName = (slide: SlideRecord): SlideRecord => {
    const { song } = slide.layers;
    return song === undefined
      ? slide
      : { ...slide, layers: { ...slide.layers, song: stampSourceName(song, arrangementName) } };
  };

  return (playlistId, lookup) => {
    const playlist = playlists.getById(playlistId);
    if (!playlist) throw new Error('Playlist not found');
    const slides = playlists.getSlides(playlistId).map(withArrangementName);
    const transitions = playlists.getTransitionsByPlaylist(playlistId);
    return writePlaylist({ playlist, slides, transitions }, { ...lookup, byId: askOnce(lookup.byId) });
  };
}
