/*
 * Puts a playlist loader and an expansion chain together once, before anything is measured, so
 * that a round pays only for loading the playlist and expanding its slides. Both take their files
 * from one repository over the stored playlist's database, while feeds, kept copies and settings
 * are constant answers. The other side stops at the repository's read.
 */
import { createFileRepository } from '../src/main/db/files/file-repository';
import { buildExpansionChain, expandPlaylist } from '../src/main/playback/expansion/chain';
import { DEFAULT_EXPANSION_IDS, expansionRegistry } from '../src/main/playback/expansion/registry';
import { createPlaylistLoader } from '../src/main/playback/prepare/playlist-loader';
import { createSongSource } from '../src/main/playback/prepare/songs/song-source';
import { silentLog } from '../src/shared/log';
import { DEFAULT_LYRIC_DISPLAY } from '../src/shared/songs/lyrics/lyric-display';
import { compare } from './compare';
import { storedPlaylist } from './support/stored-playlist';

// A stored playlist as a service starts it, against its rows alone as the repository reads them.
const { ports, repository, playlistId } = storedPlaylist(1000);
const files = createFileRepository(ports);

const loader = createPlaylistLoader({
  playlists: repository,
  files,
  keptCopy: () => null,
  // The null reader comes after the spread, so it wins over a reader of that name among the file
  // methods.
  songSource: () => createSongSource({ ...files, readLandedSong: () => null }),
  licenceLine: () => 'CCLI # 123456',
  creditsLogo: null,
  songSettings: () => ({ lyrics: DEFAULT_LYRIC_DISPLAY, songDownloads: null }),
  lyricSpelling: () => 'uk',
});

const chain = buildExpansionChain(
  [],
  expansionRegistry({
    filesOf: files.getNamedFiles,
    feedItems: () => [],
    keptCopy: () => null,
    pads: files,
    padGain: () => 1,
    mintId: () => '',
    log: silentLog,
  }),
  DEFAULT_EXPANSION_IDS,
);

compare(
  'prepare',
  () => expandPlaylist(loader.loadPlaylist(playlistId)?.slides ?? [], chain, silentLog),
  () => repository.getSlidesWithFiles(playlistId),
);
