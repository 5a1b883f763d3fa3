import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { CapturedPlaylist } from '../../../db/playlists/captured-playlist';
import type { PreparedPlaylist } from '../../session/ports/start';
import type { SavedSong } from '../song/saves';

/**
 * The stored playlist as far as the running service has taken it. Edits that still wait are counted from the baseline, and
 * undone by writing the copy back; what is heard at once moves both on, so that it neither waits nor is undone.
 */
export interface TakenPlaylist {
  /** Null while no playlist plays. */
  baseline(): PreparedPlaylist | null;
  /** Null when the stored playlist couldn't be read: there is no way back then. */
  copy(): CapturedPlaylist | null;
  take(baseline: PreparedPlaylist | null, copy: CapturedPlaylist | null): void;

  takeSong(slideId: string, saved: SavedSong, slot: unknown): void;
  /** These two answer how to count from the level before, should the new one not be stored after all. */
  takeBedLevel(slideshowId: string, level: number): () => void;
  takeVocalLevel(slideId: string, level: number): () => void;
}

/** How the copy's rows hold what was heard; each answers the copy itself where there is nothing to change. */
export interface CopyRules {
  withBedVolume(copy: CapturedPlaylist, slideshowId: string, level: number): CapturedPlaylist;
  withVocalLevel(copy: CapturedPlaylist, slideId: string, level: number): CapturedPlaylist;
  withSongSlot(copy: CapturedPlaylist, slideId: string, slot: unknown): CapturedPlaylist;
}

export function createTakenPlaylist(rules: CopyRules): TakenPlaylist {
  let baseline: PreparedPlaylist | null = null;
  let copy: CapturedPlaylist | null = null;

  /** Answers the slide as it was. */
  function changeSlide(slideId: string, change: (slide: PreparedSlide) => PreparedSlide): PreparedSlide | null {
    const index = baseline?.slides.findIndex(({ id }) => id === slideId) ?? -1;
    const slide = baseline?.slides[index];
    if (!baseline || !slide) return null;
    baseline = { ...baseline, slides: baseline.slides.with(index, change(slide)) };
    return slide;
  }

  return {
    baseline: () => baseline,
    copy: () => copy,
    take(newBaseline, newCopy) {
      baseline = newBaseline;
      copy = newCopy;
    },
    takeSong(slideId, saved, slot) {
      copy &&= rules.withSongSlot(copy, slideId, slot);
      changeSlide(slideId, (slide) => ({ ...slide, ...saved }));
    },
    takeBedLevel(slideshowId, level) {
      copy &&= rules.withBedVolume(copy, slideshowId, level);
      const before = changeSlide(slideshowId, (slide) => withBedLevel(slide, level));
      return () => {
        if (before?.slideType !== 'group') return;
        const { groupBackground } = before;
        changeSlide(slideshowId, (slide) => (slide.slideType === 'group' ? { ...slide, groupBackground } : slide));
      };
    },
    takeVocalLevel(slideId, level) {
      copy &&= rules.withVocalLevel(copy, slideId, level);
      const before = changeSlide(slideId, (slide) => ({ ...slide, splitTrack: true, rightVolume: level }));
      return () => {
        if (!before) return;
        const { splitTrack, rightVolume } = before;
        changeSlide(slideId, (slide) => ({ ...slide, splitTrack, rightVolume }));
      };
    },
  };
}

function withBedLevel(slide: PreparedSlide, volume: number): PreparedSlide {
  if (slide.slideType !== 'group' || !slide.groupBackground?.audio) return slide;
  const { groupBackground } = slide;
  return { ...slide, groupBackground: { ...groupBackground, audio: { ...groupBackground.audio, volume } } };
}
