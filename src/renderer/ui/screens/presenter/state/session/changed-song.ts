import type { PreparedSlide } from '../../../../../../shared/playback/prepared-slide';
import type { PlaybackState } from '../state';

type Slides = Pick<PlaybackState, 'currentSlide' | 'playlist'>;

/** A song that was saved while the service runs, wherever it stands in it. Its place and what it ends on stay. */
export const withSavedSong = (state: Slides, saved: PreparedSlide): Partial<PlaybackState> =>
  withChanged(state, saved.id, (slide) => ({
    ...slide,
    keyOffset: saved.keyOffset,
    playbackRate: saved.playbackRate,
    ...(saved.song && { song: saved.song }),
    ...(saved.audioBackdrop && { audioBackdrop: saved.audioBackdrop }),
    ...(saved.fileDurationSeconds && { fileDurationSeconds: saved.fileDurationSeconds }),
  }));

/** The pad in a song's key has been downloaded. */
export const withSongPad = (state: Slides, slideId: string, padUrl: string): Partial<PlaybackState> =>
  withChanged(state, slideId, (slide) => (slide.song ? { ...slide, song: { ...slide.song, padUrl } } : slide));

function withChanged(
  { currentSlide, playlist }: Slides,
  slideId: string,
  change: <Slide extends PreparedSlide>(slide: Slide) => Slide,
): Partial<PlaybackState> {
  const isQueued = playlist?.slides.some(({ id }) => id === slideId);
  const changed = (slide: PreparedSlide) => (slide.id === slideId ? change(slide) : slide);
  return {
    ...(currentSlide?.id === slideId && { currentSlide: change(currentSlide) }),
    ...(playlist && isQueued && { playlist: { ...playlist, slides: playlist.slides.map(changed) } }),
  };
}
