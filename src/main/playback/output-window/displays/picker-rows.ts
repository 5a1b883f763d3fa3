import type { DisplayInfo } from '../../../../shared/ipc/shell';
import type { DisplayRecord } from './display';
import type { Screen, ScreenDisplay } from './display-resolver';

/** The displays that the operator may choose for the output: all but the primary one. */
export function pickerRowsFrom(screen: Pick<Screen, 'all' | 'primary'>): DisplayInfo[] {
  const primaryId = screen.primary().id;
  const externals = screen.all().filter(({ id }) => id !== primaryId);
  // The primary display is number 1, as in the system's own arrangement.
  return externals.map((display, index) => {
    const { id, bounds, scaleFactor, internal } = display;
    return { id, label: displayPickerLabel(display, index + 2), bounds, scaleFactor, internal };
  });
}

/** The display that a held output waits for: the picker stays on it until the operator chooses another. */
export function heldPickerRow({ id, label }: DisplayRecord): DisplayInfo {
  return { id, label: `${ownName(label) ?? 'Display'} (disconnected)`, disconnected: true };
}

export function checkOutputDisplayChoice(rows: readonly DisplayInfo[], displayId: unknown) {
  const row = rows.find(({ id }) => id === displayId);
  return row
    ? ({ success: true, displayId: row.id } as const)
    : ({ success: false, error: 'That display is not available for output' } as const);
}

function displayPickerLabel({ label, bounds, scaleFactor, internal }: ScreenDisplay, number: number): string {
  const name = ownName(label) ?? `Display ${number}`;
  // A 4K panel at double size isn't shown as the Full HD that windows are measured in.
  const [width, height] = [bounds.width, bounds.height].map((size) => Math.round(size * (scaleFactor || 1)));
  return `${name}${internal ? ' (built-in)' : ''} — ${width}×${height}`;
}

/** Windows names monitors it doesn't know alike, so that a rig's projectors couldn't be told apart. */
const GENERIC_MONITOR_NAME = /generic|default\s+monitor/i;

function ownName(label: string): string | null {
  const name = label.trim();
  return name === '' || GENERIC_MONITOR_NAME.test(name) ? null : name;
}
