import { clampLevel } from '../../../../shared/clamp-level';
import type { LevelFader } from '../players/protocol';
import type { BuiltPlayer } from './upcoming-players';

/** The one way to a slide's level: its player's own fader, or else its media element's volume. Null without sound. */
export function faderOf({ player, element }: BuiltPlayer): LevelFader | null {
  if (player.levelFader) return player.levelFader();
  const media = element.querySelector<HTMLMediaElement>('audio, video');
  return (
    media && {
      level: () => media.volume,
      setLevel(level) {
        media.volume = clampLevel(level);
      },
    }
  );
}
