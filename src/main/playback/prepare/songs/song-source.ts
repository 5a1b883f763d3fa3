import { songMembersUrl } from '../../../../shared/files/media-address';
import type { LandedSong, PreparedSongDownload } from '../../../../shared/playback/prepared-slide';
import type { SongSlideContent } from '../../../../shared/songs/slide/song-slot';
import type { HeldFile } from '../files';

/** Finds the package that a song slide plays; null when none of its song is on this computer. */
export type SongSource = (content: Pick<SongSlideContent, 'songId' | 'fileId'>) => SongToPlay | null;

export interface SongToPlay {
  readonly file: HeldFile;
  readonly download: PreparedSongDownload;
}

export interface SongSourcePorts {
  /** The packages on this computer, the last to arrive first. */
  readonly getLandedSongs: () => readonly HeldFile[];
  /** Null for a folder that holds no song that this version can play. */
  readonly readLandedSong: (folder: string) => LandedSong | null;
}

/** One load's source: it lists the packages once, and opens each at most once. */
export function createSongSource({ getLandedSongs, readLandedSong }: SongSourcePorts): SongSource {
  const opened = new Map<string, SongToPlay | null>();
  let packages: readonly HeldFile[] | null = null;

  function open(file: HeldFile): SongToPlay | null {
    const known = opened.get(file.fileId);
    if (known !== undefined) return known;
    const landed = file.localPath ? readLandedSong(file.localPath) : null;
    const { fileId } = file;
    const toPlay = landed && { file, download: { fileId, ...landed, membersUrl: songMembersUrl(fileId) } };
    opened.set(fileId, toPlay);
    return toPlay;
  }

  return ({ songId, fileId }) => {
    packages ??= getLandedSongs();
    const holds = (toPlay: SongToPlay | null) => toPlay?.download.song.id === songId;
    const named = packages.find((file) => file.fileId === fileId);
    const first = named ? open(named) : null;
    if (holds(first)) return first;
    // Planned on another computer, the slide plays this one's copy of its song.
    for (const file of packages) if (holds(open(file))) return open(file);
    return null;
  };
}
