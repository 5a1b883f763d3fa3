import Coloris from '@melloware/coloris';
import { useEffect, useRef } from 'react';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { useLatest } from '../../window/tools/use-latest';
import { takeEscape } from '../../window/top/escape';
import { topmostDialog } from '../../window/top/open-dialogs';
import type { StyleValues } from './style-values';

let isBound = false;

/**
 * A colour, and a picker for any other. The picker is a part of the page: the system's own dialog could open behind the
 * output window and lock the application.
 */
export function ColorPickerField({
  value,
  onPick,
  swatches,
  ariaLabel,
  title,
  id,
}: {
  readonly value: string;
  /** `#RRGGBB`, in capitals. */
  readonly onPick: (colour: string) => void;
  readonly swatches: readonly string[];
  readonly ariaLabel: string;
  readonly title?: string;
  readonly id?: string;
}) {
  const field = useRef<HTMLInputElement>(null);
  const pick = useLatest(onPick);

  useEffect(() => {
    const input = field.current;
    if (!input) return;
    bindPicker();
    let release: Unsubscribe | null = null;
    const listeners = {
      // The picker writes into the field by itself, which React's own events don't tell.
      input: () => pick.current(input.value.toUpperCase()),
      open() {
        release ??= takeEscape(() => Coloris.close());
        document.addEventListener('keydown', keepFromScreen);
      },
      close() {
        release?.();
        release = null;
        document.removeEventListener('keydown', keepFromScreen);
      },
    };
    function pressed(event: KeyboardEvent): void {
      if (event.key !== 'Enter' && event.key !== ' ') return;
      event.preventDefault();
      // An open picker takes Enter for the end of the choice: it mustn't hear of the one that opens it.
      if (event.key === 'Enter' && release) return;
      event.stopPropagation();
      input?.click();
    }
    for (const [event, listener] of Object.entries(listeners)) input.addEventListener(event, listener);
    input.addEventListener('keydown', pressed);
    return () => {
      // Whatever takes the field away takes its picker along.
      if (release) Coloris.close();
      for (const [event, listener] of Object.entries(listeners)) input.removeEventListener(event, listener);
      input.removeEventListener('keydown', pressed);
    };
  }, [pick]);

  const colour: StyleValues = { '--colour': value };
  return (
    // The picker would otherwise put such a wrapper round the field by itself.
    <span className="clr-field">
      <input
        ref={field}
        id={id}
        data-coloris=""
        className="qx-colour"
        style={colour}
        readOnly
        value={value}
        aria-label={ariaLabel}
        title={title}
        // Before the picker hears of the press: it opens in the topmost dialog, or it couldn't be reached.
        onClickCapture={() => Coloris({ parent: topmostDialog() ?? document.body, swatches: [...swatches] })}
      />
    </span>
  );
}

/** Under an open picker the arrows and Delete mean no slide. A service's space bar goes on. */
function keepFromScreen(event: KeyboardEvent): void {
  if (event.key !== ' ') event.stopPropagation();
}

/** One picker serves every field of the window. */
function bindPicker(): void {
  if (isBound) return;
  // Serves every field marked `data-coloris`. Told so again, it would open twice at each press.
  Coloris.init();
  Coloris({
    theme: 'large',
    themeMode: 'dark',
    format: 'hex',
    alpha: false,
    focusInput: false,
    selectInput: false,
  });
  isBound = true;
}
