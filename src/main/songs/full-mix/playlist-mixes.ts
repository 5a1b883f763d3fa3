import { reasonOf } from '../../../shared/log';
import { choice, lacksAskedFullMix } from '../../../shared/songs/mix/mix-choice';
import { read, type SlotArrangement } from '../../../shared/songs/slide/song-slot';
import type { SlideRecord } from '../../db/slides/slide-reads';
import { inTurns } from '../../utils/in-turns';
import { createAfterService } from '../after-service';
import type { FullMixes } from './full-mixes';
import type { WantedMixPorts } from './ports';

/** The Full mixes that the songs of playlists are arranged for. Nothing here fails. */
export interface PlaylistMixes {
  /** For a launch: fetches what the playlists lack that were downloaded here before. */
  settle(): Promise<void>;
  onSongLanded(songId: string): void;
  /** For the operator's own press, also for what they cancelled; answers the files to wait for. */
  fetchFor(playlistId: string): Promise<{ readonly fileIds: readonly string[] }>;
}

export interface PlaylistMixPorts extends WantedMixPorts {
  readonly mixes: FullMixes;
}

export function createPlaylistMixes(ports: PlaylistMixPorts): PlaylistMixes {
  const { playlists, openSongs, mixes, songDownloads, log } = ports;
  const afterService = createAfterService(ports, () => void settle());

  /** The packages, each once, whose songs play the Simple mix on these slides for want of the Full mix. */
  function packagesLacking(slides: readonly SlideRecord[]): string[] {
    const songFor = openSongs();
    const downloads = songDownloads();
    const packages = slides.flatMap(({ layers }) => {
      const content = read(layers.song);
      // Finding a song may open every package here.
      const held = content && mayAsk(content.arrangement) ? songFor(content) : null;
      if (!content || !held || mixes.isRemovedForGood(held.fileId)) return [];
      return lacksAskedFullMix(choice(content.arrangement, held.song, downloads), held.mixes) ? [held.fileId] : [];
    });
    return [...new Set(packages)].filter((fileId) => mixes.state(fileId).kind === 'notHere');
  }

  /** Once downloaded, a playlist stays so. */
  const downloadedPlaylists = () =>
    new Set(playlists.getAll().flatMap(({ id, firstDownloadAt }) => (firstDownloadAt ? id : [])));

  function fetchUnattended(songId: string, downloaded: ReadonlySet<string>): void {
    const slides = playlists.getSongSlides(songId).filter(({ playlistId }) => downloaded.has(playlistId));
    const lacking = packagesLacking(slides).filter((fileId) => mixes.stems(fileId)?.status !== 'cancelled');
    if (lacking.length > 0 && !afterService.holdsBack()) for (const fileId of lacking) void mixes.download(fileId);
  }

  const tellFailure = (failure: unknown) => log.error('songs.full-mix.settle-failed', { reason: reasonOf(failure) });

  function fetchQuietly(songId: string, downloaded = downloadedPlaylists()): void {
    try {
      fetchUnattended(songId, downloaded);
    } catch (failure) {
      tellFailure(failure);
    }
  }

  async function settle(): Promise<void> {
    try {
      if (afterService.holdsBack()) return;
      const downloaded = downloadedPlaylists();
      await inTurns(playlists.getSongIds(), (songId) => fetchQuietly(songId, downloaded));
    } catch (failure) {
      tellFailure(failure);
    }
  }

  return {
    settle,
    onSongLanded: (songId) => fetchQuietly(songId),
    async fetchFor(playlistId) {
      try {
        const lacking = packagesLacking(playlists.getSlides(playlistId));
        const asked = await Promise.all(
          lacking.map(async (fileId) => ((await mixes.download(fileId)) ? mixes.stems(fileId)?.fileId : undefined)),
        );
        return { fileIds: asked.filter((fileId) => fileId !== undefined) };
      } catch (failure) {
        log.warn('songs.full-mix.playlist-not-asked', { playlistId, reason: reasonOf(failure) });
        return { fileIds: [] };
      }
    },
  };
}

const mayAsk = ({ fullMixer, groups, stems }: SlotArrangement): boolean =>
  fullMixer === true || Object.keys(groups).length + Object.keys(stems).length > 0;
