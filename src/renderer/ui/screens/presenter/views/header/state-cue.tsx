import { Spell } from '../../../../window/spelling/spelling';
import { liveSlideState, transportStateCue } from '../../facts/live-state';
import { usePlaybackStore } from '../../state/playback-context';

/** What the operator does next, on a slide that doesn't end by itself. */
export function StateCue() {
  const cue = usePlaybackStore(({ currentSlide, snapshot }) =>
    transportStateCue(liveSlideState(currentSlide, snapshot), currentSlide?.isGroupChild ?? false),
  );
  if (!cue) return null;
  return (
    <div className="qx-cue qx-line" role="status">
      <Spell>{cue}</Spell>
    </div>
  );
}
