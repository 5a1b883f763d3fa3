import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { PlayerFactory } from '../protocol';

/** Plays a sound slide: a pad as one, and everything else as media. */
export function createAudioPlayer(players: {
  readonly pad: PlayerFactory;
  readonly media: PlayerFactory;
}): PlayerFactory {
  return (context, slide) => (isPadSlide(slide) ? players.pad(context, slide) : players.media(context, slide));
}

export function isPadSlide({ padPurpose }: PreparedSlide): boolean {
  return padPurpose !== undefined;
}
