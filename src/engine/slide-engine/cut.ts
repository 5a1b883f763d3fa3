import type { LevelFader } from '../media/level-fader';
import type { CrossfadeStack } from '../stack/crossfade-stack';
import type { OverlayStage } from '../stack/overlay-stage';
import type { StagedPlayer, StageState } from './stage-state';
import { discard } from './upcoming-players';

/**
 * Shows what was built into the incoming slot, at once, with the black lifted for it; what left the stage is taken apart
 * after that.
 */
export type Cut = (fader: LevelFader | null, liftBlack: () => void) => void;

export function createCut(state: StageState, stack: CrossfadeStack, overlay: OverlayStage): Cut {
  return (fader, liftBlack) => {
    const left = state.leaving.splice(0);
    void stack.cutTo(fader).then(() => left.forEach(discard));
    // A slide that has faded to black isn't seen again, not even beneath the next one.
    if (overlay.isBlack) stack.prepareIncoming();
    liftBlack();
  };
}

/** Silences a player for good; its picture stays until the next cut. */
export function retire(state: StageState, staged: StagedPlayer): void {
  staged.leave();
  staged.player.stop();
  state.leaving.push(staged);
}
