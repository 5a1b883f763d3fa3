/*
 * Lists the displays that the output may go to, takes the operator's pick and tells of a conflict
 * with the controls. A pick is checked against freshly built rows before the window hears of it,
 * and both the rows and the conflict take in a display that a held output still waits for.
 */
import type { contract } from '../../../shared/ipc';
import type { HandlersOf } from '../../utils/register';
import { resolveDisplayConflict } from './displays/display-conflict';
import type { DisplayInputs } from './displays/display-log';
import type { Screen } from './displays/display-resolver';
import { checkOutputDisplayChoice, heldPickerRow, pickerRowsFrom } from './displays/picker-rows';
import type { OutputWindow } from './output-window';

export interface DisplayPickerPorts {
  readonly screen: Pick<Screen, 'all' | 'primary'>;
  readonly inputs: () => DisplayInputs;
  readonly window: Pick<OutputWindow<unknown>, 'setDisplay' | 'displayId' | 'heldDisplay'>;
}

/** Answers the operator's picker of the output display. */
export function createDisplayPicker({
  screen,
  inputs,
  window,
}: DisplayPickerPorts): HandlersOf<typeof contract.displays> {
  function rows() {
    const offered = pickerRowsFrom(screen);
    const held = window.heldDisplay();
    // A held display that is back is left to the offered rows; only while it is missing does it
    // get a row of its own.
    const isMissing = held && !screen.all().some(({ id }) => id === held.id);
    return isMissing ? [...offered, heldPickerRow(held)] : offered;
  }

  return {
    getAll: rows,
    setOutput(displayId) {
      const choice = checkOutputDisplayChoice(rows(), displayId);
      return choice.success ? window.setDisplay(choice.displayId) : choice;
    },
    getConflict() {
      const { displays, options } = inputs();
      const heldOutputDisplayId = window.heldDisplay()?.id ?? null;
      return resolveDisplayConflict(displays, options, {
        liveOutputDisplayId: window.displayId(),
        heldOutputDisplayId,
      });
    },
  };
}
