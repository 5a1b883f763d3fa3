import type { BedTrack, GroupBed, PreparedSlide } from '../../../shared/playback/prepared-slide';

/** Music that plays without end under one slide, or under a whole slideshow. */
export interface Bed {
  /** A pool's tracks are shuffled, and it tells which one sounds. */
  readonly isPool: boolean;
  readonly tracks: readonly BedTrack[];
  /** How long one track crosses with the next. */
  readonly crossfadeSec: number;
  readonly level: number;
}

/** A bed that was stored without a crossfade has 0, and must not cut. */
const USUAL_CROSSFADE_SEC = 4;

export function bedOfGroup(audio: GroupBed): Bed {
  return {
    isPool: 'source' in audio,
    tracks: 'source' in audio ? audio.tracks : [{ id: audio.fileId, url: audio.mediaUrl, key: audio.key }],
    crossfadeSec: audio.crossfadeSeconds > 0 ? audio.crossfadeSeconds : USUAL_CROSSFADE_SEC,
    level: audio.volume,
  };
}

/** The slide's own bed; null without one. A slideshow's slides all play over that of the slideshow. */
export function bedOfSlide({ audioBackground, groupId, volume }: PreparedSlide): Bed | null {
  if (!audioBackground || groupId !== null) return null;
  const { fileId, mediaUrl } = audioBackground;
  return {
    isPool: false,
    tracks: [{ id: fileId, url: mediaUrl, key: null }],
    crossfadeSec: USUAL_CROSSFADE_SEC,
    level: volume,
  };
}
