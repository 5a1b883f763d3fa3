/*
 * Turns the operator's transport presses into calls to the main process, without writing any state
 * here. Moves by number go through the logical running order to a slide index. Both kinds of seek
 * read the bar's duration from the current state, and seekBy ends in seekFraction, so the limits
 * there hold for both.
 */
import { logicalSlides } from '../../facts/running-order';
import { barDurationOf, barPositionOf, loopSeamPointOf } from '../../facts/time/progress';
import type { StoreContext } from '../context';
import { selectTransitioning } from '../selectors';

/** What moves the service on. The main process answers by what it then tells. */
export interface TransportActions {
  togglePlayPause(): void;
  previous(): void;
  next(): void;
  /** Releases a hold. */
  advance(): void;
  quickCrossfade(): void;
  goToSlide(index: number): void;
  /** By its number in the running order, where a slideshow counts once. */
  goToLogicalSlide(number: number): void;
  goToFirst(): void;
  goToLast(): void;
  togglePauseAtEnd(): void;
  togglePadAtEnd(): void;
  /** To a place of the seek bar, 0 to 1. */
  seekFraction(fraction: number): void;
  /** Within the slide. */
  seekBy(deltaSec: number): void;
}

export function createTransport({ api, get, call }: StoreContext): TransportActions {
  const { playback } = api;
  const goToSlide = (index: number) => void call(() => playback.goToSlide(index));

  function seekFraction(fraction: number): void {
    const durationSec = barDurationOf(get());
    if (!get().snapshot || selectTransitioning(get()) || !Number.isFinite(durationSec) || durationSec <= 0) return;
    // Held within the bar, then within the seam: 1 on a 20 s loop whose seam is at 17.5 sends
    // 17.5. Without a seam the second itself goes out.
    const sec = Math.min(1, Math.max(0, fraction)) * durationSec;
    // A press past a loop's seam would set it off at once.
    void call(() => playback.seek(Math.min(sec, loopSeamPointOf(get(), durationSec) ?? sec)));
  }

  return {
    togglePlayPause() {
      const { snapshot } = get();
      if (snapshot) void call(snapshot.isPlaying ? playback.pause : playback.play);
    },
    previous: () => void call(playback.previous),
    next: () => void call(playback.next),
    advance: () => void call(playback.advance),
    quickCrossfade: () => void call(playback.quickCrossfade),
    goToSlide,
    goToLogicalSlide(number) {
      // Numbers count from 1. One beyond the running order finds no slide, and nothing is sent.
      const slide = logicalSlides(get().playlist?.slides)[number - 1];
      if (slide) goToSlide(slide.index);
    },
    goToFirst: () => goToSlide(0),
    goToLast() {
      const { playlist, snapshot } = get();
      // Without a playlist the slide count stands in; without a snapshot either, this comes to -1
      // and nothing is sent.
      const last = logicalSlides(playlist?.slides).at(-1)?.index ?? (snapshot?.slideCount ?? 0) - 1;
      if (last >= 0) goToSlide(last);
    },
    togglePauseAtEnd: () => void call(playback.togglePauseAtEnd),
    togglePadAtEnd: () => void call(playback.togglePadAtEnd),
    seekFraction,
    seekBy(deltaSec) {
      const state = get();
      const durationSec = barDurationOf(state);
      if (!state.currentSlide?.loop && !Number.isFinite(state.snapshot?.slideDurationSec)) return;
      if (!Number.isFinite(durationSec) || durationSec <= 0) return;
      const positionSec = barPositionOf(state);
      const seamSec = loopSeamPointOf(state, durationSec);
      // At 18 s with the seam at 17.5, a step ahead would be capped to 17.5 and so jump backwards.
      if (seamSec !== null && deltaSec > 0 && positionSec >= seamSec) return;
      seekFraction((positionSec + deltaSec) / durationSec);
    },
  };
}
