/*
 * Shows a spinner while the store reports buffering, unless the operator's overlays are hidden;
 * the mini form differs only by a class.
 */
import { useSpell } from '../../../../window/spelling/spelling';
import { usePlaybackStore } from '../../state/playback-context';
import { selectOperatorOverlaysHidden } from '../../state/selectors';

/** Media waits for data. */
export function BufferingOverlay({ mini = false }: { readonly mini?: boolean }) {
  const spell = useSpell();
  // The hook stands in the condition but still runs on every render.
  if (!usePlaybackStore((state) => state.buffering && !selectOperatorOverlaysHidden(state))) return null;
  return (
    <div className={`qx-buffering-overlay ${mini ? 'qx-buffering-mini' : ''}`.trimEnd()}>
      <span className="qx-spinner" role="status" aria-label={spell('Buffering…')} />
    </div>
  );
}
