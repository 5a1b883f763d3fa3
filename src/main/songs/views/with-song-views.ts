import type { LegacySlideRow, SongSlideView } from '../../../shared/playlists/playlist-rows';
import { read, type SongSlideContent } from '../../../shared/songs/slide/song-slot';
import { askOnce } from '../../../shared/values/ask-once';
import { numberOrNull } from '../../../shared/values/json';
import { type SongLookups, songSlideView } from './song-view';
import { type SongPackageLookups, videoSongFacts } from './video-song';

export type SongViewLookups = SongLookups & SongPackageLookups;

/**
 * A playlist's rows, each song slide with its song, and each video slide with what it says of the song that it could
 * become. Worked out at every read: a song may have arrived, and an arrangement been saved, since the last.
 */
export function withSongViews(rows: readonly LegacySlideRow[], lookups: SongViewLookups): LegacySlideRow[] {
  const once = askedOnce(lookups);
  return rows.map((row) => {
    const content = read(row.layers.song);
    if (content) return { ...row, song: rowSongView(row, content, once) };
    const facts = videoSongFacts(row, once);
    return facts ? { ...row, ...facts } : row;
  });
}

export function rowSongView(
  row: Pick<LegacySlideRow, 'song_reset_at'>,
  content: SongSlideContent,
  lookups: SongLookups,
): SongSlideView {
  return songSlideView(content, numberOrNull(row.song_reset_at) !== null, lookups);
}

/** The same lookups, each made once however many slides share a song: finding one may open every package here. */
function askedOnce(lookups: SongViewLookups): SongViewLookups {
  const byItem = (look: (productId: string, variantId: string) => boolean) => {
    const answerOf = askOnce((item: readonly [string, string]) => look(...item));
    return (productId: string, variantId: string) => answerOf([productId, variantId]);
  };
  const songOf = askOnce(([songId, fileId]: readonly [string, string | null]) => lookups.songFor({ songId, fileId }));
  return {
    songFor: ({ songId, fileId }) => songOf([songId, fileId]),
    arrangement: askOnce(lookups.arrangement),
    keepsakeOf: askOnce(lookups.keepsakeOf),
    artworkOf: askOnce(lookups.artworkOf),
    listsSongPackage: byItem(lookups.listsSongPackage),
    songPackageComing: byItem(lookups.songPackageComing),
  };
}
