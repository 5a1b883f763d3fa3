import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { Picker, PickerState } from '../state/picker';

export const PickerContext = createContext<Picker | null>(null);

export function usePicker(): Picker {
  const picker = useContext(PickerContext);
  if (!picker) throw new Error('usePicker needs a SlidePicker above it');
  return picker;
}

/** The selector answers a value that stands in the state. */
export const usePickerState = <Value>(selector: (state: PickerState) => Value): Value =>
  useStore(usePicker().state, selector);

/** What is searched for on the page on show. */
export const useQuery = (): string => usePickerState(({ pages }) => pages.at(-1)?.query ?? '');
