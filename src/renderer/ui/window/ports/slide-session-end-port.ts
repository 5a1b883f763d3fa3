import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { attempt } from '../../../../shared/values/attempt';
import { createSlot } from '../tools/slot';

/** The levels of a slide, as it stores them. */
export interface SlideLevels {
  /** 0 to 1. */
  readonly volume: number;
  readonly keyOffset: number;
  readonly playbackRate: number;
}

/** A slide that was played on its own has left the air, at levels that the operator may have moved. */
export interface SlideSessionEnd extends Pick<SlideLevels, 'volume'>, Partial<Omit<SlideLevels, 'volume'>> {
  readonly slideId: string;
  /** A picture or a colour. */
  readonly noAudio: boolean;
  readonly song: boolean;
  readonly opened: SlideLevels;
}

/** Tells the playlists' screen, which stores what was moved. */
export interface SlideSessionEndPort {
  report(end: SlideSessionEnd): void;
  register(listener: (end: SlideSessionEnd) => void): Unsubscribe;
}

function createSlideSessionEndPort(): SlideSessionEndPort {
  const listener = createSlot<(end: SlideSessionEnd) => void>();
  return {
    // The service ends, whatever becomes of the news.
    report: (end) => attempt(() => listener.value?.(end), undefined),
    register: listener.fill,
  };
}

export const slideSessionEndPort = createSlideSessionEndPort();
