import { packagedImage } from '../../../shared/packaged-image';
import { liveDisplay } from '../../../shared/songs/live/over-slide';
import { shownSong } from '../../../shared/songs/lyrics/lyric-spelling';
import type { LyricPage } from '../../../shared/songs/lyrics/pages/section-pages';
import { createLyricLayer, type LyricLayer } from '../../lyrics/lyric-layer';
import type { LyricSource } from '../../lyrics/lyric-scene';
import type { PlayerContext } from '../protocol';
import type { SongPlay } from './song-play';

/** A song's words on the stage, for whom the stage is for. There are none before the first `show`. */
export interface SongWords {
  /** Draws them as the play has them; once drawn, anew only when that can be seen. */
  show(play: SongPlay): void;
  /** Has them go along with the song, until `rest`. */
  follow(): void;
  rest(): void;
  /** Shows where the song is now. */
  draw(): void;
  /** Holds a page up in place of the song's own; null lets it go. */
  pin(page: LyricPage | null): void;
  close(): void;
}

export function createSongWords(
  { container, host, eachFrame }: Pick<PlayerContext, 'container' | 'host' | 'eachFrame'>,
  source: LyricSource,
): SongWords {
  const onCongregationScreen = host.role === 'output';
  let layer: LyricLayer | null = null;
  let look = '';
  let pinned: LyricPage | null = null;
  let isFollowing = false;

  /** The congregation sees no chords, so that no change of theirs makes its words flicker. */
  function lookOf({ song, live, keyOffset, capo }: SongPlay) {
    const { linesPerPage, ...chorded } = liveDisplay(song.display, live);
    const words = { linesPerPage, spelling: song.lyricSpelling };
    if (onCongregationScreen) return words;
    return { ...words, ...chorded, keyOffset, capoFret: capo ?? song.content.capoFret };
  }

  function createLayer({ song, live, keyOffset, capo }: SongPlay): LyricLayer {
    const { content, download, display, credits, lyricSpelling } = song;
    const { logoImage, licenceLine } = credits;
    const capoFret = onCongregationScreen ? 0 : (capo ?? content.capoFret);
    return createLyricLayer({
      host: container,
      song: shownSong(download.song, keyOffset, capoFret, lyricSpelling),
      view: { ...liveDisplay(display, live), onCongregationScreen },
      credits: { logoSrc: logoImage && packagedImage(`${logoImage}.png`), licenceLine },
      eachFrame,
    });
  }

  return {
    show(play) {
      const next = JSON.stringify(lookOf(play));
      if (layer && next === look) return;
      look = next;
      layer?.dispose();
      layer = createLayer(play);
      layer.pin(pinned);
      if (isFollowing) layer.start(source);
      else layer.draw(source);
    },
    follow() {
      isFollowing = true;
      layer?.start(source);
    },
    rest() {
      isFollowing = false;
      layer?.stop();
    },
    draw: () => layer?.draw(source),
    pin(page) {
      pinned = page;
      layer?.pin(page);
    },
    close() {
      layer?.dispose();
      layer = null;
    },
  };
}
