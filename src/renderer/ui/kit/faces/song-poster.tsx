import type { ReactNode } from 'react';
import { type SongCardDisplay, songCardDisplay } from '../../../../shared/playlists/editor/song-card';
import type { SongSlideView } from '../../../../shared/playlists/playlist-rows';
import { SongPosterCaptions } from '../preview/song-poster-captions';
import { useBackgroundLook } from '../stills/use-stills';
import { ReadablePicture } from './readable-picture';

/** How a song slide looks, as its background is read. A list of many takes no stills itself: `capture: false`. */
export const useSongCardDisplay = (song: SongSlideView, options?: { readonly capture?: boolean }): SongCardDisplay =>
  songCardDisplay(song, useBackgroundLook(song.background, options));

/** A song as the store's posters show it: its background, with its title and credits. */
export const SongPoster = ({
  display: { posterUrl, fill, posterText },
  children,
}: {
  readonly display: SongCardDisplay;
  readonly children?: ReactNode;
}) => (
  <div className="qx-poster" style={{ backgroundColor: fill ?? undefined }}>
    <ReadablePicture sources={[posterUrl]} />
    {posterText && <SongPosterCaptions text={posterText} />}
    {children}
  </div>
);
