import type { SessionAnswer } from '../../../../shared/ipc/playback';
import type { Call } from './context';

/** What a control moves at once, and the main process tells a moment later. */
export type Moved = 'volume' | 'keyTempo' | 'song';

/**
 * The operator's own moves, on their way to the main process. Until it has answered, what it tells of them is from before: a
 * fader would jump back under the hand.
 */
export interface OwnMoves {
  isAhead(what: Moved): boolean;
  send(what: Moved, ask: () => Promise<SessionAnswer>): Promise<void>;
}

/** A refused move is undone by `showStored`. */
export function createOwnMoves(call: Call, showStored: () => void): OwnMoves {
  const underWay: Record<Moved, number> = { volume: 0, keyTempo: 0, song: 0 };
  return {
    isAhead: (what) => underWay[what] > 0,
    async send(what, ask) {
      underWay[what] += 1;
      const answer = await call(ask);
      underWay[what] -= 1;
      if (!answer?.success) showStored();
    },
  };
}
