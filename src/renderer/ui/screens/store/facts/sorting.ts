/*
 * Gives the ways a store's products can be sorted, and the one to begin with. A store that lists
 * no options gets the usual three and, unless it names a default, starts with the latest.
 */
import type { StoreDetail } from '../../../../../shared/ipc/catalogue';
import { LATEST } from '../../../../../shared/store/first-page';

type SortOptions = StoreDetail['sortOptions'];

/** For a store that names none. */
const USUAL_OPTIONS: SortOptions = [
  { value: LATEST, label: 'Latest' },
  { value: 'popular', label: 'Popular' },
  { value: 'az', label: 'A-Z' },
];

/**
 * A label that is empty is replaced by the value, so no option is shown blank.
 */
export const sortOptionsOf = ({ sortOptions }: Pick<StoreDetail, 'sortOptions'>): SortOptions =>
  sortOptions.length > 0 ? sortOptions.map(({ value, label }) => ({ value, label: label || value })) : USUAL_OPTIONS;

/** It need not be one of the options. */
export const defaultSortOf = ({ defaultSort, sortOptions }: Pick<StoreDetail, 'defaultSort' | 'sortOptions'>): string =>
  defaultSort || sortOptions[0]?.value || LATEST;
