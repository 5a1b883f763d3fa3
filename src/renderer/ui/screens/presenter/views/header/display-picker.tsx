/*
 * Lets the operator choose the display for the room, or carry on without one when every listed
 * display is disconnected. The choice goes to the store's actions, and the selection shown comes
 * back from the store.
 */
import { useSpell } from '../../../../window/spelling/spelling';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectOutputDisplayShown } from '../../state/selectors';

/**
 * Can't clash with a display's value, which is a number written as text.
 */
const NO_EXTERNAL_DISPLAY = 'none';

/** Where the room sees the service. It names only an output that is there, so that another display can still be chosen. */
export function DisplayPicker() {
  const { setOutputDisplay, carryOnWithoutOutput } = usePlayback();
  const displays = usePlaybackStore((state) => state.displays);
  const shown = usePlaybackStore(selectOutputDisplayShown);
  const spell = useSpell();
  // Stands after the hooks, which must run on every render.
  if (displays.length === 0) return null;

  function choose(value: string): void {
    // Tested before the conversion, since Number('none') would give NaN as a display id.
    if (value === NO_EXTERNAL_DISPLAY) void carryOnWithoutOutput();
    else if (value) void setOutputDisplay(Number(value));
  }

  // With nothing to show, the value falls back to the disabled prompt.
  return (
    <select
      className="form-select qx-output-display"
      aria-label={spell('Output display')}
      value={shown ?? ''}
      onChange={({ target }) => choose(target.value)}
    >
      <option value="" disabled>
        {spell('Select output display')}
      </option>
      {displays.map(({ id, label }) => (
        <option key={id} value={id}>
          {label || `${spell('Display')} ${id}`}
        </option>
      ))}
      {displays.every(({ disconnected }) => disconnected) && (
        <option value={NO_EXTERNAL_DISPLAY}>{spell('No external display')}</option>
      )}
    </select>
  );
}
