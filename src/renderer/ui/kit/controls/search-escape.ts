import type { KeyboardEvent } from 'react';

/** Escape empties a search first; only an empty one lets it go on to the panel or dialog round it. */
export const searchEscapeHandler =
  ({ isEmpty, onClear }: { readonly isEmpty: boolean; readonly onClear: () => void }) =>
  (event: KeyboardEvent<HTMLElement>): void => {
    if (event.key !== 'Escape' || isEmpty) return;
    event.stopPropagation();
    onClear();
    event.currentTarget.blur();
  };
