import type { ValidationIssue } from '../../../../../../shared/ipc/playlists';
import type { BackgroundIssues } from '../../../../../../shared/playlists/background-issues';
import { normaliseSlide, type SlideRow } from '../../../../../../shared/playlists/editor/slide-row';
import type { LegacyPlaylistRow } from '../../../../../../shared/playlists/playlist-rows';
import type { PlaylistsApi } from '../context';

/** A playlist as it stands in the database, and what is wrong with it on this computer. */
export interface PlaylistReading {
  readonly playlist: LegacyPlaylistRow;
  readonly slides: readonly SlideRow[];
  /** Null when the check itself failed: then nobody knows, which isn't the same as nothing wrong. */
  readonly issues: readonly ValidationIssue[] | null;
  readonly backgroundIssues: BackgroundIssues | null;
  readonly detailsArriving: boolean;
}

/** Null when there is no such playlist, or it can't be read. */
export async function readPlaylist({ playlists, defaults }: PlaylistsApi, id: string): Promise<PlaylistReading | null> {
  // Asked in one go: the main process answers in this order, so that the rows are those which the check has judged.
  const [checked, arriving, read, backgroundIssues] = await Promise.all([
    playlists.validate({ playlistId: id, force: true }).catch(() => null),
    defaults.awaitingDetails().catch((): readonly string[] => []),
    playlists.getWithSlides(id).catch(() => null),
    playlists.getBackgroundIssues(id).catch(() => null),
  ]);
  if (!read) return null;
  const { slides, ...playlist } = read;
  return {
    playlist,
    slides: slides.map(normaliseSlide),
    issues: checked?.issues ?? null,
    backgroundIssues,
    detailsArriving: arriving.includes(id),
  };
}
