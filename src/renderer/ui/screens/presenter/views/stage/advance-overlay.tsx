/*
 * Covers the stage with a notice and a button while playback waits for the operator to advance.
 * The button calls the store's advance action, and the text under it names the keys.
 */
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell } from '../../../../window/spelling/spelling';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectOperatorOverlaysHidden, selectWaitingAdvance } from '../../state/selectors';

/** The service holds, and only the operator can go on. */
export function AdvanceOverlay() {
  const { advance } = usePlayback();
  // Both conditions are joined in one selector, so the overlay is drawn again only when their
  // joint answer changes.
  const isShown = usePlaybackStore((state) => selectWaitingAdvance(state) && !selectOperatorOverlaysHidden(state));
  if (!isShown) return null;
  return (
    <div className="qx-advance">
      <Icon name="pause" />
      <h2>
        <Spell>Waiting for advance</Spell>
      </h2>
      <Button variant="ghost" size="lg" data-cmd="advance" onClick={advance}>
        <Icon name="forward-step" />
        <span>
          <Spell>Advance</Spell>
        </span>
      </Button>
      <p>
        <Spell>Space / Right Arrow</Spell>
      </p>
    </div>
  );
}
