/*
 * Draws the left column of a store's screen: a panel with the store's header, search box, sort
 * pills and filters, and a footer with the song list export. No props pass between these parts.
 * Each one shown here reads what it needs from shared state through `useProductList` and sends
 * changes to the `list` of the store model, so the search text and chosen sort shown are those the
 * state holds.
 */
import { Button } from '../../../../kit/controls/button';
import { TabPill, TabPills } from '../../../../kit/controls/choices/tab-pills';
import { Icon } from '../../../../kit/controls/icon';
import { searchEscapeHandler } from '../../../../kit/controls/search-escape';
import { useSpell } from '../../../../window/spelling/spelling';
import { sortOptionsOf } from '../../facts/sorting';
import { useProductList, useStoreModel } from '../../state/store-context';
import { Filters } from './filters';
import './sidebar.css';

/** The store, and the ways to find something in it. */
export function Sidebar() {
  return (
    <aside className="qx-first-column qx-store-sidebar">
      <div className="qx-store-panel qx-scroll">
        <StoreHeader />
        <SearchBox />
        <SortOptions />
        <Filters />
      </div>
      <footer className="qx-commit">
        <ExportButton />
      </footer>
    </aside>
  );
}

function StoreHeader() {
  const store = useProductList((state) => state.store);
  // Until the state has a store there is no header, while the search box below is drawn
  // regardless.
  if (!store) return null;
  return (
    <header className="qx-store-header">
      {store.thumbnail && <img src={store.thumbnail} alt="" />}
      <div>
        <h1 className="qx-title">{store.title}</h1>
        <div className="qx-detail">{store.description}</div>
      </div>
    </header>
  );
}

function SearchBox() {
  const search = useProductList(({ query }) => query.search);
  const { setSearch, flushSearch } = useStoreModel().list;
  const spell = useSpell();
  // Built anew on each render, so `isEmpty` goes by the text that is in the box now.
  const clearOnEscape = searchEscapeHandler({ isEmpty: search === '', onClear: () => setSearch('') });
  return (
    <label className="qx-search">
      <Icon name="magnifying-glass" />
      <input
        className="form-control"
        maxLength={100}
        placeholder={spell('Search products...')}
        aria-label={spell('Search products')}
        value={search}
        onChange={(event) => setSearch(event.currentTarget.value)}
        onKeyDown={(event) => {
          if (event.key === 'Enter') flushSearch();
          // Gets each key press, Enter included, after the search has been flushed.
          clearOnEscape(event);
        }}
      />
    </label>
  );
}

function SortOptions() {
  const store = useProductList((state) => state.store);
  const sort = useProductList(({ query }) => query.sort);
  const { setSort } = useStoreModel().list;
  const name = useSpell()('Sort by');
  // Must stay below the hooks: React needs the same hooks in the same order on each render, with
  // or without a store.
  if (!store) return null;
  return (
    <div>
      <div className="qx-caption">{name}</div>
      <TabPills fill ariaLabel={name}>
        {sortOptionsOf(store).map(({ value, label }) => (
          <TabPill key={value} active={value === sort} ariaPressed={value === sort} onClick={() => setSort(value)}>
            {label}
          </TabPill>
        ))}
      </TabPills>
    </div>
  );
}

function ExportButton() {
  // The button is disabled while this is true, so a second click can't start another export
  // meanwhile.
  const exporting = useProductList((state) => state.exporting);
  const { exportSongList } = useStoreModel().list;
  const spell = useSpell();
  return (
    <Button
      variant="ghost"
      size="sm"
      pill
      title={spell("Export this store's song list as CSV")}
      disabled={exporting}
      onClick={exportSongList}
    >
      <Icon name="file-csv" />
      <span>{spell('Export song list')}</span>
    </Button>
  );
}
