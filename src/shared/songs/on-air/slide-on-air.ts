import type { SongLiveLock } from '../../playback/song-on-air';
import type { SongSlideContent } from '../slide/song-slot';
import { openingLock } from './live-lock';
import { sameSongLiveLock } from './song-reports';

/** The song slide on air, as the Song Editor opened on it is held by it. */
export interface SongOnAir {
  readonly slideId: string;
  readonly lock: SongLiveLock;
  /** A playlist plays; the key and tempo of a song played on its own aren't held. */
  readonly inService: boolean;
}

/** What is read of the session's public state. */
export interface SessionOnAir {
  readonly playlistId: string;
  readonly currentSlide: {
    readonly id: string;
    readonly song?: { readonly content: Pick<SongSlideContent, 'arrangement'> | null };
  } | null;
  readonly songLock: SongLiveLock | null;
}

/** Null unless a song slide is on air. */
export function songOnAirOf(session: SessionOnAir | null): SongOnAir | null {
  const slide = session?.currentSlide;
  if (!session || !slide?.song) return null;
  return {
    slideId: slide.id,
    lock: session.songLock ?? openingLock(slide.song.content?.arrangement.items ?? []),
    inService: session.playlistId !== '',
  };
}

/** Whether they are the same song, held the same. */
export function sameSongOnAir(a: SongOnAir | null, b: SongOnAir | null): boolean {
  if (!a || !b) return a === b;
  return a.slideId === b.slideId && a.inService === b.inService && sameSongLiveLock(a.lock, b.lock);
}
