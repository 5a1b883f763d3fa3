import { offsetOfPad } from '../../../shared/pads/pad-key';
import type { PreparedSlide, PreparedSong, PreparedSongDownload } from '../../../shared/playback/prepared-slide';
import type { SongLive } from '../../../shared/playback/song-on-air';
import type { SongSlideContent } from '../../../shared/songs/slide/song-slot';
import { rateOf } from '../../../shared/timing/media-time';

/** One play of a slide's song: the slide as it was saved last, with what the operator has changed since. */
export interface SongPlay {
  readonly slideId: string;
  readonly song: PlayableSong;
  readonly transition: PreparedSlide['transition'];
  /** Semitones from the recording. */
  readonly keyOffset: number;
  /** The same, of the key that the song's pad file is in. */
  readonly padKeyOffset: number;
  /** A multiple of the recorded speed. */
  readonly rate: number;
  readonly live: SongLive | null;
  /** Null is the arrangement's. */
  readonly capo: number | null;
}

export interface PlayableSong extends PreparedSong {
  readonly content: SongSlideContent;
  readonly download: PreparedSongDownload;
}

/** Null for a song that doesn't read, or that isn't on this computer. */
export function songPlayOf(slide: PreparedSlide, download = slide.song?.download ?? null): SongPlay | null {
  const { id: slideId, song, transition, musicKey, keyOffset } = slide;
  if (!song?.content || !download) return null;
  return {
    slideId,
    song: { ...song, content: song.content, download },
    transition,
    keyOffset: keyOffset ?? 0,
    // The operator may have moved the slide's key since it was given its pad.
    padKeyOffset: offsetOfPad(musicKey, song.padKey) ?? keyOffset ?? 0,
    rate: rateOf(slide),
    live: null,
    capo: null,
  };
}

export const itemsOf = ({ song }: SongPlay) => song.content.arrangement.items;
