import type { LevelFader } from '../media/level-fader';
import type { CrossfadeStack } from '../stack/crossfade-stack';
import type { LiftBlack } from '../stack/overlay-stage';
import type { StagedPlayer, StageState } from './stage-state';
import { discard } from './upcoming-players';

/**
 * Shows what was built into the incoming slot, at once, with the black lifted for it; what left the stage is taken apart
 * after that.
 */
export type Cut = (fader: LevelFader | null, liftBlack: LiftBlack) => void;

export function createCut(state: StageState, stack: CrossfadeStack): Cut {
  return (fader, liftBlack) => {
    const left = state.leaving.splice(0);
    void stack.cutTo(fader).then(() => left.forEach(discard));
    // Not even beneath the next one.
    if (liftBlack() === 0) stack.prepareIncoming();
  };
}

/** Silences a player for good; its picture stays until the next cut. */
export function retire(state: StageState, staged: StagedPlayer): void {
  staged.leave();
  staged.player.stop();
  state.leaving.push(staged);
}
