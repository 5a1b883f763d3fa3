import type { StoreCategory } from '../../../../../shared/ipc/catalogue';

/** More of them get a search, and a way to fold the rest away. */
const SHOWN_AT_FIRST = 8;

export interface CategoryView {
  /** What stands in the list now. */
  readonly values: StoreCategory['values'];
  /** What the button under it does; null without one. */
  readonly toggle: 'more' | 'less' | null;
  readonly isSearchable: boolean;
}

export function categoryView(
  { values }: Pick<StoreCategory, 'values'>,
  { search, isExpanded }: { readonly search: string; readonly isExpanded: boolean },
): CategoryView {
  const isSearchable = values.length > SHOWN_AT_FIRST;
  const wanted = search.trim().toLowerCase();
  if (wanted) {
    return {
      values: values.filter(({ title }) => (title ?? '').toLowerCase().includes(wanted)),
      toggle: null,
      isSearchable,
    };
  }
  if (!isSearchable) return { values, toggle: null, isSearchable };
  return isExpanded
    ? { values, toggle: 'less', isSearchable }
    : { values: values.slice(0, SHOWN_AT_FIRST), toggle: 'more', isSearchable };
}
