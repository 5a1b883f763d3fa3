/*
 * Draws the store's categories as blocks of checkboxes that narrow the product list. The ticked
 * values, the search texts and the expanded categories live in the list state and change through
 * the model; just the folding of a block is kept locally. `categoryView` turns a category, its
 * search text and its expanded state into the values to draw.
 */
import { useState } from 'react';
import type { StoreCategory } from '../../../../../../shared/ipc/catalogue';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { useSpell } from '../../../../window/spelling/spelling';
import { categoryView } from '../../facts/categories';
import { useProductList, useStoreModel } from '../../state/store-context';

export function Filters() {
  // Undefined until the store is known. The check further down treats that like a store without
  // categories and draws nothing.
  const categories = useProductList(({ store }) => store?.categories);
  const isFiltered = useProductList(({ query }) => query.categories.length > 0);
  const { clearAllFilters } = useStoreModel().list;
  const spell = useSpell();
  if (!categories?.length) return null;
  return (
    <section>
      <div className="qx-section-head">
        <span className="qx-caption">{spell('Filters')}</span>
        {isFiltered && (
          <Button variant="text" size="sm" className="qx-edge-end" onClick={clearAllFilters}>
            <Icon name="xmark" />
            <span>{spell('Clear all')}</span>
          </Button>
        )}
      </div>
      {categories.map((category) => (
        <CategoryBlock key={category.id} category={category} />
      ))}
    </section>
  );
}

function CategoryBlock({ category }: { readonly category: StoreCategory }) {
  // Blocks start open. Folding one removes its values from the page, but its search text and
  // expanded state are kept in the list state and return with it.
  const [isOpen, setIsOpen] = useState(true);
  // The query holds the ids of all categories in one list, so each block counts just its own. With
  // `season-easter` and `theme-praise` ticked, both blocks show 1.
  const chosenCount = useProductList(
    ({ query }) => category.values.filter(({ id }) => query.categories.includes(id)).length,
  );
  return (
    <div className="qx-category">
      <button type="button" className="qx-fold" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
        <span>{category.title}</span>
        {chosenCount > 0 && <b>{chosenCount}</b>}
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} />
      </button>
      {isOpen && <CategoryValues category={category} />}
    </div>
  );
}

function CategoryValues({ category }: { readonly category: StoreCategory }) {
  const { id } = category;
  const title = category.title ?? '';
  // The empty text for a category not yet searched keeps the input controlled from its first
  // render.
  const search = useProductList((state) => state.categorySearch[id] ?? '');
  const isExpanded = useProductList((state) => state.expandedCategories.includes(id));
  // The ids ticked in the whole store, not just in this category. A value hidden by the search
  // stays ticked, and the block's count still includes it.
  const chosen = useProductList(({ query }) => query.categories);
  const { setCategorySearch, toggleCategoryValue, toggleCategoryExpanded } = useStoreModel().list;
  const spell = useSpell();
  // Decides which values are drawn, whether the search field appears, and whether the button
  // offers more, offers less or is left out.
  const { values, toggle, isSearchable } = categoryView(category, { search, isExpanded });
  return (
    <>
      {isSearchable && (
        <input
          className="form-control"
          placeholder={`${spell('Filter')} ${title.toLowerCase()}...`}
          aria-label={`${spell('Filter')} ${title}`}
          value={search}
          onChange={(event) => setCategorySearch(id, event.currentTarget.value)}
        />
      )}
      {values.map((value) => (
        <label key={value.id} className="qx-check">
          <input
            type="checkbox"
            className="form-check-input"
            name="category[]"
            value={value.id}
            checked={chosen.includes(value.id)}
            onChange={() => toggleCategoryValue(value.id)}
          />
          {value.title}
        </label>
      ))}
      {toggle && (
        <Button variant="text" size="sm" className="qx-edge-start" onClick={() => toggleCategoryExpanded(id)}>
          <Icon name={toggle === 'more' ? 'plus' : 'chevron-up'} />
          <span>{spell(toggle === 'more' ? 'Show more' : 'Show less')}</span>
        </Button>
      )}
    </>
  );
}
