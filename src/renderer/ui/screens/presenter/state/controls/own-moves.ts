import type { Result } from '../../../../../../shared/values/result';
import type { Call } from '../context';

/** What a control moves at once, and the main process tells a moment later. */
export type Moved = 'volume' | 'vocals' | 'keyTempo' | 'song';

/**
 * The operator's own moves, on their way to the main process. Until it has answered, what it tells of them is from before: a
 * fader would jump back under the hand.
 */
export interface OwnMoves {
  isAhead(what: Moved): boolean;
  send(what: Moved, ask: () => Promise<Pick<Result, 'success'>>): Promise<void>;
  /** Another slide is on air, and comes with values of its own. */
  forget(): void;
}

/** A refused move is undone by `showStored`. */
export function createOwnMoves(call: Call, showStored: () => void): OwnMoves {
  const underWay: Readonly<Record<Moved, Set<symbol>>> = {
    volume: new Set(),
    vocals: new Set(),
    keyTempo: new Set(),
    song: new Set(),
  };
  return {
    isAhead: (what) => underWay[what].size > 0,
    async send(what, ask) {
      const move = Symbol(what);
      underWay[what].add(move);
      const answer = await call(ask);
      underWay[what].delete(move);
      if (!answer?.success) showStored();
    },
    forget() {
      for (const moves of Object.values(underWay)) moves.clear();
    },
  };
}
