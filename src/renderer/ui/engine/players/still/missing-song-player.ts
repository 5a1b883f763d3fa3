import type { PlayerEmitter } from '../emitter';
import type { SlidePlayer } from '../protocol';
import { createStillPlayer } from './still-player';

/** Takes the place of a song's player: tells the operator that nothing will be heard, and lets the service go on. */
export function createMissingSongPlayer(): SlidePlayer {
  let emit: PlayerEmitter['emit'] | null = null;
  const still = createStillPlayer('SongPlayer', (_slide, tell) => {
    emit = tell;
    return { remove: () => undefined };
  });
  return {
    ...still,
    async start(atSec) {
      await still.start(atSec);
      // Nobody listens before: the slide may have been prepared ahead.
      emit?.('error', "Songs can't be played yet.");
    },
  };
}
